// The work from the program's first frame to the lobby, with tables and packs on the device, and that of a switch of
// screens. Nothing is drawn and nothing is waited for; the practice server's share is in it.

#include <benchmark/benchmark.h>

#include "bench/support/played_game.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/queue/main_queue.hpp"

namespace {
struct Player : PlayedGame {
    Player() : PlayedGame("settled", withoutPopUps()) { reachLobby(); }

    bool start() {
        launch();
        return reachLobby();
    }
    bool reachLobby() {
        return robot.waitFor([] { return Context::Get<MainQueue>() && ModalScreenTransition::isAway(); }, 30);
    }
    void kill() {
        inside.reset();
        device.kill();
    }
};

void startToLobby(benchmark::State& state) {
    Player player;
    for (auto _ : state) {
        state.PauseTiming();
        player.kill();
        state.ResumeTiming();
        if (!player.start()) return state.SkipWithError("the lobby was not reached");
    }
}
BENCHMARK(startToLobby)->Unit(benchmark::kMillisecond)->Iterations(10);

// The old lobby goes, a new one is built, and has its first frames.
void switchOfScreens(benchmark::State& state) {
    Player player;
    Robot robot;
    for (auto _ : state) {
        bool opened = false;
        Game::loadContext(Game::CurrentContext(), [&] { opened = true; });
        robot.waitFor([&] { return opened; });
        robot.run(0.2);
        state.PauseTiming();
        robot.run(2);
        state.ResumeTiming();
    }
}
BENCHMARK(switchOfScreens)->Unit(benchmark::kMillisecond)->Iterations(20);
}  // namespace

BENCHMARK_MAIN();
