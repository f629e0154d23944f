#include "features/collections/looks/modal_unlocked_collections.hpp"

#include <algorithm>
#include <array>
#include <set>

#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "engine/motion/fade.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/collections/looks/look_items.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/screens/context.hpp"
#include "fx/decor/rainbow_stage.hpp"
#include "net/commands/progress/things.hpp"
#include "sync/looks/customization_sync.hpp"

using NewLooks = ModalUnlockedCollections;

const ClassInfo NewLooks::info("ModalUnlockedCollections", &MonoModal::info, makes<NewLooks>(),
                               {field("_stage", &NewLooks::_stage), field("_title", &NewLooks::_title),
                                field("_collectionsTray", &NewLooks::_collectionsTray),
                                field("_scrollView", &NewLooks::_scrollView),
                                field("_collectionsGroup", &NewLooks::_collectionsGroup),
                                field("_continueButton", &NewLooks::_continueButton),
                                field("_sound", &NewLooks::_sound)},
                               {method("setButtonDescription", &NewLooks::setButtonDescription),
                                method("tapCollections", &NewLooks::tapCollections)},
                               {function("initTutorialDaubs", &NewLooks::initTutorialDaubs)});

namespace {
std::string displayContent(const TypeRowPtr& row, std::string_view key) {
    return row && row->hasColumn("display_content") ? std::string(row->getJson("display_content")[key].text()) : "";
}

const DialogSample newLookSamples[] = {
    {"a new dauber", [] { NewLooks::Make({5}, 1); }},
    {"three new frames", [] { NewLooks::Make({101, 103, 104}, 2); }},
    {"new sets of balls", [] { NewLooks::Make({202, 203}, 3); }},
    {"five new daubers", [] { NewLooks::Make({1, 3, 4, 5, 6}, 1); }},
};
}  // namespace

Text NewLooks::GetPrefab(const Ids& collectionIds, int32_t slotId) {
    std::set<std::string> named;
    for (int32_t id : collectionIds)
        named.insert(displayContent(TypeSelect::Select("customizations", id), "modal_unlock"));
    named.erase("");
    if (named.size() == 1) return *named.begin();
    std::string ofSlot = displayContent(TypeSelect::Select("customization_slots", slotId), "modal_unlock");
    return ofSlot.empty() ? "modal/modalUnlockedCollections" : ofSlot;
}

NewLooks* NewLooks::Make(const Ids& collectionIds, int32_t slotId, Action callback) {
    auto* dialog = Helpers::Create<NewLooks>(GetPrefab(collectionIds, slotId));
    if (dialog)
        dialog->init(collectionIds, slotId, std::move(callback));
    else if (callback)
        callback();
    return dialog;
}

void NewLooks::initTutorialDaubs(int32_t tutorialId) {
    TypeRowPtr tutorial = TypeSelect::Select("tutorials", tutorialId);
    if (!tutorial) throw GameError("there is no tutorial " + std::to_string(tutorialId) + " that gives daubers");
    Ids daubers;
    for (const TabulonMLPtr& token : tutorial->getZML("payout_seen")->tokens())
        if (auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get()); cell && cell->rowSet() == "customizations")
            daubers.push_back(Convert::integer32(cell->rowKey()).value_or(0));
    if (NewLooks* dialog = Make(daubers, Helpers::settingInt("dauber_customization_slot", 1)))
        dialog->_continueButton->object().setActive(false);
}

void NewLooks::init(const Ids& collectionIds, int32_t slotId, Action callback) {
    _collectionIds = collectionIds;
    std::ranges::sort(_collectionIds);
    _slotId = slotId;
    if (callback) onClose.add(std::move(callback));
    make();
    showTitle(slotId);
    showItems();
    _continueButton->setAlpha(0);
    _continueButton->setInteractable(false);
}

void NewLooks::initStarter(const Ids& collectionIds, int32_t slotId, Action callback) {
    starter = true;
    init(collectionIds, slotId, std::move(callback));
}

void NewLooks::showTitle(int32_t slotId) {
    std::string key = displayContent(TypeSelect::Select("customization_slots", slotId),
                                     _collectionIds.size() == 1 ? "unlock_text" : "unlock_text_plural");
    key.empty() ? _title.apply({}) : _title.setKey(key);
}

// Two fit as they are, three between the clouds' faces when they are smaller, and up to five above them; more are
// scrolled.
void NewLooks::showItems() {
    constexpr std::array scales{1.f, 1.f, 1.f, 0.75f, 0.62f, 0.6f};
    constexpr size_t between = 3, most = scales.size() - 1;
    constexpr float aboveClouds = 110;
    for (int32_t id : _collectionIds)
        if (TypeRowPtr look = TypeSelect::Select("customizations", id))
            _items.emplace_back(_collectionsTray->addDefaultChicklet<ChickletCustomizationItem>([&](auto& item) {
                item.initData(look);
                item.setNonVisiable();
            }));
    bool scrolls = _items.size() > most;
    _scrollView->setEnabled(scrolls);
    Object& tray = _collectionsTray->object();
    tray.setAnchor({scrolls ? 0 : 0.5f, 0.5f});
    tray.setPivot({scrolls ? 0 : 0.5f, 0.5f});
    tray.setAnchoredPosition({0, _items.size() > between ? aboveClouds : 0});
    tray.setScale(scales.at(std::min(_items.size(), most)));
    _collectionsGroup->setAlpha(0);
    _collectionsGroup->setInteractable(false);  // they come over the book that he may be about to tap
}

void NewLooks::onStarted() {
    MonoModal::onStarted();
    for (int32_t id : _collectionIds) ServerBase::CustomizationSetValue(id, "seen_unlocked", "1");
    SoundPlayer::PlaySoundClip(_sound);
    Sequence(this)
        .append(_stage->intro())
        .insert(0.3, _stage->clouds())
        .insert(0.7, _stage->burst())
        .insert(0.7, tween::fadeTo(_collectionsGroup, 1, 0.5))
        .insertCall(1.2, [this] {
            _collectionsGroup->setInteractable(true);
            for (const auto& item : _items)
                if (item) item->setVisible();
            if (!starter) setButtonDescription();
        });
}

void NewLooks::setButtonDescription() {
    tween::fadeTo(_continueButton, 1, 0.5);
    _continueButton->setInteractable(true);
}

// Whatever waits for this dialog goes on when the player has looked around.
void NewLooks::tapCollections() {
    ModalProfileV2::Make(
        Helpers::settingInt("customization_slot_id", ModalProfileV2::TabCollections), _slotId,
        whileAlive(this, [this](ModalProfileV2& profile) { profile.onClose.add(this, &NewLooks::close); }));
}

void NewLooks::close() {
    if (closing()) return;
    setClosing();
    rootCanvasGroup().setTakesTaps(false);
    auto* looks = Context::Get<CustomizationSync>();
    bool anotherKindFollows = looks && looks->slotsDict().size() > 1;
    if (ModalBlocker* dusk = blocker()) anotherKindFollows ? dusk->outlive(0.3) : void(dusk->fadeBlocker(0.3));
    Sequence(this).append(tween::fadeTo(rootCanvasGroup(), 0, 0.3)).call([this] { MonoModal::close(); });
}

void Helpers::showFirstUnlockedSlot(CustomizationSync& sync, Action afterwards) {
    auto [slot, looks] = *sync.slotsDict().begin();
    sync.setDisplayingModal(true);
    NewLooks::Make(looks, slot, whileAlive(&sync, [&sync, slot, afterwards] {
                       sync.setDisplayingModal(false);
                       sync.clearGroup(slot);
                       afterwards();
                   }));
}

void Helpers::unlockCustomizationsPostgame(Action onComplete, CustomizationSync& sync) {
    if (sync.conversionPending())
        return showFirstUnlockedSlot(sync, [&sync] { unlockCustomizationsPostgame({}, sync); });
    if (onComplete) onComplete();
}
