// Plays a hundred rounds with a finger, and tells after each ten what the game holds when it is back in the lobby. The
// practice server lives in the same process; its store, which keeps recent replies, is counted apart.
#include <sqlite3.h>

#include <cstdio>

#include "engine/motion/tweens.hpp"
#include "engine/platform/memory_use.hpp"
#include "engine/services/scripted_outside.hpp"
#include "tests/journeys/support/round_journey.hpp"

TEST_F(RoundJourney, AHundredRounds) {
    begin({.player = "dev", .rows = R"({"currencies": {"27": {"amount": 1000000}, "14": {"amount": 10000}}})"});
    std::puts("rounds  game in kB  store in kB  objects  tweens");
    for (int played = 1; played <= 100 && !HasFailure(); ++played) {
        startRound({.cards = 1 + played % 4, .light = 1 + played % 5, .event = played % 7 == 0});
        playToTheEnd();
        backToLobby();
        server.forgetCommands();
        ScriptedOutside::current()->forgetCalls();
        if (played % 10 != 0) continue;
        std::printf("%6d  %10lld  %11lld  %7zu  %6zu\n", played, (MemoryUse::now().used - sqlite3_memory_used()) / 1024,
                    sqlite3_memory_used() / 1024, Scene::current().objectCount(), Tweens::current().count());
        std::fflush(stdout);
    }
}
