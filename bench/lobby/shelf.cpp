// What the lobby costs, against the practice server: a frame at rest, the slowest frame on a walk along all shelves,
// and how often the lobby, its menu and the settings fill the screen's pixels.

#include <benchmark/benchmark.h>

#include <chrono>

#include "bench/support/played_game.hpp"
#include "data/user/user.hpp"
#include "engine/draw/renderer.hpp"
#include "framework/root/game.hpp"

namespace {
struct Lobby : PlayedGame {
    Lobby() : PlayedGame("rich", withoutPopUps()) { robot.run(10); }

    // From the twelfth book to the first; `each` makes a frame.
    void walk(const std::function<void()>& each) {
        for (int book = 12; book > 1; --book) {
            InputAct left;
            left.kind = InputAct::Kind::Key;
            left.key = Key::Left;
            Input::current().report(left);
            left.down = false;
            Input::current().report(left);
            for (int frame = 0; frame < 60; ++frame) each();
        }
    }
};

void atRest(benchmark::State& state) {
    Lobby lobby;
    for (auto _ : state) FrameLoop::current().step();
}
BENCHMARK(atRest)->Unit(benchmark::kMicrosecond)->Iterations(3000);

void slowestFrameAlongTheShelves(benchmark::State& state) {
    for (auto _ : state) {
        Lobby lobby;
        std::chrono::duration<double> slowest{};
        lobby.walk([&] {
            auto before = std::chrono::steady_clock::now();
            FrameLoop::current().step();
            slowest = std::max<std::chrono::duration<double>>(slowest, std::chrono::steady_clock::now() - before);
        });
        state.SetIterationTime(slowest.count());
    }
}
BENCHMARK(slowestFrameAlongTheShelves)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(3);

void fills(benchmark::State& state) {
    Lobby lobby;
    auto renderer = Renderer::open({.target = Renderer::Target::Offscreen, .width = 320, .height = 180, .title = {}});
    if (!renderer) return state.SkipWithError("there is nothing to draw with");
    auto note = [&](const char* name) {
        lobby.robot.run(1.5);
        state.counters[name] = renderer->statistics().fills;
    };
    for (auto _ : state) {
        lobby.walk([] { FrameLoop::current().step(); });
        state.counters["textureMB"] = static_cast<double>(renderer->statistics().textureBytes >> 20);
        lobby.robot.press(Key::Right);
        note("lobby");
        state.counters["drawCalls"] = renderer->statistics().batches;
        lobby.robot.tap("openMenu");
        note("menu");
        lobby.robot.tap("tiles/settings");
        note("settings");
    }
}
BENCHMARK(fills)->Unit(benchmark::kMillisecond)->Iterations(1);
}  // namespace

BENCHMARK_MAIN();
