// What a round on four cards costs in the real room, played against the practice server: a frame at rest with half of
// the cells daubed, the frames of the busiest moment, and the calls to the driver that each of them takes.

#include <benchmark/benchmark.h>

#include <chrono>

#include "bench/support/played_game.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_prepare.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/renderer.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"

namespace {
struct Room : PlayedGame {
    Room() : PlayedGame("rich", {{"personal", Map{{"", Map{{"fourCardOn", 1}}}}}}) {
        robot.waitFor([] { return Context::Get<BingoPrepare>() && ModalScreenTransition::isAway(); });
        auto room = std::make_shared<BingoRoomSettings>(3, Value());
        room->setPrefabsTypeRow(Helpers::GetPrefabRow("room_forgetful_forest"));
        Context::Get<BingoPrepare>()->playBingoCore(4, room);
        robot.waitFor([] { return Context::Get<BingoState>() && Context::Get<BingoState>()->playing(); }, 30);

        // Twelve daubs on each card, without a bingo; the first row lacks its last.
        BingoBallCaller& caller = *Context::Get<BingoBallCaller>();
        caller.pauseBallCalling();
        for (int i = 0; i < 12; ++i) caller.callBall();
        for (BingoCard* card : cards())
            for (int place : {0, 1, 2, 3, 5, 7, 9, 11, 13, 15, 19, 21}) daub(*card, place);
        robot.run(8);
    }

    static const std::vector<BingoCard*>& cards() { return Context::Get<ActiveCards>()->bingoCards(); }
    static void daub(BingoCard& card, int place) {
        card.cell(place % bingo::side, place / bingo::side).requestDaub(BingoCardCell::Reason::Free);
    }
    // A ball, two bingos, and a power-up whose daubs and prizes fly to all cards.
    static void burst() {
        Context::Get<BingoBallCaller>()->callBall();
        for (size_t i : {0, 3}) daub(*cards()[i], 4);
        Context::Get<ActiveCards>()->player().freeDaubs();
        Context::Get<ActiveCards>()->player().hidePrize(1);
    }
};

void atRest(benchmark::State& state) {
    Room room;
    for (auto _ : state) FrameLoop::current().step();
}
BENCHMARK(atRest)->Unit(benchmark::kMicrosecond)->Iterations(3000);

// The time is that of the slowest frame in four seconds.
void busiest(benchmark::State& state) {
    for (auto _ : state) {
        Room room;
        std::chrono::duration<double> slowest{};
        for (int frame = 0; frame < 240; ++frame) {
            auto before = std::chrono::steady_clock::now();
            if (frame == 0) Room::burst();
            FrameLoop::current().step();
            slowest = std::max<std::chrono::duration<double>>(slowest, std::chrono::steady_clock::now() - before);
        }
        state.SetIterationTime(slowest.count());
    }
}
BENCHMARK(busiest)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(5);

void drawCalls(benchmark::State& state) {
    Room room;
    auto renderer = Renderer::open({.target = Renderer::Target::Offscreen, .width = 320, .height = 180, .title = {}});
    if (!renderer) return state.SkipWithError("there is nothing to draw with");
    int most = 0;
    for (auto _ : state) {
        FrameLoop::current().step();
        state.counters["atRest"] = renderer->statistics().batches;
        state.counters["fills"] = renderer->statistics().fills;
        Room::burst();
        for (int frame = 0; frame < 240; ++frame) {
            FrameLoop::current().step();
            most = std::max(most, renderer->statistics().batches);
        }
    }
    state.counters["most"] = most;
}
BENCHMARK(drawCalls)->Unit(benchmark::kMillisecond)->Iterations(1);
}  // namespace

BENCHMARK_MAIN();
