#pragma once

#include "engine/motion/kinds/sequence_motion.hpp"
#include "engine/motion/tween.hpp"

// Steps on one time line: tweens, other sequences, calls and pauses. What is put into a sequence runs by it alone.
//   Sequence sequence(this);
//   sequence.append(tween::scaleTo(prize, 1.15f, 0.2)).wait(0.12).append(flight).call([this] { count(); });
// An empty handle comes to life with the first thing put into it.
class Sequence : public MotionHandle<Sequence> {
public:
    Sequence() = default;
    // Ends with its owner: give one whenever its calls use it.
    explicit Sequence(const Tracked* owner) { target(owner); }

    operator Tween() const { return Tween(_motion); }

    Sequence& append(const Tween& step) { return add(Place::Append, 0, step.motion()); }  // behind everything
    Sequence& join(const Tween& step) { return add(Place::Join, 0, step.motion()); }      // with the step added last
    Sequence& insert(double at, const Tween& step) { return add(Place::Insert, at, step.motion()); }
    Sequence& prepend(const Tween& step) { return add(Place::Prepend, 0, step.motion()); }  // before everything

    Sequence& call(Action action) { return add(Place::Append, 0, std::move(action)); }
    Sequence& joinCall(Action action) { return add(Place::Join, 0, std::move(action)); }
    Sequence& insertCall(double at, Action action) { return add(Place::Insert, at, std::move(action)); }
    Sequence& prependCall(Action action) { return add(Place::Prepend, 0, std::move(action)); }

    Sequence& wait(double seconds) { return add(Place::Append, 0, seconds); }
    Sequence& prependWait(double seconds) { return add(Place::Prepend, 0, seconds); }
    Sequence& delay(double seconds) { return prependWait(seconds); }  // part of every loop

private:
    friend class MotionHandle<Sequence>;
    using Place = SequenceMotion::Place;
    SequenceMotion* toChange();
    template <class Step>
    Sequence& add(Place place, double at, Step step) {
        toChange()->add(place, at, std::move(step));
        return *this;
    }
};
