#include "tests/journeys/support/round_journey.hpp"

#include "engine/motion/tweens.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/postgame/summary/modal_post_game_summary2.hpp"

using PostGameJourney = RoundJourney;

TEST_F(PostGameJourney, TheRoundsXpBringALevel) {
    begin({.rows = R"({"currencies": {"2": {"amount": 340}}})"});
    arriveAfterRound({.rows = 2});
    waitFor([&] { return dialog<ModalPostGameSummary2>(); }, 30);
    film("xp", 6, 16);
    look("level");
    tap("claim");
    film("claimed", 3, 8);
    waitFor([] { return postGame()->ended(); });
    EXPECT_EQ(stored("users")["level"], Value(2));
    look("next");
}
