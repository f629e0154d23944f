#include "common/game/deferred.hpp"

#include "base/life/guard.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "common/game/routine_runner.hpp"

namespace {
PerWorld<std::vector<Action>> nextFrameCalls;
}

void Game::WaitOneFrame(Action call) {
    if (!call) return;
    RoutineRunner::Make();
    nextFrameCalls->push_back(std::move(call));
}

void Game::runNextFrameCalls() {
    for (Action& call : std::exchange(*nextFrameCalls, {})) guard("next frame", call);
}

void Game::DelayedCallback(Action call, double seconds) {
    if (call)
        RoutineRunner::Make().afterSeconds(seconds, std::move(call));
    else
        Log::error("Trying to schedule a null callback!");
}
