// The work from the program's first frame to the lobby, with tables and packs on the device, and that of a switch of
// screens. Nothing is drawn and nothing is waited for; the practice server's share is in it.

#include <benchmark/benchmark.h>

#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/queue/main_queue.hpp"
#include "tests/journeys/support/journey_device.hpp"
#include "tests/support/robot.hpp"

namespace {
struct Player {
    static constexpr double firstMoment = 1'799'920'800;
    static void ignore(LogKind, std::string_view) {}

    World outside;
    World::Enter entered{outside};
    JourneyServer server{firstMoment, ignore};
    JourneyDevice device{server, {}, ignore};
    std::optional<World::Enter> inside;

    Player() {
        server.beginNewPlayersAs("settled", {{"users", Map{{"", Map{{"skip_main_queue_pops", 1}}}}}});
        start();
    }
    ~Player() { inside.reset(); }

    bool start() {
        device.launch(firstMoment, 1);
        inside.emplace(device.world());
        return Robot().waitFor([] { return Context::Get<MainQueue>() && ModalScreenTransition::isAway(); }, 30);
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
