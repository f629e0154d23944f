#include "framework/core/hook.hpp"

#include <algorithm>

int Hook::add(Callback callback, int priority) {
    auto after =
        std::find_if(_entries.begin(), _entries.end(), [&](Entry& entry) { return entry.priority < priority; });
    _entries.insert(after, {++_added, priority, std::move(callback)});
    return _added;
}

void Hook::remove(int added) {
    std::erase_if(_entries, [&](Entry& entry) { return entry.id == added; });
}

void Hook::run(std::function<void(bool)> onEnd) {
    _run = std::make_shared<Run>();
    for (Entry& entry : _entries) _run->callbacks.push_back(entry.callback);
    _run->onEnd = std::move(onEnd);
    next(_run);
}

void Hook::run(Action onComplete, Action onHalt) {
    run([onComplete = std::move(onComplete), onHalt = std::move(onHalt)](bool agreed) {
        const Action& then = agreed ? onComplete : onHalt;
        if (then) then();
    });
}

void Hook::next(std::shared_ptr<Run> run) {
    if (run->asked == run->callbacks.size()) return end(*run, true);
    Turn turn;
    turn._run = run;
    turn._number = ++run->asked;
    run->waiting = true;
    run->callbacks[turn._number - 1](turn);
}

void Hook::end(Run& run, bool agreed) {
    auto onEnd = std::exchange(run.onEnd, {});
    if (onEnd) onEnd(agreed);
}

void Hook::Turn::resume() {
    auto run = _run.lock();
    if (run && run->asked == _number && std::exchange(run->waiting, false)) next(run);
}
void Hook::Turn::halt() {
    auto run = _run.lock();
    if (run && run->asked == _number && std::exchange(run->waiting, false)) end(*run, false);
}
