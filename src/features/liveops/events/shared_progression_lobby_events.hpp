#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/core/threader.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class ChickletEventDisplayTab;
class Label;
class MonoTray2;
class SharedEventLoadingScreen;
class SharedPopupText;

// The lobby's door to the events. It shows those that are on offer one after another, five seconds each, and opens the
// list of events or the one that it shows. Until the player has come far enough, a tap only says so. With no event to
// show it is not there.
class SharedProgressionLobbyEvents : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateLocked : public MonoState {};
    class StateUnlocked : public MonoState {};

    static SharedProgressionLobbyEvents* Make();
    ~SharedProgressionLobbyEvents() override;

    void getKeys(const List& keys);  // of "prefabs", one for each event that it may show
    void tapFeaturedEvent();
    void setButtonTutorialHighlight(int32_t enable);

private:
    class FeaturedEvent;
    static inline const PerWorld<int32_t> OpenLiveOpPending_;  // whose dialog a tap is about to open

    void onStarted() override;
    void onDestroyed() override;
    void determineState();
    void showEvents();
    void afterEventsReady();
    void followChange();
    void showCurrent();
    std::vector<FeaturedEvent*> readyEvents() const;
    void updateTabs();
    void playSwapAnimation();
    FeaturedEvent* getNextEvent() const;
    Sequence animateToTab(size_t index);
    void openCurrentEvent();

    // Authored.
    Ref<Object> _featuredChickletParent, _tutorialHighlight;
    Ref<Button> _button;
    Ref<MonoTray2> _tabTray2;
    Ref<Label> _levelReq;  // these three may be none
    Ref<SharedEventLoadingScreen> _sharedBundleLoader;
    Ref<SharedPopupText> _sharedLockedPopupText;
    bool _rotateActiveEvents = true;
    bool _openToEvent = false;  // in place of the list
    bool _disableTabTray = false;
    SoundClipPtr _lockedButtonSfx;

    List _keys;
    Sequence _rotatingEventsSequence;
    std::vector<std::shared_ptr<FeaturedEvent>> _featuredEvents;
    FeaturedEvent* _currentFeatured = nullptr;
    Ref<ChickletEventDisplayTab> _activeTab;
    std::unique_ptr<Threader> _eventsReadyThread;
};
