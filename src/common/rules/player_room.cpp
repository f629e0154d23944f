#include "common/rules/player_room.hpp"

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "display/loading/modal_loading_fullscreen.hpp"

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
    return personal(Game::Me(), FourCardLayoutSetting) >= 0;
}
bool Helpers::isUserProfileBanned(User* user) {
    return personal(user, PersonalBanProfileFlag) > 0;
}

void Helpers::LoadFullScreenBundles(const Text& prefabKey, Action callback) {
    Value wanted = PrefabGet(prefabKey, "bundle_req");
    if (wanted.none()) return callback ? callback() : void();
    std::vector<Text> packs;
    for (const Value& name : listIn(wanted)) packs.push_back(Convert::text(name));
    ModalLoadingFullscreen::Make(std::move(packs), std::move(callback));
}
