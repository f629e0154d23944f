/*
 * Keeps the time line of a motion: delay, loops, completion and hooks. advance uses up the delay
 * and calls step, which calls moveTo and then rests or kills a completed motion. moveTo begins the
 * motion once, lets the subclass show the time and runs the hooks. A sequence calls moveTo on its
 * nested motions directly, so their delay and ending are left to it.
 */
#include "engine/motion/kinds/motion.hpp"

double Motion::whole() {
    double one = cycle();
    // A cycle without length gives 0 even when endless, and loops of 0 count as one.
    return one <= 0 ? 0 : loops < 0 ? HUGE_VAL : one * std::max(1, loops);
}

void Motion::play() {
    if (ended()) return;
    if (_complete) rewind();
    _state = State::Playing;
}

void Motion::pause() {
    if (!ended()) _state = State::Paused;
}

void Motion::rewind() {
    if (ended()) return;
    if (_begun && !targetGone()) toStart();
    _waited = 0;
    _state = State::Paused;
}

void Motion::toStart() {
    if (_begun) showStart();
    _time = 0;
    _complete = false;
}

void Motion::goOn() {
    if (_begun) shift();
    _time = 0;
    _complete = false;
}

void Motion::finish(bool silent) {
    if (ended() || nested || _complete) return;
    if (targetGone()) return endQuietly();
    if (_stepping) {
        _finishing = true;
        _finishesSilently = silent;
        return;
    }
    // 2.5 seconds into cycles of 1 second, loops becomes 3.
    if (endless()) loops = static_cast<int>(_time / cycle()) + 1;  // this round is the last
    _waited = delay;
    step(whole(), {.silent = silent});
}

void Motion::kill() {
    if (ended()) return;
    // Set before the hooks run, so a kill from inside onKill returns at once.
    _state = State::Ended;
    if (!targetGone()) run(onKill);
}

void Motion::advance(double seconds) {
    if (targetGone()) return endQuietly();
    seconds *= speed;
    if (_waited < delay) {
        _waited += seconds;
        if (_waited < delay - tiny) return;
        // Time beyond the delay is not lost: 0.9 waited of 1, plus 0.25, carries 0.15 into the
        // motion.
        seconds = std::max(0.0, _waited - delay);
        _waited = delay;
    }
    step(_time + seconds, {});
}

// A move of its own, and what follows from it.
void Motion::step(double time, Pass pass) {
    _stepping = true;
    moveTo(time, pass);
    _stepping = false;
    // Cleared first, because finish comes back into step.
    if (std::exchange(_finishing, false)) return finish(_finishesSilently);
    if (!_complete || ended()) return;
    if (keep)
        _state = State::Paused;
    else
        kill();
}

void Motion::moveTo(double time, Pass pass) {
    if (ended() || targetGone()) return;
    if (!_begun) {
        _begun = true;
        begin();
        if (!pass.silent) run(onStart);
        if (ended()) return;
    }
    double end = whole();
    time = time > end - tiny ? end : std::max(0.0, time);
    _time = time;
    show(time, pass);
    if (ended() || _time != time) return;  // something that it called has killed or moved it

    if (!pass.silent) run(onUpdate);
    // Comparing with the old value makes onComplete run once on arrival; a backward pass clears it
    // again.
    bool was = std::exchange(_complete, !pass.back && time >= whole());  // a step may have added others
    if (_complete && !was && !pass.silent) run(onComplete, _replaced);
}

// Hooks may add hooks, which then wait for the next time.
void Motion::run(std::list<Action>& hooks, size_t skipped) {
    // Appending to a list keeps the iterator valid, and the count taken now keeps new hooks out.
    size_t count = hooks.size();
    for (auto hook = hooks.begin(); count > 0; ++hook, --count)
        if (skipped > 0)
            --skipped;
        else if (*hook)
            guard("tween hook", *hook);
}

void Motion::replaceOnComplete(Action action) {
    // The old hooks are skipped by number, not erased, since one of them may be running.
    _replaced = onComplete.size();
    onComplete.push_back(std::move(action));
}

void Motion::release() {
    _state = State::Ended;
    for (auto* hooks : {&onStart, &onUpdate, &onComplete, &onKill}) std::exchange(*hooks, {});
}
