#pragma once

#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class Graphic;
class Image;
class Label;
class LiveOperation;
class RedDot;
class RewardMilestones;

// The card of one event in the list of events: its art, the time until it starts or ends, and how far the player is on
// its track. A tap opens the event's own dialog. All of it follows from the data of the card's row in "prefabs". The
// card shows once its "active_ml" is met, and removes itself when the event ends.
class ChickletEventRoomCardBase : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init();  // once it has its data

    // Around the event's dialog. The second also comes when the card has gone meanwhile.
    Event<> onEventPressed, onEventModalClosed;

    int32_t startTime() const;
    int32_t endTime() const;
    bool isRunning() const;
    bool isPreview() const;

    void tapButton();
    bool checkForNewBanner();  // shows it when the player has not seen the event yet

    // Of the two displays: they only show the objects that bear their names.
    class StateTierBronze : public MonoState {};
    class StateTierSilver : public MonoState {};
    class StateTierGold : public MonoState {};
    class StateTierGoldCompleted : public MonoState {};
    class StateCollectorOwned : public MonoState {};
    class StateCollectorNotOwned : public MonoState {};

private:
    class StateLoading;
    class StatePreview;
    class StateRunning;

    void onDestroyed() override;
    void setupBundlePaths();
    void showArt();
    void premiumMilestoneTierInit();
    void afterInit();
    LiveOperation* getLiveOp() const;
    void determineState();
    void startTimer();
    void updateTimer();
    void showLoadingText();
    void showProgress(size_t reached, size_t total);
    void setRegularProgressDisplay(const RewardMilestones& track);
    void setPremiumProgressDisplay();
    void showCollection(bool shown);

    // Authored.
    Ref<RedDot> _redDot;
    Ref<Label> _eventTime, _progressText, _title;
    Ref<Image> _progressFill, _logo1, _logo2, _logo3, _backgrond;
    Ref<Graphic> _glow;  // takes the event's colour
    Ref<Button> _eventButton;
    Ref<Object> _progressBarHolder, _newBanner, _loadingSpinner, _mascotAnchor;
    bool _forceShowTime = false;  // it does not wait until the server has set the event up
    TextLocalized _loadingString;
    Ref<MonoStateMachine> _tierStateMachine, _collectionStateMachine;  // the second may be none
    Text _mascotPath, _backgroundPath, _logoPath;

    TabulonRowPtr _premiumMilestonRow;  // none unless the event has tiers
    std::shared_ptr<RewardMilestones> _rewardMilestonesFree, _rewardMilestonesPaid;
    int32_t _tier = 0;
    Text _modalPrefabKey;
    Ref<LiveOperation> _liveOp;
    TickingTimer _eventTimer;
    TabulonMLPtr _activeML;  // while it waits for that
};

// Stands in the list for an event that is not open to the player.
class ChickletEventLocked : public MonoChicklet {
    REGISTERED_CLASS
};
