/*
 * Runs the steps that features have registered, layer by layer. Steps put themselves in one shared
 * table when they are constructed; `run` then begins with the wiring layer, and `runLayers` calls
 * itself for the next layer when the last step of the current one ends. The core's own steps stand
 * here too and lean on that order: failures have listeners before tables are loaded, and there is
 * a player before his record is fetched.
 */
#include "boot/start_up.hpp"

#include <map>

#include "common/localization/localizations.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/user/user.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "display/connection/modal_refused.hpp"
#include "engine/net/http.hpp"
#include "engine/scene/object.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/links/run_parameter_listener.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/root/game.hpp"
#include "framework/scheduler/scheduler.hpp"
#include "net/commands/account/session.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "net/realtime/socket_manager.hpp"
#include "services/links/deep_link_bingo.hpp"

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

// Without a network the loader would make do with the tables that the device has kept: old ones, or none.
void loadTables(Action loaded) {
    if (Http::current().reachable(Config::ApiEndpoint())) return TypeDataLoader::load(loaded);
    (*ServerRequest::OnSocketError)([loaded] { loadTables(loaded); });
}

void signIn(Action signedIn) {
    TabulonAuthorityServer& server = TabulonAuthorityServer::Singleton();
    server.authenticate([&server, signedIn](const PublishingSession&) {
        // Has to come before `signedIn`, since `fetchPlayer` reads `Game::Me()`.
        Game::setMe(server.me());
        signedIn();
    });
}

void fetchPlayer(Action fetched) {
    ServerBase::GetMe([fetched](const ServerRequest& reply) {
        // `fetched` is not called here, so the layers stop and `ready` is not reached.
        if (Convert::integer(reply["maintenance"]) == 1) return Game::enterMaintenance();
        bool alone = Game::Me()->getInt("ignore_server_request_batching") == 1;
        Config::setBatchServerRequests(!alone && Helpers::settingBool("batch_server_requests", false));
        fetched();
    });
}

using StartUp::Layer;
using StartUp::Step;

std::multimap<Layer, Step::Body>& allSteps() {
    // Local to the function, so that it exists when the first step registers, whatever the order
    // in which files build their statics.
    static std::multimap<Layer, Step::Body> steps;
    return steps;
}

// Starts the steps of the first layer from there on that has any, and the next layer when all of them have ended.
void runLayers(Layer from, const Action& ready) {
    // Layers without steps are passed over: if there is nothing from SessionLog to Services, the
    // search from SessionLog lands on Preferences.
    auto first = allSteps().lower_bound(from);
    if (first == allSteps().end()) return ready();
    Layer layer = first->first;
    bool blocks = layer != Layer::Background;
    // Counted in full before the first step starts, so steps that end at once cannot bring it to 0
    // early.
    auto running = std::make_shared<size_t>(allSteps().count(layer));
    for (auto step = first; step != allSteps().upper_bound(layer); ++step)
        step->second([=, ended = std::make_shared<bool>()] {
            // The first test keeps a step that ends twice from being counted twice: with two
            // steps, a double end would otherwise take 2 to 0 while the other still runs.
            if (std::exchange(*ended, true) || --*running > 0 || !blocks) return;
            runLayers(static_cast<Layer>(static_cast<int>(layer) + 1), ready);
        });
    if (!blocks) ready();
}

// What the game was opened with waits for the first screen.
void followLinks() {
    auto& links = Object::make("Links").add<DeepLinkBingo>();
    auto opened = std::make_shared<Connection>();
    *opened = Game::OnContextChange->add(&links, [&links, opened](Object*, Object*) {
        // Only the first change of context counts. The connection is shared because the callback
        // is made before `add` returns it.
        opened->disconnect();
        Game::WaitOneFrame(whileAlive(&links, [&links] { links.invokeParams(RunParameters::LaunchParams()); }));
    });
}

const Step coreSteps[] = {
    {Layer::Wiring, showFailures},
    {Layer::Tables, loadTables},
    {Layer::SignIn, signIn},
    {Layer::Player, fetchPlayer},
    {Layer::Preferences, Localizations2::Initialize},
    {Layer::Mirrors, Scheduler::Bootstrap},
    {Layer::Background, SocketManager::StartSingleton},
    {Layer::Background, ErrorReporting::Initialize},
    {Layer::Background, followLinks},
    {Layer::Background, [] { Object::make("RunParameterListener").add<RunParameterListener>(); }},
};
}  // namespace

StartUp::Step::Step(Layer layer, Body body) {
    allSteps().emplace(layer, std::move(body));
}
StartUp::Step::Step(Layer layer, void (*atOnce)())
    : Step(layer, [atOnce](const Action& onEnd) {
          // A plain function is over when it returns, so its step is ended for it.
          atOnce();
          onEnd();
      }) {}

void StartUp::run(Action ready) {
    runLayers(Layer::Wiring, ready);
}
