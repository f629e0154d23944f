#include "lobby/observers/main_observers.hpp"

const ClassInfo MainObservers::info("MainObservers", &Component::info, makes<MainObservers>());

void MainObservers::unpause(Action afterResume) {
    if (afterResume) _afterResume.push_back(std::move(afterResume));
    if (_pauses > 0 && --_pauses > 0) return;
    for (const Action& action : std::exchange(_afterResume, {})) action();
}
