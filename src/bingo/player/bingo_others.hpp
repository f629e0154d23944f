#pragma once

#include "bingo/caller/ball.hpp"
#include "framework/states/mono_state_machine.hpp"

// The opponents of a room that counts its bingos, on the bingo screen; other rooms have none. Their number follows the
// time of day, and some come in while the room opens. They daub nearly all of their numbers, and call their bingos
// after a moment, as people do.
class BingoOthers : public MonoStateMachine {
    REGISTERED_CLASS
public:
    BingoOthers();
    ~BingoOthers() override;

    Event<> onOtherJoin;  // also once in a room without any

    int32_t otherPlayerCount() const { return static_cast<int32_t>(_others.size()); }
    int32_t otherPlayerCardCount() const { return _cardCount; }
    static int32_t crowdAtThisHour();

private:
    struct Habits {
        int32_t missPercent = 0;
        double quickest = 1, slowest = 4;  // seconds from a bingo to its call
    };
    class Other;
    class StateWaiting;
    class StateCreating;
    class StatePlaying;
    void onCreated() override;
    void createOthers(int32_t amount);
    void onBallCalled(const CalledBall& ball);

    std::vector<std::unique_ptr<Other>> _others;
    int32_t _cardCount = 0;
    Habits _habits;
};
