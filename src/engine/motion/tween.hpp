#pragma once

#include "engine/motion/curve.hpp"
#include "engine/motion/kinds/value_motion.hpp"

// What tweens and sequences have in common. Both are handles: copy them, keep them or let go of them, and use them
// safely when what they led to has long ended. What runs is held by the runner, Tweens.
//
// It begins with the next update, so that whoever receives it can still extend it. A killed one never runs its
// completion; one whose target has gone ends without a word; one without length still completes.
template <class Self>
class MotionHandle {
public:
    // Without one a tween eases out quadratically, and a sequence runs evenly.
    Self& ease(const Easing& easing) {
        return set([&](Motion& m) { m.easing = easing; });
    }
    Self& ease(Ease kind, double strength, double period = 0.3) { return ease(Easing(kind, strength, period)); }
    // Below 0: without end.
    Self& loops(int count, Loop kind = Loop::Restart) {
        return set([&](Motion& m) { m.loops = count, m.loop = kind; });
    }
    // It ends when this does, and can be found by it.
    Self& target(const Tracked* target) {
        return set([&](Motion& m) { m.setTarget(target); });
    }
    Self& speed(double factor) {
        return set([&](Motion& m) { m.speed = factor > 0 ? factor : 1; });
    }
    Self& realTime() {  // ignores the global speed
        return set([](Motion& m) { m.realTime = true; });
    }
    Self& keepAlive() {  // can be played again when it is complete
        return set([](Motion& m) { m.keep = true; });
    }

    // Added to those that are there.
    Self& onStart(Action call) { return hook(&Motion::onStart, std::move(call)); }
    Self& onUpdate(Action call) { return hook(&Motion::onUpdate, std::move(call)); }
    Self& onComplete(Action call) { return hook(&Motion::onComplete, std::move(call)); }
    Self& onKill(Action call) { return hook(&Motion::onKill, std::move(call)); }  // however it ends
    Self& replaceOnComplete(Action call) {
        return set([&](Motion& m) { m.replaceOnComplete(std::move(call)); });
    }

    Self& play() { return set(&Motion::play); }
    Self& pause() { return set(&Motion::pause); }
    Self& rewind() { return set(&Motion::rewind); }  // to the start, delay included; waits there
    Self& restart() { return rewind().play(); }
    // Jumps to the end; without callbacks only onKill hears of it.
    void complete(bool withCallbacks = true) {
        if (_motion) _motion->finish(!withCallbacks);
    }
    void kill() {
        if (_motion) _motion->kill();
    }

    bool active() const { return _motion && !_motion->ended() && !_motion->targetGone(); }
    bool playing() const { return active() && _motion->state() == Motion::State::Playing; }
    bool completed() const { return _motion && _motion->complete(); }
    double duration() const { return _motion ? _motion->whole() : 0; }  // with all loops, without the delay
    double elapsed() const { return _motion ? _motion->time() : 0; }
    double progress() const { return duration() > 0 ? elapsed() / duration() : completed() ? 1 : 0; }

    const std::shared_ptr<Motion>& motion() const { return _motion; }

protected:
    MotionHandle() = default;
    explicit MotionHandle(std::shared_ptr<Motion> motion) : _motion(std::move(motion)) {}

    Self& self() { return static_cast<Self&>(*this); }
    template <class Change>
    Self& set(Change change) {
        if (Motion* motion = self().toChange()) std::invoke(change, *motion);
        return self();
    }
    Self& hook(std::list<Action> Motion::* hooks, Action call) {
        return set([&](Motion& m) {
            if (call && !m.ended()) (m.*hooks).push_back(std::move(call));
        });
    }

    std::shared_ptr<Motion> _motion;
};

// One value on its way to another. The ready-made ones are functions in move.hpp and its neighbours:
//   tween::moveTo(badge, {0, 20}, 0.3).ease(Ease::OutBack).onComplete(…);
class Tween : public MotionHandle<Tween> {
public:
    Tween() = default;
    explicit Tween(std::shared_ptr<Motion> motion) : MotionHandle(std::move(motion)) {}

    Tween& delay(double seconds) {
        return set([&](Motion& m) { m.delay = std::max(0.0, seconds); });
    }
    // The end is meant from where it starts.
    Tween& relative() { return setValue(&ValueMotion::setRelative); }
    // Runs from the given value to the present one; it jumps to the start at once.
    Tween& from() { return setValue(&ValueMotion::turnRound); }
    template <class T>
    Tween& from(const T& start) {
        return setValue([&](ValueMotion& m) { m.setStart(NumbersOf<T>::split(start)); });
    }
    Tween& snap() { return setValue(&ValueMotion::setSnap); }              // whole numbers only
    Tween& speedBased() { return setValue(&ValueMotion::setSpeedBased); }  // its seconds are units per second

private:
    friend class MotionHandle<Tween>;
    Motion* toChange() { return _motion.get(); }
    template <class Change>
    Tween& setValue(Change change) {
        if (auto* value = dynamic_cast<ValueMotion*>(_motion.get())) std::invoke(change, *value);
        return *this;
    }
};

// What a tween works on: an object or a component, however the caller holds it. It may be none or gone; then the tween
// ends without doing anything.
template <class T>
class On {
public:
    On(T& object) : _object(&object) {}
    On(T* object) : _object(object) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    On(const Ref<U>& object) : _object(object.get()) {}
    T* get() const { return _object; }

private:
    T* _object;
};

namespace tween {
// Hands a new tween to the runner.
Tween start(std::shared_ptr<ValueMotion> motion);

template <class Read, class Write, class T>
std::shared_ptr<ValueMotion> make(Read read, Write write, const T& end, double seconds) {
    using Parts = NumbersOf<T>;
    return std::make_shared<ValueMotion>([read = std::move(read)] { return Parts::split(read()); },
                                         [write = std::move(write)](const Numbers& n) { write(Parts::join(n)); },
                                         Parts::split(end), seconds);
}

// Anything else, through a way to read and one to write it, for as long as the owner lives.
template <class Read, class Write, class T = std::decay_t<std::invoke_result_t<Read>>>
Tween to(const Tracked* owner, Read read, Write write, std::type_identity_t<T> end, double seconds) {
    return start(make(std::move(read), std::move(write), end, seconds)).target(owner);
}
// Runs through the values between two. Without an owner it holds all it needs by value.
template <class T, class Write>
Tween between(T from, std::type_identity_t<T> end, double seconds, Write write) {
    return start(make([from] { return from; }, std::move(write), end, seconds));
}
template <class T, class Write>
Tween between(const Tracked* owner, T from, std::type_identity_t<T> end, double seconds, Write write) {
    return between(from, end, seconds, std::move(write)).target(owner);
}
}  // namespace tween
