#pragma once

#include "features/tutorial/unlock/unlock_tutorials.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/screens/context_queue.hpp"
#include "framework/screens/pop_up_turns.hpp"

// What a lobby does as it opens, in one fixed order: it lifts the curtain, hands over what the player is owed, and
// gives gifts, news and offers their turns, so that only one thing pops up at a time. Each return builds it anew.
// Whatever else wants to pop up in a lobby waits for `onQueueComplete`.
class MainQueue : public ContextQueue {
    REGISTERED_CLASS
public:
    // The queue has handed over to a tutorial, or is going to.
    bool isEventTutorialsReady() const;
    // At once, or when the observers have nothing left to do.
    void checkObserversComplete(Action next);
    // Shows the object of that name while there are news to read, if the screen has one.
    void setNewsIndicator();

    // As Game::popUpInTurn, but it waits while a dialog or the chat is open.
    void popUp(PopUpKind kind, const std::function<void(Action next)>& show, Action next);

protected:
    void addSteps() override;
    void doNext() override;
    void completeQueue() override;

private:
    using Step = std::function<void(Action next)>;
    void whenFree(Action call);  // see whenNothingOpen
    void beginAnewAfterSleep();
    void arriveAnew();
    void addArrival();
    void addWhatIsOwed();
    void addWelcome();
    void addPopUps();
    void addAtOnce(const Text& step, Action work);
    void addOwed(const Text& step, Step handOver);
    void addPopUp(const Text& step, Step show, PopUpKind kind = PopUpKind::Notice);
    Step rollCalls(int32_t locationId);
    Step rollCallsWithLoader(int32_t locationId);
    void showLoader(bool show);
    void logNoResponse() const;

    // The steps that need the screen.
    void mainQueueTutorials(Action next);
    void offerTour(const Action& next);
    void initializeItemConversionSync();
    void restoreItems(Action next);
    void leadToNewFeature(Action next);
    void eventUnlocks();

    Ref<Object> _loader;  // authored, or none: is seen while a roll call fetches its dialog

    Ref<Object> _newsIndicator;  // of the screen, or none
    bool tutorialFlowActive = false;
    TickingTimer _mqTimer;      // watches the step that runs
    bool _visitIsOver = false;  // the next one is about to begin, and what pops up waits for it
    bool _curtainRose = false;  // one that falls from then on is for leaving
    UnlockTutorials _introductions;
};
