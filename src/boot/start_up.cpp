#include "boot/start_up.hpp"

#include "boot/command_answers.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/localization/localizations.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/user/user.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "display/connection/modal_refused.hpp"
#include "engine/scene/object.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/links/deep_link_bingo.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/root/game.hpp"
#include "framework/scheduler/scheduler.hpp"
#include "net/commands/account/session.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "net/realtime/socket_manager.hpp"

namespace {
// What can go wrong between the game and its server is for the player to know.
void showFailures() {
    ServerRequest::OnSocketError->add([](const Action& retry) {
        constexpr double pause = 4;
        if (!ModalConnectionError::Make(retry)) Game::DelayedCallback(retry, pause);
    });
    ServerRequest::OnOldVersion->add([] { ModalOldVersion::Make(); });
    ServerRequest::OnUserBanned->add([](const Text& reason, int32_t until) { ModalUserBanned::Make(reason, until); });
    User::OnGameError->add([](const StringLocalized& message) { ModalMessage::Make(message); });
}

void signIn(Action signedIn) {
    TabulonAuthorityServer& server = TabulonAuthorityServer::Singleton();
    server.authenticate([&server, signedIn](const PublishingSession&) {
        Game::setMe(server.me());
        signedIn();
    });
}

void fetchPlayer(Action fetched) {
    ServerBase::GetMe([fetched](const ServerRequest& reply) {
        if (Convert::integer(reply["maintenance"]) == 1) return Game::enterMaintenance();
        bool alone = Game::Me()->getInt("ignore_server_request_batching") == 1;
        Config::setBatchServerRequests(!alone && Helpers::settingBool("batch_server_requests", false));
        fetched();
    });
}

// Each waits for the one before.
void runSteps(size_t next, Action onEnd) {
    using Step = void (*)(Action onEnd);
    constexpr Step steps[] = {[](Action loaded) { TypeDataLoader::load(loaded); }, signIn, fetchPlayer,
                              Localizations2::Initialize, Scheduler::Bootstrap};
    if (next == std::size(steps)) return onEnd();
    steps[next]([next, onEnd] { runSteps(next + 1, onEnd); });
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
    showFailures();
    AnalyticsManager::FollowPlayer();
    runSteps(0, [ready] {
        SocketManager::StartSingleton();
        ErrorReporting::Initialize();
        followLinks();
        ready();
    });
}
