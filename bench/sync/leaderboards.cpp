// A leaderboard of 1,000 rows opens, without drawing; the goal is one frame, 16 ms. And the practice server ranks a
// player among 100,000, from his question to the reply in his game; the goal is 20 ms. The yardsticks are a frame of
// the lobby, and the same question among 100.

#include <benchmark/benchmark.h>

#include "bench/support/played_game.hpp"
#include "engine/run/frame_loop.hpp"
#include "features/liveops/boards/dialogs/board_dialogs.hpp"
#include "features/liveops/boards/rows/board_list.hpp"
#include "framework/root/game.hpp"
#include "net/commands/live/contests.hpp"

namespace {
struct Lobby : PlayedGame {
    Lobby() : PlayedGame("settled", {}) {
        robot.waitFor([] { return Game::Context() != nullptr; });
        robot.run(3);
    }

    // Nearly all of them stand before the player, which is the most work.
    void crowdTheContest(int64_t players) {
        constexpr int64_t firstId = 1'000'000;
        Scores::Board today{"tournament/" + std::to_string(static_cast<int64_t>(firstMoment) / 86400) + "/0"};
        server.inside([&](PracticeGame& game) {
            Store& store = game.store();
            for (int64_t id = firstId; id < firstId + players; ++id) {
                store.objects.save({"user", std::to_string(id)}, {"users", "", R"({"name": "Reader"})"});
                store.scores.set(today, id, id * 7919 % 50'000);
            }
            store.scores.set(today, 1, 500);
        });
    }
};

void lobbyFrame(benchmark::State& state) {
    Lobby lobby;
    for (auto _ : state) FrameLoop::current().step();
}
BENCHMARK(lobbyFrame)->Unit(benchmark::kMicrosecond);

void boardOfAThousandOpens(benchmark::State& state) {
    Lobby lobby;
    List leaders;
    for (int id = 0; id < 1000; ++id)
        leaders.add(Map{{"userid", 900'001 + id % 120}, {"name", "Wanda Wool"}, {"score", 50'000 - id}});
    for (auto _ : state) {
        Ref<MonoModalAnimated> dialog;
        ModalDailyTournamentRank::Make([&](auto& made) { dialog = &made; });
        FrameLoop::current().step();
        dialog->object().getBelow<BoardList>()->show(Boards::ofDailyLeaders(leaders, 700));
        FrameLoop::current().step();
        state.PauseTiming();
        dialog->close();
        lobby.robot.run(0.5);
        state.ResumeTiming();
    }
}
BENCHMARK(boardOfAThousandOpens)->Unit(benchmark::kMillisecond)->Iterations(50);

void rankAmong(benchmark::State& state, void (*ask)(int32_t, ServerRequest::Callback)) {
    Lobby lobby;
    lobby.crowdTheContest(state.range(0));
    for (auto _ : state) {
        Value reply;
        ask(0, [&](const ServerRequest& request) { reply = request.parsed(); });
        lobby.robot.waitFor([&] { return !reply.none(); });
        state.counters["rank"] = reply["rank"].number(reply["myRankAfter"].number());
    }
}
BENCHMARK_CAPTURE(rankAmong, board, Server::DailyTournamentInfo)->Arg(100)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(rankAmong, climb,
                  [](int32_t points, ServerRequest::Callback callback) {
                      Server::DailyTournamentScoring(points, std::move(callback));
                  })
    ->Arg(100)
    ->Arg(100'000)
    ->Unit(benchmark::kMillisecond);
}  // namespace

BENCHMARK_MAIN();
