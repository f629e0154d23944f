/*
 * Gives the core's operations their bodies, as steps in a static table. A body receives `onEnd`
 * and calls it when the next layer may count on its result; loading the tables and signing in hold
 * it back while there is no network, and offer themselves again. The outside services end their
 * step even when they report an error. A wiring adds what starts later, on the end of FriendSync
 * and of the whole start.
 */
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "boot/sequence/boot_strap.hpp"
#include "common/localization/localizations.hpp"
#include "common/platform/player_switches.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/device/tabulon_write.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/object.hpp"
#include "engine/services/insight/crashes.hpp"
#include "engine/services/insight/online.hpp"
#include "framework/links/run_parameter_listener.hpp"
#include "framework/root/game.hpp"
#include "framework/scheduler/scheduler.hpp"
#include "net/commands/account/session.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "net/realtime/socket_manager.hpp"
#include "services/accounts/publishing_engine.hpp"

// The operations of the core, which lies below the start and cannot register them itself.
namespace {
using StartUp::Operation;

PerWorld<float> authTime;  // seconds that signing in took

// Without the server the loader makes do with the tables that the device has kept: old ones, or none. What answers in
// its place may be a hotel's sign-in page.
void getTypes(const Action& onEnd) {
    Action again = [onEnd] { getTypes(onEnd); };
    if (!Helpers::InternetAvailable()) return Posting::leaveToPlayer(again);
    // Loading may end without fresh tables, so the step ends only if they are up to date.
    // Otherwise `again` goes through the whole step, network test included.
    auto loaded = [onEnd, again] { TypeDataLoader::upToDate() ? onEnd() : Posting::leaveToPlayer(again); };
    TypeDataLoader::load(loaded, TypeDataLoader::When::Reload);
}

// Nothing that follows works without a player.
void serverAuth(const Action& onEnd) {
    if (!Helpers::InternetAvailable()) return Posting::leaveToPlayer([onEnd] { serverAuth(onEnd); });
    // The clock is read when the callback is made, after the network test, so the time spent
    // waiting for a network does not count as signing in.
    auto signedIn = [onEnd, began = Clock::current().realTime()](const PublishingSession& session) {
        *authTime = static_cast<float>(Clock::current().realTime() - began);
        // Before `onEnd`, which may start GetMe at once, and that needs the player.
        PublishingEngine::becomePlayer(session);
        onEnd();
    };
    TabulonAuthorityServer::Singleton().authenticate(signedIn);
}

void setTweenCapacity() {
    if (!Helpers::SettingExists("default_tween_capacity")) return;
    std::vector<int32_t> most = Helpers::settingListInt("default_tween_capacity");
    if (most.size() != 2)
        return Log::error("The setting \"default_tween_capacity\" is malformed: it takes two numbers.");
    constexpr int32_t sensible = 10'000;
    // Each number is clamped before the sum, and before the cast, which would turn a negative into
    // a huge size: 200 and 50 reserve 250, 50000 and -5 reserve 10000.
    Tweens::current().reserve(static_cast<size_t>(std::clamp(most[0], 0, sensible) + std::clamp(most[1], 0, sensible)));
}

void getMe(const Action& onEnd) {
    PublishingEngine::fetchRecord([onEnd] {
        bool alone = Game::Me()->getInt("ignore_server_request_batching") == 1;
        // Decided only now, as the player's own flag is read once the record has been fetched: a 1
        // there turns batching off whatever the setting says.
        Config::setBatchServerRequests(!alone && Helpers::settingBool("batch_server_requests", false));
        setTweenCapacity();
        Log::message("AfterGetMe: User Id " + Game::Me()->id().string());
        onEnd();
    });
}

void logSession(Action onEnd) {
    ServerBase::LogSession(*authTime, [onEnd](const ServerRequest&) { onEnd(); });
}

void initializeOnlineServices(Action onEnd) {
    OnlineService::start("production", [onEnd](const Value& answer) {
        // An error is logged and the step still ends, or its layer would wait for ever.
        if (!answer["error"].none()) Log::error(answer["error"].text());
        onEnd();
    });
}

void crashReportingInit(Action onEnd) {
    CrashService::start([onEnd](const Value& answer) {
        if (answer["ready"] == Value(false))
            Log::error("Crash reporting is not available: " + std::string(answer["status"].text("unknown")));
        onEnd();
    });
}

void schedulerSync(Action onEnd) {
    TypeSelect::Exists("scheduler_threads") ? Scheduler::Bootstrap(onEnd) : onEnd();
}

// This game keeps its players on the server only, and all its content in packs.
void nothingToDo() {}
// Stops the build if the configuration asks for the device sign-in or for cloud saves, which have
// only empty steps below.
static_assert(Config::DeviceAuthorityState == Config::Need::Disabled &&
                  Config::CloudSave == TabulonWrite::CloudSave::Disabled,
              "a player on the device needs a sign-in of his own, and a dialog for conflicts with the server's");

// The empty steps are needed too: an operation without a step is logged and never ended, and would
// hold up its layer.
const StartUp::Step coreSteps[] = {
    {Operation::GetTypes, getTypes},
    {Operation::ServerAuthorityAuth, serverAuth},
    {Operation::GetMe, getMe},
    {Operation::LogSession, logSession},
    {Operation::OnlineServicesInit, StartUp::askOutside(initializeOnlineServices)},
    {Operation::CrashReportingInit, StartUp::askOutside(crashReportingInit)},
    {Operation::Localization, Localizations2::Initialize},
    {Operation::SchedulerSync, schedulerSync},
    {Operation::ErrorReporting, ErrorReporting::Initialize},
    {Operation::DeviceAuthorityAuth, nothingToDo},
    {Operation::CloudLoad, nothingToDo},
    {Operation::TypeSettings, nothingToDo},
    {Operation::ContentCatalog, nothingToDo},
    {Operation::LocalContentCatalog, nothingToDo},
};

const StartUp::Wiring coreWiring([] {
    // Subscribed while the wirings run, before any operation has begun, so neither event can be
    // missed.
    BootStrap::whenCompleted(Operation::FriendSync, SocketManager::StartSingleton);
    BootStrap::OnComplete->add([] { Object::make("RunParameterListener").add<RunParameterListener>(); });
});
}  // namespace
