#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/life/event.hpp"

// Asks a row of callbacks whether something may happen. Each lets the next one have its say or halts the run, at once
// or after a dialog or an animation.
class Hook {
    struct Run;

public:
    // A callback's turn. It ends with one of these two; whoever asks again, or too late, is not heard.
    class Turn {
    public:
        void resume();
        void halt();

    private:
        friend class Hook;
        std::weak_ptr<Run> _run;
        size_t _number = 0;
    };
    using Callback = std::function<void(Turn)>;

    // Higher priorities are asked first, equal ones in the order added.
    int add(Callback callback, int priority = 0);
    void remove(int added);

    // Tells whether all agreed. What is added or removed meanwhile counts for the next run; a new run takes the place
    // of one that still waits, whose end is then told to nobody.
    void run(std::function<void(bool)> onEnd);
    void run(Action onComplete, Action onHalt);

private:
    struct Entry {
        int id;
        int priority;
        Callback callback;
    };
    struct Run {
        std::vector<Callback> callbacks;
        size_t asked = 0;  // counts turns; also the next callback
        bool waiting = false;
        std::function<void(bool)> onEnd;
    };
    static void next(std::shared_ptr<Run> run);
    static void end(Run& run, bool agreed);

    std::vector<Entry> _entries;
    std::shared_ptr<Run> _run;
    int _added = 0;
};
