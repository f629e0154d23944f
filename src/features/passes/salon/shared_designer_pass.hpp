#pragma once

#include "base/life/world.hpp"
#include "engine/template/template.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/states/mono_state_machine.hpp"

class ChickletDesignerPassMilestoneLooping;
class ChickletDesignerPassMilestoneTarget;
class Label;
class MonoTray2;
class SharedTab;

// The two rows of the Salon Pass, with the time that is left and the offer of the paid row. When a pass has ended it
// has the server begin the next, and lays that one out.
class SharedDesignerPassProgressManager : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateLoading : public MonoState {};
    class StateReady : public MonoState {};
    // Of the offer.
    class StatePremiumActive : public MonoState {};
    class StatePremiumInactive : public MonoState {};

    // While a pass runs it calls back at once, and answers false. Else after the server's reply, whatever that says.
    static bool TryRolloverSeasonPass(Action callback);
    // The player's points before the round, and the pass that they were of.
    static inline const PerWorld<int32_t> Collected, CollectedInPass;
    static void cacheCollectedDesignerPoints();

    void initialize(const Text& eventAcronym);
    void scrollToChicklet();  // to where the player stands
    void tapPremiumOffer();

private:
    void loadSeason();
    void buildList();
    void buildBackground();
    void updateTimer();
    void showTimeLeft();
    void updatePremiumState();
    void claimStarted(int32_t target);
    void claimFinished();

    // Authored.
    Ref<MonoTray2> _grid, _gridBackground;
    Ref<ChickletDesignerPassMilestoneLooping> _loopingPrize;
    Ref<Object> _loopingPrizeParent, _claimBlocker;
    Ref<Label> _eventTimerText;
    TemplateRef _milestoneTemplate, _backgroundTemplateTile, _backgroundPatternTile;
    Ref<MonoStateMachine> _premiumPurchaseController;

    std::vector<Ref<ChickletDesignerPassMilestoneTarget>> _listChicklets;
    TickingTimer _eventTicker;
    int32_t _shownPass = 0, _shownPoints = 0;
    bool _milestonesSet = false;
};

// The Salon Pass as it lies over the rooms: a tab for its rewards, and one for its leaders.
class SharedDesignerPass : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateSeason : public MonoState {};
    class StateTopPlayers : public MonoState {};

    static bool launched();  // or shown to a developer before its time

    Event<> OnEnabled, OnDisabled;

    void initialize(const Text& eventAcronym);  // it is built when it is opened for the first time
    void tryRollcall();
    void toTabSeason();
    void toTabLeaderboards();

private:
    void onEnabled() override;
    void onDisabled() override;

    // Authored.
    std::vector<Ref<SharedTab>> _tabs;
    int32_t _startingTabIndex = 0;
    Ref<SharedDesignerPassProgressManager> _progressManager;

    std::optional<Text> _toBuild;  // with that acronym
};
