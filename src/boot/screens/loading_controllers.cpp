#include "boot/screens/loading_controllers.hpp"

#include <algorithm>

#include "base/time/clock.hpp"
#include "common/game/routine_runner.hpp"

void AbstractLoadingController::watch(std::weak_ptr<AbstractLoadingController> controller) {
    auto stillWaiting = [controller] {
        auto alive = controller.lock();
        if (!alive) return false;
        if (!alive->loadingComplete()) return true;
        alive->OnLoadingComplete(*alive);
        return false;
    };
    RoutineRunner::Make().endOfFrame([stillWaiting] {
        if (stillWaiting()) RoutineRunner::Make().eachFrame(stillWaiting);
    });
}

void TimedLoadingController::OnLoadingScreenOpen() {
    _startTime = Clock::current().gameTime();
}

float TimedLoadingController::progress() const {
    if (_startTime < 0) return 0;
    if (_waitTime <= 0) return 1;
    return std::min(static_cast<float>(Clock::current().gameTime() - _startTime) / _waitTime, 1.0f);
}

float AsyncOperationLoadingController::progress() const {
    if (_awaitedOperations.empty()) return 1;
    float sum = 0;
    for (const auto& each : _awaitedOperations)
        sum += each->activationHeld && each->progress == AllowSceneCompleteValue ? 1 : each->progress;
    return sum / static_cast<float>(_awaitedOperations.size());
}
