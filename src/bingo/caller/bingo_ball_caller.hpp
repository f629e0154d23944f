#pragma once

#include <bitset>
#include <deque>
#include <optional>

#include "bingo/caller/ball.hpp"
#include "framework/states/mono_state_machine.hpp"

// The clock of a round, on the bingo screen. When play begins it puts the 75 balls in their order, and then calls one
// at each interval. For a player who is still learning it holds a ball back until he has caught up.
class BingoBallCaller : public MonoStateMachine {
    REGISTERED_CLASS
public:
    using Ball = CalledBall;

    Event<const Ball&> onBallCalled;
    Event<> onEasyModeAlert;  // a ball is held back in easy or tutorial mode
    Event<> ftueGamesAlert;   // or because these are the player's first rounds

    bool wasCalled(char letter, int32_t number) const;
    const std::vector<Ball>& history() const { return _history; }
    std::optional<Ball> lastCalledBall() const;
    const std::deque<Ball>& balls() const { return _balls; }  // still to come

    bool callsBalls() const;  // in play, unless there are none left, somebody has paused them or the round waits
    // For lessons. One switch: pauses do not add up. Whoever pauses last must resume, also when the balls only waited
    // for the player.
    void pauseBallCalling() {
        _ballCallingPaused = true;
        _waitsForPlayer = false;
    }
    void resumeBallCalling() { _ballCallingPaused = false; }
    bool ballCallingPaused() const { return _ballCallingPaused; }
    void callBall();  // without waiting for the interval

    void setBallTimerFrequency(int32_t seconds) { _ballCallFrequency = seconds; }
    int32_t ballTimerFrequency() const;  // seconds from ball to ball, fast play considered

    // The card that has a sure bingo, or -1.
    int32_t guaranteedCardIndex() const { return _guaranteedCardIndex; }
    void setGuaranteedCardIndex(int32_t index) { _guaranteedCardIndex = index; }

private:
    class StateWaiting;
    class StateLoadingBalls;
    class StateReady;
    class StateDone;
    void onCreated() override;

    int32_t _guaranteedCardIndex = -1;
    std::vector<Ball> _history;
    std::bitset<bingo::totalBalls + 1> _indexedHistory;  // by number
    std::deque<Ball> _balls;
    bool _ballCallingPaused = false;
    bool _waitsForPlayer = false;  // then his daub lets them go on
    bool _tutorial = false, _easyMode = false, _tutorialMode = false;
    int32_t _ballCallFrequency = 0;
};
