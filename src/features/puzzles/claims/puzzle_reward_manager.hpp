#pragma once

#include "common/audio/clip_field.hpp"
#include "data/live/row.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class LobbyPause;
class SharedPuzzle;

// On a puzzle's panel: what the player has of it. A finished puzzle is claimed once; its picture then flies into the
// book, and what it pays to the counters.
class PuzzleRewardManager : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateCollecting;
    class StateReady;
    class StateCollected;
    class StatePostGame;  // in a round nothing is claimed

    void determineState();
    void tapClaim();
    bool animating() const { return _animating; }  // from the tap until the picture has arrived
    void setCompletedState(bool completed);

private:
    void onStarted() override;
    void ended();
    void flyIntoBook();

    // Authored.
    Ref<SharedPuzzle> _sharedPuzzle;
    Ref<Button> _claimButton;
    std::vector<Ref<Object>> _completedObjects, _progressObjects;
    SoundClipPtr _claimSound;

    bool _animating = false;
    std::shared_ptr<LobbyPause> _lobby;  // while it is claimed
};
