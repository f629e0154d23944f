#include "common/rules/player_room.hpp"

#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "framework/core/threader.hpp"
#include "framework/dialogs/modal_confirm1.hpp"

namespace {
int32_t personal(User* user, std::string_view column) {
    TabulonRowPtr row = user ? user->personal() : nullptr;
    return row ? row->getInt(column) : 0;
}
}  // namespace

bool Helpers::FourCardLayoutUnset() {
    return personal(Game::Me(), FourCardLayoutSetting) == 0;
}
bool Helpers::is4CardLayoutSet() {
    return personal(Game::Me(), FourCardLayoutSetting) == 1;
}
bool Helpers::isUserProfileBanned(User* user) {
    return personal(user, PersonalBanProfileFlag) > 0;
}

void Helpers::LoadFullScreenBundles(const Text& prefabKey, Action callback) {
    Value wanted = PrefabGet(prefabKey, "bundle_req");
    std::vector<Text> packs;
    for (const Value& name : wanted.ifList() ? *wanted.ifList() : List()) packs.push_back(Convert::text(name));

    auto loads = std::make_shared<Threader>(1, [=] {
        if (!std::ranges::all_of(packs, AssetBundleLoader::BundleExists))
            ModalConfirm1::Make(StringLocalized("pack_failed"), [=] { LoadFullScreenBundles(prefabKey, callback); });
        else if (callback)
            callback();
    });
    Action ended = [loads] { loads->release(); };
    for (const Text& name : packs) {
        if (AssetBundleLoader::BundleExists(name)) continue;
        loads->claim();
        AssetBundleLoader::LoadAssetBundle(name, ended, ended);
    }
    ended();
}
