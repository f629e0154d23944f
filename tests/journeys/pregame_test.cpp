#include "tests/journeys/support/round_journey.hpp"

using PreGameJourney = RoundJourney;

TEST_F(PreGameJourney, Looks) {
    begin({.player = "settled", .rows = R"({"users": {"": {"level": 8}}})"});
    openStory(3);
    look("story");
    tap("read");
    look("chapter");
    tap("tab1");
    look("restored");
    tap("tab5");
    look("locked");
    back();
    tap("info");
    look("info");
    back();
    run(1);
    back();
    tap("round");
    look("classic", 2);
    tapLight(2);
    waitForPlay();
    playBalls(10);
    look("classic round");
}

TEST_F(PreGameJourney, Again) {
    begin("settled");
    arriveAfterRound({.room = 133, .dialog = "room_classic"});
    skipToNextRound();
    look("again classic");
    tap("changeCards");
    look("change");
    tap("close");
    waitForLobby();
    arriveAfterRound({.room = 22, .dialog = "room_paper_sea"});
    skipToNextRound();
    look("again story");
    backToLobby();
}
