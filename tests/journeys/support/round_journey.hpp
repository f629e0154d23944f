#pragma once

#include "tests/journeys/support/journey.hpp"

class BingoCardCell;
class PostGameQueue;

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
    // From the lobby, for any player to whom the story and the light are open; the same.
    struct StoryRound {
        int story = 1;
        int light = 1;
        int cards = 2;
    };
    bool playStory(const StoryRound& round, Where where = Where::current());
    bool openStory(int story, Where where = Where::current());  // only as far as the choice of light and cards
    bool tapLight(int light, Where where = Where::current());   // its Play, in any dialog that has tiles
    bool waitForPlay(Where where = Where::current());

    // Plays until it is so; fails when that never comes.
    bool playUntil(const std::function<bool()>& condition, Hands hands = Hands::DaubsAndPowerUps,
                   Where where = Where::current());
    bool playBalls(int balls, Hands hands = Hands::DaubsAndPowerUps, Where where = Where::current());
    // Begins as one who has neither power-ups nor tickets for them, and plays until the last ball has been called.
    void playToTheLastBallWithoutPowerUps(Where where = Where::current());
    // To the dialog that offers the next round. An offer of more daubs is declined, and what can be skipped is.
    bool playToTheEnd(Hands hands = Hands::DaubsAndPowerUps, Where where = Where::current());

    void tapCell(BingoCardCell& cell);
    void daubRows(int rows);  // without balls, card after card: a bingo each
    bool takeHelp();          // taps where a hand helps a newcomer who is behind; false when none does
    // A round of a few seconds, for what follows it: any player, from wherever a round can begin. Its cells are daubed
    // without balls, and it ends when the server has taken the report and the first step after it runs.
    struct Outcome {
        int room = 1;                                  // in "bingo_rooms"
        std::string dialog = "room_forgetful_forest";  // in "prefabs"
        int cards = 2;
        int rows = 1;         // that are daubed
        bool prizes = false;  // all cells that hold something too, which may make more bingos
        int chests = 0;
    };
    void arriveAfterRound(const Outcome& outcome, Where where = Where::current());
    static PostGameQueue* postGame();  // none before
    bool skipToNextRound(Where where = Where::current());
    static bool bookAwaitsTap();  // to turn its page, or to go

    void backToLobby(Where where = Where::current());  // from the offer of the next round
    void waitForLobby(Where where = Where::current());
    void leaveForLobby(Where where = Where::current());  // from the question whether he wants to leave a round
};
