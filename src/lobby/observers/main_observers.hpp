#pragma once

#include "base/life/world.hpp"
#include "display/tokens/token_keeper.hpp"
#include "framework/screens/context_observers.hpp"

// On a lobby, beside its MainQueue: between pop-ups it turns what the player has won into its final form. It runs
// conversions of items, brings left-over points to the contests, announces new looks, and puts puzzle pieces in place.
// While the queue runs it has one turn; afterwards it acts whenever there is something to do. Whatever must not be
// interrupted holds a pause.
class MainObservers : public ContextObservers, public ITokenKeeper {
    REGISTERED_CLASS
public:
    // The next lobby's observers begin with one pause. Who sets it clears it again, and releases that pause.
    static inline const PerWorld<bool> PauseOnAwake;

    void pause() override;
    void unpause(Action afterResume = {}) override;
    bool isPaused() const;
    bool isIdle() const override;

    void queueTap(Action callback);  // their turn in the queue: calls when nothing is left
    void keepTournamentToken(Object& token) override;

private:
    class StateQueueInProgress;
    class StateIdle;
    class StatePause;
    class StateConvertItem;
    class StateConvertTournamentPoints;
    class StateConvertCustomization;
    class StatePuzzlePieceConvert;

    void onCreated() override;
    Action beginWork();
    void allDone();

    Action _onQueueComplete, unPauseAction;
    Ref<Object> tournamentToken;
    bool _working = false;  // outlasts its state when a pause comes between
    // What the server did not take is offered again only when it has changed.
    int32_t _pointsTried = 0, _piecesTried = 0;
};
