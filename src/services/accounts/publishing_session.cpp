/*
 * Reads the server's reply to a sign-in. The player's id and key are converted once at
 * construction, while questions about a platform go back to the stored reply through entry and
 * said. A platform without an entry is a normal case and gives none, false or NotConnected.
 */
#include "services/accounts/publishing_session.hpp"

#include "base/registry/enum_info.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/base/encodings.hpp"

namespace {
// These names are also the keys under which the reply lists its platforms, so a changed name would
// no longer find its entry.
const EnumNames<AuthenticationPlatform> authenticationPlatformNames(
    "AuthenticationPlatform", {{"Facebook", AuthenticationPlatform::Facebook},
                               {"GameCenter", AuthenticationPlatform::GameCenter},
                               {"GooglePlayGameServices", AuthenticationPlatform::GooglePlayGameServices},
                               {"Apple", AuthenticationPlatform::Apple},
                               {"DeviceID", AuthenticationPlatform::DeviceID},
                               {"Tamberlane", AuthenticationPlatform::Tamberlane}});
}  // namespace

std::string_view nameOf(AuthenticationPlatform platform) {
    return authenticationPlatformNames.nameOf(static_cast<int64_t>(platform));
}

PublishingSession::PublishingSession(const Map& reply)
    : _data(reply), _userId(Convert::text(reply["userId"])), _auth(Convert::text(reply["auth"])) {}

const Map* PublishingSession::entry(AuthenticationPlatform platform) const {
    // Null when the platform is missing or its entry is not a map.
    return _data["platforms"][nameOf(platform)].ifMap();
}

std::optional<Text> PublishingSession::said(AuthenticationPlatform platform, std::string_view key) const {
    const Map* about = entry(platform);
    return about ? std::optional(Convert::text((*about)[key])) : std::nullopt;
}

PublishingSession::ConnectedState PublishingSession::getConnectionState(AuthenticationPlatform platform) const {
    std::optional<Text> state = said(platform, "state");
    if (!state) return ConnectedState::NotConnected;
    // Any other state counts as CrossConnected, "deleted" included; isDeleted tells that one
    // apart.
    return *state == "connected" ? ConnectedState::Connected : ConnectedState::CrossConnected;
}

bool PublishingSession::isDeleted(AuthenticationPlatform platform) const {
    // An empty optional equals no text, so a platform without an entry is not deleted.
    return said(platform, "state") == Text("deleted");
}

int PublishingSession::connections() const {
    int count = 0;
    // Counts entries whatever their state: Facebook "connected" and Apple "deleted" make 2. The
    // device counts as well.
    for (auto& [name, platform] : authenticationPlatformNames.members())
        count += entry(static_cast<AuthenticationPlatform>(platform)) != nullptr;
    return count;
}

std::optional<Text> PublishingSession::getForeignId(AuthenticationPlatform platform) const {
    return said(platform, "foreignId");
}

std::optional<Text> PublishingSession::getForeignAuth(AuthenticationPlatform platform) const {
    return said(platform, "foreignAuth");
}

List PublishingSession::unseenPayout() const {
    const List* tokens = _data["unseen"].ifList();
    return tokens ? *tokens : List();
}

std::string PublishingSession::supportInfo() const {
    // The removals below also reach into the nested maps. The deep copy keeps them away from
    // _data, which getForeignAuth still reads.
    Map harmless = *Value(_data).deepCopy().ifMap();
    harmless.remove("auth");
    if (const Map* platforms = harmless["platforms"].ifMap())
        for (auto& [name, about] : *platforms) {
            Map same = mapIn(about);
            same.remove("foreignAuth");
            same.remove("auth");
        }
    return Helpers::Base64Encode(Json::write(harmless));
}
