#pragma once

#include <optional>
#include <unordered_map>

#include "framework/canvas/canvas_manager.hpp"
#include "framework/core/threader.hpp"

class AbstractLoadingController;
class AdPlacement;

// Base of views that fill the screen during a wait. One opens, runs until its controller is done and its advertisement,
// if it has one, has had its chance, and closes no sooner than its least time allows. The derived class does the
// showing. Open them through SharedLoadingScreenController.
class SharedLoadingScreen : public Component {
    REGISTERED_CLASS
public:
    using Step = std::function<void(SharedLoadingScreen&)>;
    using SharedLoadingScreenDelegate = Event<SharedLoadingScreen&>;

    // At once, or none: a loading screen cannot wait for a pack.
    static SharedLoadingScreen* Make(const Text& prefabKey, const Step& initialization = {},
                                     const Step& afterMake = {});

    void setLoadingAd(AdPlacement* ad);  // before `initialize`, or it is not waited for
    virtual void initialize(std::shared_ptr<AbstractLoadingController> controller);  // which may be none
    virtual void reset();
    bool loadCompleted() const { return _loadCompleted; }
    const std::optional<Map>& data() const { return _data; }  // of its row in "prefabs"

    void open(Action onOpen = {});
    void close(Action onClosed = {});
    // Without motion, and without waiting for anything.
    void forceOpen();
    void forceClose();
    void testOpen() { open(); }
    void testClose() { close(); }

    SharedLoadingScreenDelegate OnScreenWillOpen, OnScreenOpened, OnScreenWillClose, OnScreenClosed, OnLoadComplete;

protected:
    virtual void openLoadingScreen(Action onComplete) = 0;
    virtual void closeLoadingScreen(Action onComplete) = 0;
    virtual void openImmediate() = 0;
    virtual void closeImmediate() = 0;

    virtual void make() {}
    virtual void initializeLoadingThreader();
    virtual void handleWillOpenInternal();
    virtual void handleOpenInternal();
    virtual void handleCloseInternal();
    virtual void handleLoadingComplete();
    virtual void handleAdPlayComplete();
    virtual void setCanvasLayer(CanvasManager::Layer layer);

    // Authored.
    float _minDisplayTime = 0;
    CanvasManager::Layer _defaultCanvasLayer = CanvasManager::Layer::DoNotDestroy;

private:
    void show();
    bool waitForAd();
    void closeWhenLoaded(Action onClosed);

    std::optional<Map> _data;
    double _openTime = -1;  // real time
    std::shared_ptr<AbstractLoadingController> _loadingController;
    ScopedConnection _loading;
    std::shared_ptr<Threader> _loadingThreader = std::make_shared<Threader>();
    bool _loadCompleted = false;
    Ref<AdPlacement> _placementAd;
    float _minTimeToAdDisplay = 1.5f, _maxAdWaitTime = 2;
    double _currentAdDwellTime = 0;
};

// Shows one loading screen at a time, by its key in "prefabs", and may keep closed ones for the next time. There is
// one, which the start makes and which outlives screens.
class SharedLoadingScreenController : public Component {
    REGISTERED_CLASS
public:
    enum class Opening { Softly, Immediately };

    static SharedLoadingScreenController* Singleton();  // or none
    static SharedLoadingScreen* liveLoadingScreen();
    static bool hasOpenScreen() { return liveLoadingScreen() != nullptr; }

    // None while another is open.
    static SharedLoadingScreen* ShowLoadingScreenTemplate(const Text& prefabKey, Opening opening,
                                                          Action openComplete = {});
    static SharedLoadingScreen* ShowLoadingScreenTemplate(const Text& prefabKey, Opening opening,
                                                          const SharedLoadingScreen::Step& loadingInit,
                                                          Action openComplete, Action loadComplete);
    static void CloseLoadingScreen(Action closeComplete = {});

private:
    void onCreated() override;
    static bool caches();

    bool _cacheLoadingScreens = false;  // authored
    std::unordered_map<Text, Ref<SharedLoadingScreen>> _cachedLoadingScreenInstances;
};

// For templates: opens the loading screen that it was given the key of.
class LoadingScreenTrigger : public Component {
    REGISTERED_CLASS
public:
    void TriggerLoadingScreen(const SharedLoadingScreen::Step& loadingInit, Action opened, Action loadComplete);

private:
    void trigger();  // from a template, where nobody would close it: it goes by itself

    Text _loadingScreenKey;
};
