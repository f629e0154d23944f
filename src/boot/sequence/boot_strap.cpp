/*
 * Drives the start as a chain of callbacks. `start` subscribes to failures and runs the wirings
 * before the first layer; `doNext` then runs a layer and hands it two callbacks, one that leads
 * back to `doNext` and one that counts the layer off. A layer counts its own operations, which may
 * end at once or much later. `ready` is called when the last layer has been set going, but the
 * start is complete only when all the layers have been counted off.
 */
#include "boot/sequence/boot_strap.hpp"

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/registry/enum_info.hpp"
#include "boot/overlay/shared_loading.hpp"
#include "common/game/deferred.hpp"
#include "common/platform/player_switches.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "display/connection/modal_refused.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/scene/scene.hpp"
#include "engine/services/device/device.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/pipeline/server_request.hpp"

namespace {
PerWorld<std::unique_ptr<BootStrap>> theBootStrap;

// The order of the rows is the order of the start, and the last row is the one that `begin` treats
// as not waited for. Each operation named here needs a registered step, or its layer never ends.
std::vector<std::vector<StartUp::Operation>> layerTable() {
    using enum StartUp::Operation;
    return {
        {GetTypes},
        {ServerAuthorityAuth, DeviceAuthorityAuth},
        {TypeSettings, GetMe},
        {LogSession},
        {AdTermsOfService},
        {BootstrapTOS},
        {AssetBundles, ContentCatalog},
        {OnlineServicesInit, CrashReportingInit, AttributionInit},
        {Notifications, NotifConsent, CloudLoad, Localization, VideoAds},
        {EventSync, TournamentSync, LoginRewardGroupsSync, SchedulerSync, CustomizationSync},
        {LocalContentCatalog},
        {KeyTracker, ReferralCheck, FriendSync},
        {IAPInitialize, SubmitLeaderBoards, ErrorReporting, LogAdvertisingId, ClearCache, OffLoadBundles},
    };
}

constexpr int32_t sparingFrameRate = 30;  // easy on a phone's battery

void takeFrameRateFromSettings() {
    constexpr int32_t least = 15, most = 240;
    FrameLoop::current().framesPerSecond =
        std::clamp(Helpers::settingInt("target_frame_rate", sparingFrameRate), least, most);
}

void onSocketError(const Action& retry) {
    constexpr double pause = 4;
    if (Config::InternetRequirement != Config::Need::Required) return;
    if (!ModalConnectionError::Make(retry)) Game::DelayedCallback(retry, pause);
}

// Several posts may be turned away at once.
void onOldVersion() {
    if (!Scene::current().findComponent<ModalOldVersion>()) ModalOldVersion::Make();
}

void onUserBanned(const Text& reason, int32_t banTime) {
    if (!Scene::current().findComponent<ModalUserBanned>()) ModalUserBanned::Make(reason, banTime);
}
}  // namespace

BootStrap::BootStrap(Action ready) : _ready(std::move(ready)) {}
BootStrap::~BootStrap() = default;

void BootStrap::start(Action ready) {
    // Nothing here clears the instance, so this also throws after the first start has completed.
    if (*theBootStrap) throw GameError("the game has been started already");
    *theBootStrap = std::make_unique<BootStrap>(std::move(ready));
    Singleton()->prepare();
    Singleton()->begin();
}

BootStrap* BootStrap::Singleton() {
    return theBootStrap->get();
}

void BootStrap::prepare() {
    _loading = SharedLoading::Make();
    DeviceService::keepAwake();
    FrameLoop::current().framesPerSecond = sparingFrameRate;
    whenCompleted(Operation::GetTypes, takeFrameRateFromSettings);

    ServerRequest::OnOldVersion->add(onOldVersion);
    ServerRequest::OnUserBanned->add(onUserBanned);
    ServerRequest::OnSocketError->add(onSocketError);
    User::OnGameError->add([](const StringLocalized& message) { ModalMessage::Make(message); });
    // Must come before `begin`: wirings subscribe to the events of operations, and the first
    // operation may start inside `begin`.
    StartUp::Wiring::runAll();

    auto store = static_cast<int64_t>(Config::DistributionPlatform());
    Helpers::Log("Starting boot strap...");
    Helpers::Log(std::string("Dev Mode: ") + (Helpers::DevMode() ? "True" : "False"));
    Helpers::Log("Distribution Platform: " + std::string(EnumInfo::of<DistributionPlatform>()->nameOf(store)));
}

void BootStrap::begin() {
    auto table = layerTable();
    for (const auto& operations : table) {
        // The last row is known by its address, so the loop has to go by reference: a copy would
        // match no row.
        auto waits = &operations == &table.back() ? BootStrapLayer::Waits::ForNone : BootStrapLayer::Waits::ForAll;
        auto& layer = _layers.emplace_back(std::make_unique<BootStrapLayer>(*this, waits));
        for (Operation operation : operations) layer->addOperation(operation);
    }
    // Set before anything runs, since layers can end inside `getStarted`.
    _threads = _layers.size();
    (*OnBegin)();
    getStarted();
}

void BootStrap::getStarted() {
    if (Config::InternetRequirement == Config::Need::Optional || Helpers::InternetAvailable()) return doNext();
    onSocketError([this] { getStarted(); });
}

void BootStrap::doNext() {
    // The last layer calls back as soon as its operations have been started, so they may still be
    // running here.
    if (layerCount() == 0) {
        Helpers::Log("All bootstrap layers complete");
        if (_loading) _loading->dispose();
        return _ready();
    }
    (*OnLayerComplete)();
    Helpers::Log("Starting bootstrap layer (" + std::to_string(layerCount()) + " remaining)");
    // The index moves on before `run` is entered. A layer whose operations all end at once calls
    // `doNext` from within `run`, and must find the next layer there.
    _layers[_nextLayer++]->run([this] { doNext(); }, [this] { afterLayerAsync(); });
}

void BootStrap::afterLayerAsync() {
    // A layer gets here after it has let the next one begin, so a start without any pause counts
    // down from the last layer to the first. Of 13 calls the thirteenth completes the start.
    if (--_threads == 0) complete();
}

void BootStrap::addActiveOperation(Operation operation) {
    _activeOperations.push_back(operation);
    (*OnOperationsChanged)(_activeOperations);
    (*OnOperationStarted)(operation);
}

void BootStrap::removeActiveOperation(Operation operation) {
    std::erase(_activeOperations, operation);
    (*OnOperationsChanged)(_activeOperations);
    // After the list is updated, so that what waits for this operation no longer finds it among
    // the active ones.
    complete(operation);
}

void BootStrap::BootStrapLayer::run(Action callback, Action asyncronousCallback) {
    _callback = std::move(callback);
    _asyncronousCallback = std::move(asyncronousCallback);
    _threads = _operations.size() + 1;  // so that those which end at once cannot end the layer
    for (Operation operation : _operations) {
        Helpers::Log("Performing Operation: " + nameOf(operation));
        doOperation(operation);
    }
    // The last layer lets `ready` go ahead here, whatever its operations still do.
    if (_syncronous) _callback();
    // Takes back the extra one: when two operations end at once the count goes from 3 to 1, and
    // only this brings it to 0.
    endThread({});
}

void BootStrap::BootStrapLayer::doOperation(Operation operation) {
    _bootStrap.addActiveOperation(operation);
    // Halt never ends, so its layer's count stays above 0 and the start stops there.
    if (operation == Operation::Halt) return Log::warning("WARNING --- EXECUTION IS HALTING");
    const StartUp::Step::Body* step = StartUp::Step::find(operation);
    if (!step) return Log::error("UNKNOWN BOOSTRAP OPERATION: " + nameOf(operation));
    bool done = guard(nameOf(operation).c_str(), [&] { (*step)([this, operation] { endThread(operation); }); });
    if (!done && !_ended.contains(operation)) endThread(operation);  // the player gets on without it
}

void BootStrap::BootStrapLayer::endThread(std::optional<Operation> operation) {
    std::string name = operation ? nameOf(*operation) : "";
    if (operation) {
        _bootStrap.removeActiveOperation(*operation);
        // A repeated end returns before the count is touched, or the layer could end with another
        // operation still running.
        if (!_ended.insert(*operation).second)
            return Log::error("Operation " + name + " thread ended more than once!  This shouldn't happen!");
    }
    Helpers::Log("Done operation " + name + " Remaining: " + std::to_string(--_threads));
    if (_threads > 0) return;
    if (!_syncronous) _callback();
    _asyncronousCallback();
}
