#include "framework/core/ticking_timer.hpp"

#include "framework/root/game.hpp"
#include "framework/states/mono_state_machine.hpp"

struct TickingTimer::Run : std::enable_shared_from_this<Run> {
    Ref<const Tracked> owner, machine;  // a state outlives the end of its machine by a moment
    double seconds;
    Action tick, complete;
    int repeats;
    int counted = 0;
    bool paused = false;
    bool ended = false;
    bool calling = false;

    bool over() const { return ended || (owner.assigned() && !owner) || (machine.assigned() && !machine); }

    void wait() {
        Game::DelayedCallback([self = shared_from_this()] { self->run(); }, seconds);
    }
    void run() {
        if (over()) return end();
        if (!paused) {
            ++counted;
            call(tick);
            if (!over() && counted == repeats) {
                call(complete);
                ended = true;
            }
            if (over()) return end();
        }
        wait();
    }
    void call(const Action& action) {
        calling = true;  // should it throw, the timer has ended, and stays whole
        if (action) action();
        calling = false;
    }
    // What the calls hold goes now, not when the last wait is over; but a call that ends its own timer stays whole.
    void end() {
        ended = true;
        if (!calling) tick = complete = nullptr;
    }
};

TickingTimer::TickingTimer(const Tracked* owner, double seconds, Action tick, int repeats, Action complete, Start start)
    : _run(std::make_shared<Run>()) {
    _run->owner = owner;
    if (auto* state = dynamic_cast<const MonoState*>(owner)) _run->machine = state->machine();
    _run->seconds = seconds;
    _run->tick = std::move(tick);
    _run->complete = std::move(complete);
    _run->repeats = repeats;
    if (start == Start::AtOnce)
        _run->run();
    else
        _run->wait();
}

void TickingTimer::pause() {
    if (_run) _run->paused = true;
}
void TickingTimer::unpause() {
    if (_run) _run->paused = false;
}
void TickingTimer::dispose() {
    if (auto run = std::exchange(_run, nullptr)) run->end();
}
bool TickingTimer::ticking() const {
    return _run && !_run->over();
}
