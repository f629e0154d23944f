#pragma once

#include <map>

#include "tests/journeys/daily/diary.hpp"
#include "tests/journeys/support/round_journey.hpp"

class MonoMinigame;

// Somebody who plays by himself, ten minutes a day. He goes through the screens as a person does: he follows each hand,
// takes what he is offered, plays his rounds, collects what they have brought, and leaves. Only the balls of his club
// he calls by commands, since each is shown for seconds. What came of it all stands in his diary. Whatever strands him,
// or is still owed to him when he leaves, fails the test.
class DailyPlayer : public RoundJourney {
protected:
    struct Habits {
        int cards;
        double missed;  // the share of the called numbers that he overlooks
        double stake;   // at most that share of his purse goes into a round
    };
    static constexpr Habits careful{4, 0, 0.2}, sloppy{2, 0.15, 0.125}, bold{4, 0.03, 1};

    void beginFor(const Habits& habits, uint64_t seed);  // with his first round
    void playDay();                                      // the first call goes on with the first day
    bool buysBoosters = false;                           // for each day's rounds, when he has the tickets
    Diary diary;

private:
    // Nobody looks, so longer frames do.
    static constexpr double secondsPerFrame = 0.1, secondsPerFrameOfARound = 0.25;

    // Whatever is open now, one tap further. False when there is nothing.
    bool leadOn();
    void goHome(Where where = Where::current());  // until the lobby is at rest
    void noticeErrors();
    static bool atRest();
    static bool answers(std::string_view path);
    bool tapNow(std::string_view path);  // false when it does not answer

    void playRounds();
    bool canPay();
    double playRound();  // gives the seconds that it has taken
    void startRound();
    int brightestLight();
    void watchTheBalls();

    void noteProgress();
    void expectNoGapInTheCalendar();

    void collectAll();
    void takeGifts();
    void turnWheel();
    void openFromMenu(const char* tile);
    void playBonusGames();
    void claimMissions();
    void claimWhatIsReady();
    void claimEvent();
    void furnishRooms();
    bool roomsAtRest();
    bool calmRooms();
    void claimPuzzles();
    void visitClub();
    void readLetters();
    void takePrizes();
    void changePinkTickets();
    void expectNothingOwed();

    void finishBonusGame(MonoMinigame& game);
    void findPairs();
    void followThePostman();
    void brewPotions();

    void book(const List& commands);
    void bookRefill();
    bool due(int64_t time) { return time <= static_cast<int64_t>(now()); }

    Habits _habits{};
    uint64_t _seed = 0;
    int _day = 0, _waitedForHand = 0;
    int64_t _refilledUntil = 0;
    StoredObjects::Name _name;
};
