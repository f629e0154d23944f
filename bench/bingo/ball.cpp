#include <benchmark/benchmark.h>

#include <chrono>

#include "bench/support/screen.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/bingo_others.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/views.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/screens/context.hpp"
#include "server/definitions/definitions.hpp"

// The round's rules without its views: the frame in which a ball is called to 500 cards of opponents, for the first 40
// balls of a round. The goal is below 1 ms. The yardstick is the frame between two balls.

namespace {
struct CrowdedRoom : Screen {
    DesktopFolder home{"."};  // run it from the top of the sources
    Definitions definitions{home};

    CrowdedRoom() {
        useContent();
        definitions.bringInto(world);
        auto& server = TabulonAuthorityServer::Singleton();
        server.addDef("user", *definitions.rowSets()["user"].ifMap());
        server.becomePlayer({"1", {}});
        Game::Me()->defaultRow()->set("dev", 1);
        Game::Me()->defaultRow()->set("fast_mode", 1);  // nearly all are there at once
        TypeSelect::Select("settings", 24)->set("value", "static/140");
        TypeSelect::Select("settings", 42)->set("value", 1);
        Game::start("scenes/Game");
        FrameLoop::current().steps(5);
    }

    void deal() {
        Game::loadContext("contextBingo");
        FrameLoop::current().steps(5);
        dynamic_cast<Component*>(Context::Get<IPregameView>())->destroyNow();
        auto room = std::make_shared<BingoRoomSettings>(121);
        room->setPrefabsTypeRow(TypeSelect::Select("prefabs")->where("key", "=", "modal_message")->first());
        Context::Get<BingoInformation>()->initialize(room, 4, Map{{"code", 1}});
    }
};

void frame(benchmark::State& state, bool withBall) {
    CrowdedRoom room;
    room.deal();
    for (auto _ : state) {
        for (bool measured = false; !measured;) {
            if (Context::Get<BingoBallCaller>()->history().size() == 40) room.deal();
            auto& history = Context::Get<BingoBallCaller>()->history();
            size_t before = history.size();
            auto start = std::chrono::steady_clock::now();
            FrameLoop::current().step();
            std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
            measured = before > 0 && (history.size() > before) == withBall;
            if (measured) state.SetIterationTime(time.count());
        }
    }
    state.counters["cards"] = Context::Get<BingoOthers>()->otherPlayerCardCount();
}
BENCHMARK_CAPTURE(frame, between, false)->UseManualTime()->Iterations(5000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(frame, ball, true)->UseManualTime()->Iterations(390)->Unit(benchmark::kMicrosecond);
}  // namespace

BENCHMARK_MAIN();
