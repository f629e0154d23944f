/*
 * Adds dialog samples to the developer menu, and a panel that walks through the rooms' decorations
 * pack by pack. show empties the slots, takes the pack from the room's first piece and fills the
 * slots once the load calls back; next moves to another room and shows it, and drop removes the
 * current pack. _room and _pack hold the position, and _pack also tells a late callback whether it
 * is still wanted.
 */
#include "boot/content/invocations.hpp"
#include "common/content/content_slot.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/template_source.hpp"
#include "data/types/type_select.hpp"
#include "display/loading/modal_asset_bundle_loading.hpp"
#include "display/loading/modal_loading_fullscreen.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

namespace {
const DialogSample loadingSample("modal_loading_fullscreen",
                                 [] { ModalLoadingFullscreen::Make({"house_rm15", "house_rm14"}, {}); });
const DialogSample downloadSample("modal_asset_bundle_loading", [] {
    // No loading work stands behind this sample that could end it, so it closes itself after three
    // seconds.
    ModalAssetBundleLoading::Make(ModalAssetBundleLoading::LoadType::Spin, [](ModalAssetBundleLoading& modal) {
        modal.afterSeconds(3, [&modal] { modal.close(); });
    });
});
// The callback may be empty, since Invocations checks for one before calling it.
const DialogSample invocationSample("what is scheduled for developers",
                                    [] { AssetBundleLoader::Invocations::run("DeveloperMenu", {}); });

// The developer menu's panel of content packs: the decorations of one room after the other, as their packs arrive.
class PackSamples : public Component {
    REGISTERED_CLASS
    void onStarted() override {
        AssetBundleLoader::OnBundleDownloadProgress->add(this,
                                                         [this](float progress) { _bar->setFillAmount(progress); });
        show();
        // An empty setting means that no skin is chosen, and _dressed is then left as it was
        // authored.
        if (Text skin = Helpers::settingString("active_skin", {}); !skin.empty())
            AssetBundleLoader::LoadAssetBundle(skin, whileAlive(this, [this] { _dressed->setActive(true); }));
    }

    void next() {
        // Rooms are expected under consecutive ids: from 1001 the next is 1002 if such a row
        // exists, and the first gap leads back to 1001.
        _room = TypeSelect::Select("crafting_recipes", _room + 1) ? _room + 1 : firstRoom;
        show();
    }

    void show() {
        // Done before the load, so the last room's pieces do not stand under the new room's name
        // while its pack is on the way.
        for (const Ref<Image>& slot : _slots) slot->setEnabled(false);
        _bar->setFillAmount(0);
        if (!TypeSelect::Exists("crafting_recipes")) return _status->setText("There is no server.");
        auto pieces = TypeSelect::Select("crafting_recipes")->where("parent_node", "=", _room)->rows();
        // The first piece's pack stands for the whole room; only this one is loaded.
        _pack = TemplateSource(pieces.at(0)->getRaw("sprite")).bundle;
        AssetBundleLoader::LoadAssetBundle(
            _pack, whileAlive(this, [this, pieces, pack = _pack] {
                // If the player of the menu has moved on during the load, _pack already names
                // another pack, and this answer must not overwrite the newer room's status and
                // slots.
                if (pack != _pack) return;
                bool loaded = AssetBundleLoader::BundleExists(pack);
                _status->setText(pack.string() + (loaded ? " is here." : " did not come."));
                // Runs no round when the pack is missing, and otherwise stops at the shorter list:
                // 12 pieces and 9 slots fill 9.
                for (size_t i = 0; loaded && i < std::min(pieces.size(), _slots.size()); ++i)
                    Helpers::SetContent(_slots[i].get(), pieces[i]->getRaw("sprite"));
            }));
    }

    // Takes away the pack of the room on show, so that show can be tried again without it.
    void drop() { AssetBundleLoader::RemoveBundle(_pack); }

    static constexpr int32_t firstRoom = 1001;
    std::vector<Ref<Image>> _slots;
    Ref<Image> _bar;
    Ref<Label> _status;
    Ref<Object> _dressed;  // in the skin that the server has chosen
    int32_t _room = firstRoom;
    Text _pack;
};
const ClassInfo PackSamples::info("PackSamples", &Component::info, makes<PackSamples>(),
                                  {field("_slots", &PackSamples::_slots), field("_bar", &PackSamples::_bar),
                                   field("_status", &PackSamples::_status), field("_dressed", &PackSamples::_dressed)},
                                  {method("next", &PackSamples::next), method("show", &PackSamples::show),
                                   method("drop", &PackSamples::drop)});
}  // namespace
