/*
 * Steps the motions of one world in the order they were added, and ends or finds the ones that run
 * on a given target. update() first advances the motions that were there when it began, then gives
 * those born meanwhile their first step, and forgetEnded() lets go of what has ended or now
 * belongs to another motion. Motions may be added while one is being advanced, so the loops go by
 * index up to a count taken beforehand, and nothing leaves the list until both passes are over.
 */
#include "engine/motion/tweens.hpp"

#include "base/life/world.hpp"

namespace {
PerWorld<Tweens> runners;
}

Tweens& Tweens::current() {
    return *runners;
}

Tweens::~Tweens() {
    for (auto& motion : std::exchange(_motions, {})) motion->release();
}

void Tweens::update(double seconds) {
    // A call from within an update returns at once, since its forgetEnded() would shift the list
    // under the outer loop.
    if (_updating) return;
    _updating = true;
    double scaled = seconds * speed();
    size_t old = _motions.size();
    bool ended = false;
    for (size_t i = 0; i < old; ++i) {
        Motion& motion = *_motions[i];
        if (motion.state() == Motion::State::Playing && !motion.nested)
            motion.advance(motion.realTime ? seconds : scaled);
        else if (!motion.ended() && !motion.nested && _motions[i].use_count() == 1)
            motion.endQuietly();  // it rests, and nobody can wake it
        ended |= motion.ended() || motion.nested;
    }
    size_t born = _motions.size();
    // A step of 0 puts newcomers into their first state without using up time. What is born during
    // this pass waits for the next update.
    for (size_t i = old; i < born; ++i) {
        Motion& motion = *_motions[i];
        if (motion.state() == Motion::State::Playing && !motion.nested) motion.advance(0);
        ended |= motion.ended() || motion.nested;
    }
    if (ended) forgetEnded();
    _updating = false;
}

void Tweens::forgetEnded() {
    // Letting go may run foreign destructors, which may start or end tweens.
    std::vector<std::shared_ptr<Motion>> gone;
    std::erase_if(_motions, [&](auto& motion) {
        if (!motion->ended() && !motion->nested) return false;
        // Moved out first, so that release() runs only when the list is whole again.
        gone.push_back(std::move(motion));
        return true;
    });
    for (auto& motion : gone)
        if (!motion->nested) motion->release();
}

void Tweens::setSpeed(double factor, const Tracked* owner) {
    // Zero, negative factors and NaN all become 1.
    _speed = factor > 0 ? factor : 1;
    _speedOwner = Ref<const Tracked>(owner);
}
double Tweens::speed() const {
    // Without an owner the factor stays; with one that has ended, it no longer counts.
    return _speedOwner.assigned() && !_speedOwner ? 1 : _speed;
}

template <class Call>
void Tweens::each(const Tracked* target, Call call) {
    for (size_t i = 0, count = _motions.size(); i < count; ++i) {
        // The copy keeps the motion alive during the call, and the index stays valid if the list
        // grows.
        std::shared_ptr<Motion> motion = _motions[i];
        if (!motion->nested && !motion->ended() && motion->isOn(target)) call(*motion);
    }
}
void Tweens::kill(const Tracked* target) {
    each(target, [](Motion& motion) { motion.kill(); });
}
void Tweens::complete(const Tracked* target, bool withCallbacks) {
    each(target, [&](Motion& motion) { motion.finish(!withCallbacks); });
}
bool Tweens::any(const Tracked* target) const {
    for (auto& motion : _motions)
        if (!motion->nested && !motion->ended() && motion->isOn(target)) return true;
    return false;
}
