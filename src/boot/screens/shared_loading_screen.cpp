#include "boot/screens/shared_loading_screen.hpp"

#include "base/life/callback.hpp"
#include "base/time/clock.hpp"
#include "boot/screens/loading_controllers.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/root/start_up.hpp"
#include "services/ads/ad_player_on_app_open.hpp"
#include "services/ads/places/ad_placement.hpp"

const ClassInfo SharedLoadingScreen::info("SharedLoadingScreen", &Component::info, {},
                                          {field("_minDisplayTime", &SharedLoadingScreen::_minDisplayTime),
                                           field("_defaultCanvasLayer", &SharedLoadingScreen::_defaultCanvasLayer)},
                                          {method("testOpen", &SharedLoadingScreen::testOpen),
                                           method("testClose", &SharedLoadingScreen::testClose)});
const ClassInfo SharedLoadingScreenController::info("SharedLoadingScreenController", &Component::info,
                                                    makes<SharedLoadingScreenController>(),
                                                    {field("_cacheLoadingScreens",
                                                           &SharedLoadingScreenController::_cacheLoadingScreens)});
const ClassInfo LoadingScreenTrigger::info("LoadingScreenTrigger", &Component::info, makes<LoadingScreenTrigger>(),
                                           {field("_loadingScreenKey", &LoadingScreenTrigger::_loadingScreenKey)},
                                           {method("TriggerLoadingScreen", &LoadingScreenTrigger::trigger)});

namespace {
struct LoadingScreens {
    Ref<SharedLoadingScreenController> keeper;
    Ref<SharedLoadingScreen> live;
    ScopedConnection loaded;
    std::vector<Action> awaitingClose;  // one for each time that the live one was asked to close
};
PerWorld<LoadingScreens> loadingScreens;

const StartUp::Wiring keeperWiring([] { Helpers::Create<SharedLoadingScreenController>("shared/loadingScreens"); });
}  // namespace

SharedLoadingScreen* SharedLoadingScreen::Make(const Text& prefabKey, const Step& initialization,
                                               const Step& afterMake) {
    auto* screen = Helpers::CreatePrefab<SharedLoadingScreen>(prefabKey);
    if (!screen) return nullptr;
    if (auto data = Helpers::GetPrefabData(prefabKey)) screen->_data = data->copy();
    screen->reset();
    if (initialization) initialization(*screen);
    screen->make();
    if (afterMake) afterMake(*screen);
    return screen;
}

void SharedLoadingScreen::reset() {
    _loading.disconnect();
    _loadingController = nullptr;
    _loadingThreader = std::make_shared<Threader>();
    _loadCompleted = false;
    _openTime = -1;
    _currentAdDwellTime = 0;
    _minTimeToAdDisplay = Helpers::settingFloat("inter_open_ad_min_display_time", _minTimeToAdDisplay);
    _maxAdWaitTime = Helpers::settingFloat("inter_open_ad_wait_time", _maxAdWaitTime);
}

void SharedLoadingScreen::setLoadingAd(AdPlacement* ad) {
    _placementAd = ad;
}

void SharedLoadingScreen::initialize(std::shared_ptr<AbstractLoadingController> controller) {
    reset();
    _loadingController = std::move(controller);
    initializeLoadingThreader();
}

void SharedLoadingScreen::initializeLoadingThreader() {
    _loadingThreader->onThreadClear.add(this, [this](Threader&) {
        _loadCompleted = true;
        OnLoadComplete(*this);
    });
    _loadingThreader->claim();
    if (_placementAd) _loadingThreader->claim();
}

void SharedLoadingScreen::setCanvasLayer(CanvasManager::Layer layer) {
    TransformExtensions::SetCanvasLayer(object(), layer);
    object().stretch();
}

void SharedLoadingScreen::show() {
    setCanvasLayer(_defaultCanvasLayer);
    object().setActive(true);
    handleWillOpenInternal();
}

void SharedLoadingScreen::open(Action onOpen) {
    show();
    openLoadingScreen(whileAlive(this, [this, onOpen] {
        _openTime = Clock::current().realTime();
        if (onOpen) onOpen();
        handleOpenInternal();
    }));
}

void SharedLoadingScreen::forceOpen() {
    show();
    _openTime = Clock::current().realTime();
    openImmediate();
    handleOpenInternal();
}

void SharedLoadingScreen::handleWillOpenInternal() {
    OnScreenWillOpen(*this);
    if (auto* ads = AbstractInterOpenAdController::instance()) ads->claimDisableInterAdThread();
}

void SharedLoadingScreen::handleOpenInternal() {
    OnScreenOpened(*this);
    if (_loadingController) _loadingController->OnLoadingScreenOpen();
    if (_loadingController && !_loadingController->loadingComplete())
        _loading = _loadingController->OnLoadingComplete.add(
            this, [this](AbstractLoadingController&) { handleLoadingComplete(); });
    else
        handleLoadingComplete();
    if (_placementAd) eachFrame([this] { return waitForAd(); });
}

void SharedLoadingScreen::handleLoadingComplete() {
    _loading.disconnect();
    std::shared_ptr(_loadingThreader)->release();  // a listener may reset this screen
}

bool SharedLoadingScreen::waitForAd() {
    if (_currentAdDwellTime > _minTimeToAdDisplay) {
        if (_currentAdDwellTime > _maxAdWaitTime) {
            handleAdPlayComplete();
            return false;
        }
        if (_placementAd && _placementAd->isAvailable()) {
            _placementAd->play(whileAlive(this, [this](AdPlayer::ViewResult) { handleAdPlayComplete(); }));
            return false;
        }
    }
    _currentAdDwellTime += Clock::current().frameTime();
    return true;
}

void SharedLoadingScreen::handleAdPlayComplete() {
    _placementAd = nullptr;
    std::shared_ptr(_loadingThreader)->release();
}

void SharedLoadingScreen::close(Action onClosed) {
    double left = _openTime + _minDisplayTime - Clock::current().realTime();
    if (_openTime < 0 || left <= 0) return closeWhenLoaded(onClosed);
    afterSeconds(left, [this, onClosed] { closeWhenLoaded(onClosed); });
}

void SharedLoadingScreen::closeWhenLoaded(Action onClosed) {
    OnScreenWillClose(*this);
    Action goOut = [this, onClosed] {
        closeLoadingScreen([screen = Ref(this), onClosed] {
            if (screen) screen->handleCloseInternal();
            if (onClosed) onClosed();  // last, since it may destroy the screen or open it again
        });
    };
    if (!_loadingController || _loadingController->loadingComplete()) return goOut();
    eachFrame([this, goOut] {
        if (!_loadCompleted) return true;
        goOut();
        return false;
    });
}

void SharedLoadingScreen::forceClose() {
    OnScreenWillClose(*this);
    closeImmediate();
    handleCloseInternal();
}

void SharedLoadingScreen::handleCloseInternal() {
    OnScreenClosed(*this);
    stopRoutines();
    _placementAd = nullptr;  // a kept screen must not play it the next time
    object().setActive(false);
    if (auto* ads = AbstractInterOpenAdController::instance()) ads->releaseDisableInterAdThread();
}

SharedLoadingScreenController* SharedLoadingScreenController::Singleton() {
    return loadingScreens->keeper.get();
}

SharedLoadingScreen* SharedLoadingScreenController::liveLoadingScreen() {
    return loadingScreens->live.get();
}

bool SharedLoadingScreenController::caches() {
    return Singleton() && Singleton()->_cacheLoadingScreens;
}

void SharedLoadingScreenController::onCreated() {
    if (Singleton()) return object().destroy();
    loadingScreens->keeper = this;
    object().survive();
}

SharedLoadingScreen* SharedLoadingScreenController::ShowLoadingScreenTemplate(const Text& prefabKey, Opening opening,
                                                                              Action openComplete) {
    return ShowLoadingScreenTemplate(prefabKey, opening, {}, std::move(openComplete), {});
}

SharedLoadingScreen* SharedLoadingScreenController::ShowLoadingScreenTemplate(
    const Text& prefabKey, Opening opening, const SharedLoadingScreen::Step& loadingInit, Action openComplete,
    Action loadComplete) {
    if (hasOpenScreen()) {
        Helpers::LogError(
            "Trying to open loading screen while one is already open in the loading screen system. Close first "
            "loading screen before opening another.");
        return nullptr;
    }
    SharedLoadingScreen* screen = caches() ? Singleton()->_cachedLoadingScreenInstances[prefabKey].get() : nullptr;
    if (screen && loadingInit) loadingInit(*screen);
    if (!screen) screen = SharedLoadingScreen::Make(prefabKey, loadingInit);
    if (!screen) return nullptr;
    if (caches()) Singleton()->_cachedLoadingScreenInstances[prefabKey] = screen;

    loadingScreens->live = screen;
    loadingScreens->awaitingClose.clear();  // the one before may have died with its screen
    // Before it opens, since it may be loaded by then.
    loadingScreens->loaded =
        screen->OnLoadComplete.add([told = once(loadComplete)](SharedLoadingScreen&) mutable { told(); });
    if (opening == Opening::Softly) {
        screen->open(std::move(openComplete));
    } else {
        screen->forceOpen();
        if (openComplete) openComplete();
    }
    return screen;
}

void SharedLoadingScreenController::CloseLoadingScreen(Action closeComplete) {
    if (!hasOpenScreen()) return closeComplete ? closeComplete() : void();
    loadingScreens->awaitingClose.push_back(std::move(closeComplete));
    if (loadingScreens->awaitingClose.size() > 1) return;
    liveLoadingScreen()->close([screen = loadingScreens->live] {
        if (screen && caches()) {
            screen->reset();
            TransformExtensions::SetCanvasLayer(screen->object(), CanvasManager::Layer::DoNotDestroy);
        } else if (screen) {
            screen->object().destroy();
        }
        loadingScreens->live = nullptr;
        for (const Action& waiting : std::exchange(loadingScreens->awaitingClose, {}))
            if (waiting) waiting();
    });
}

void LoadingScreenTrigger::TriggerLoadingScreen(const SharedLoadingScreen::Step& loadingInit, Action opened,
                                                Action loadComplete) {
    SharedLoadingScreenController::ShowLoadingScreenTemplate(_loadingScreenKey,
                                                             SharedLoadingScreenController::Opening::Softly,
                                                             loadingInit, std::move(opened), std::move(loadComplete));
}

void LoadingScreenTrigger::trigger() {
    auto withoutWork = [](SharedLoadingScreen& screen) { screen.initialize(nullptr); };
    TriggerLoadingScreen(withoutWork, {}, [] { SharedLoadingScreenController::CloseLoadingScreen(); });
}
