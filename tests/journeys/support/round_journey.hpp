#pragma once

#include "tests/journeys/support/journey.hpp"

class BingoCardCell;

// A journey that leads through rounds of bingo, played with a finger.
class RoundJourney : public Journey {
protected:
    struct Round {
        int cards = 2;
        int light = 1;  // from the third on, daubs are offered when the balls have run out
        bool event = false;
        std::string kind = "Random";  // as the developer menu calls it
    };
    enum class Hands { Idle, Daubs, DaubsAndPowerUps };

    // From the developer menu, so the player must be "dev". It ends with the first moment of play.
    void startRound(const Round& round, Where where = Where::current());
    void orderRound(const Round& round, Where where = Where::current());  // ends with the tap
    bool waitForPlay(Where where = Where::current());

    // Plays until it is so; fails when that never comes.
    bool playUntil(const std::function<bool()>& condition, Hands hands = Hands::DaubsAndPowerUps,
                   Where where = Where::current());
    bool playBalls(int balls, Hands hands = Hands::DaubsAndPowerUps, Where where = Where::current());
    // To the results. An offer of more daubs is declined.
    bool playToTheEnd(Hands hands = Hands::DaubsAndPowerUps, Where where = Where::current());

    void tapCell(BingoCardCell& cell);
    void backToLobby(Where where = Where::current());  // from the results
    void waitForLobby(Where where = Where::current());
};
