#pragma once

#include <deque>
#include <set>

#include "framework/screens/context.hpp"
#include "tests/journeys/monkey/doors.hpp"
#include "tests/journeys/monkey/reached.hpp"
#include "tests/journeys/support/round_journey.hpp"

// Plays the whole game without a plan: taps whatever answers, drags, types, goes back, and has all the bad luck that a
// phone can have. A seed repeats its run exactly.
class MonkeyJourney : public RoundJourney {
protected:
    // Fails for each fault that it meets, once, with the seed, its last steps and a picture; then it plays on. There
    // are `mishaps` times as many as usual.
    void play(JourneyStart start, uint64_t seed, double seconds, double mishaps = 1);
    const Reached& reached() const { return _reached; }

private:
    static constexpr int refusal = -77;  // no server's, so that the game's lines about it can be told from others
    bool tellsOfRefusal(std::string_view line) const;

    // A screen, its newest dialog, the last ball and the book after a round: who sees none of them change for long is
    // stranded.
    struct Place {
        Ref<Context> screen;
        Ref<MonoModal> dialog;
        int balls = 0;
        bool bookWaits = false;
        bool operator==(const Place&) const = default;
    };
    Place place();
    double knownWell();  // the percentage by which the newest dialog, often seen, is left at once

    // What it does, each for a moment.
    void act();
    void tapADoor();
    void tapTwice();
    void tapTogether();
    void tapAnywhere();
    void dragAnywhere();
    void typeSomething();
    void goBack();
    void daub();
    void openAShop();
    void doNothing();
    void leaveForAWhile();
    void dieAndComeBack();
    void playOnAnyPhone();
    void loseTheConnection();
    void haveATroubledPost();
    void haveASlowLine();
    void doItAgain();
    void comeByALink();
    void openFromAnywhere();
    void hearFromAFriend();
    void playElsewhere();
    void goHome();
    bool tapCross();  // of whatever lies on top
    bool isFree();    // in the lobby, with nothing before him
    // With an even seed the server refuses only what its own rules refuse. Then the game has no reason to apologize.
    bool isFair() const { return _seed % 2 == 0; }
    void beLucky();

    void judge();
    void judgeAtRest();
    std::vector<std::string> faultsAtRest();
    void report(const std::string& fault);

    void note(const std::string& step);
    Vec2 anyPoint();
    double anyAbsence();

    Random _chance;
    Doors _doors;
    Reached _reached;
    Place _place;
    std::map<std::string, int> _visits;  // by dialog
    uint64_t _seed = 0;
    double _mishaps = 1;
    double _played = 0, _moved = 0, _rested = 0, _onlineAgain = 0, _quickAgain = 0, _lucky = 0;  // seconds of play
    std::deque<Doors::Door> _tapped;                                                             // the last few
    std::deque<std::string> _steps;
    std::set<std::string> _known;
};
