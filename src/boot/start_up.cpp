#include "boot/start_up.hpp"

#include "boot/command_answers.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/localization/localizations.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/user/user.hpp"
#include "engine/platform/profile.hpp"
#include "framework/root/game.hpp"
#include "net/commands/account/session.hpp"

namespace {
// The device's own account: everybody has one.
Map credentials() {
    return {{"DeviceID", Map{{"isLoggedIn", 1}, {"userId", PlatformProfile::deviceId()}}}};
}

void signIn(Action signedIn) {
    TabulonAuthorityServer& server = TabulonAuthorityServer::Singleton();
    server.authenticate(credentials(), [&server, signedIn](const Map&) {
        Game::setMe(server.me());
        signedIn();
    });
}

void fetchPlayer(Action fetched) {
    ServerBase::GetMe([fetched](const ServerRequest&) { fetched(); });
}
}  // namespace

void StartUp::run(Action ready) {
    answerCommands();
    AnalyticsManager::FollowPlayer();
    TypeDataLoader::load([ready] { signIn([ready] { fetchPlayer([ready] { Localizations2::Initialize(ready); }); }); });
}
