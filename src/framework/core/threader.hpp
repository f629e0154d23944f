#pragma once

#include "base/life/event.hpp"

// Joins several tasks that end in any order: each claims before it starts and releases when it ends. When the last has
// released, the completion runs, and again whenever it is claimed and released anew. No threads are involved.
class Threader : public Tracked {
public:
    explicit Threader(unsigned claims = 0, Action onComplete = {})
        : _count(claims), _onComplete(std::move(onComplete)) {}

    Event<unsigned> onThreadCountUpdate;  // whoever claims in it keeps the threader from completing
    Event<Threader&> onThreadClear;

    void claim();
    bool release();  // true when it was the last

    unsigned threadCount() const { return _count; }
    bool isThreadClear() const { return _count == 0; }

private:
    unsigned _count;
    Action _onComplete;
};
