#include "boot/start_up.hpp"

#include "boot/command_answers.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/localization/localizations.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/user/user.hpp"
#include "engine/platform/profile.hpp"
#include "engine/scene/object.hpp"
#include "framework/links/deep_link_bingo.hpp"
#include "framework/links/run_parameters.hpp"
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

// What the game was opened with waits for the first screen.
void followLinks() {
    RunParameters::Initialize();
    auto& links = Object::make("Links").add<DeepLinkBingo>();
    auto opened = std::make_shared<Connection>();
    *opened = Game::OnContextChange->add(&links, [&links, opened](Object*, Object*) {
        opened->disconnect();
        Game::WaitOneFrame(whileAlive(&links, [&links] { links.invokeParams(RunParameters::LaunchParams()); }));
    });
}
}  // namespace

void StartUp::run(Action ready) {
    answerCommands();
    AnalyticsManager::FollowPlayer();
    auto start = [ready] {
        followLinks();
        ready();
    };
    TypeDataLoader::load([start] { signIn([start] { fetchPlayer([start] { Localizations2::Initialize(start); }); }); });
}
