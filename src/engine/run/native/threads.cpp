#include "engine/run/native/threads.hpp"

#include <algorithm>

#include "base/life/guard.hpp"

// One core is the game's own. Few are enough: each holds a large page while it works.
Threads::Threads() {
    unsigned count = std::clamp(std::thread::hardware_concurrency(), 2u, 4u) - 1;
    for (unsigned i = 0; i < count; ++i) _threads.emplace_back([this] { takeWork(); });
}

Threads::~Threads() {
    {
        std::lock_guard lock(_mutex);
        _ending = true;
    }
    _changed.notify_all();
    for (std::thread& thread : _threads) thread.join();
}

void Threads::run(std::function<void()> work) {
    {
        std::lock_guard lock(_mutex);
        _waiting.push_back(std::move(work));
    }
    _changed.notify_one();
}

void Threads::takeWork() {
    std::unique_lock lock(_mutex);
    while (true) {
        _changed.wait(lock, [this] { return _ending || !_waiting.empty(); });
        if (_ending) return;
        std::function<void()> work = std::move(_waiting.front());
        _waiting.pop_front();
        lock.unlock();
        guard("background work", work);
        work = nullptr;
        lock.lock();
    }
}
