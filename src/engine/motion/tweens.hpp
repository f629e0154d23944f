#pragma once

#include <vector>

#include "engine/motion/kinds/motion.hpp"

// Runs everything that was started as a tween or a sequence, in the order of creation. The frame loop calls it once a
// frame. What is made during an update begins at its end, so that nothing is drawn in a state that was never meant to
// be seen.
class Tweens {
public:
    static Tweens& current();
    ~Tweens();

    void update(double seconds);

    // Of all tweens but those in real time. Whoever set it last owns it; when the owner ends, it is 1 again.
    void setSpeed(double factor, const Tracked* owner = nullptr);
    double speed() const;

    // All that run by themselves with this target.
    void kill(const Tracked* target);
    void complete(const Tracked* target, bool withCallbacks = true);
    bool any(const Tracked* target) const;

    void add(std::shared_ptr<Motion> motion) { _motions.push_back(std::move(motion)); }
    void reserve(size_t motions) { _motions.reserve(motions); }
    size_t count() const { return _motions.size(); }

private:
    template <class Call>
    void each(const Tracked* target, Call call);
    void forgetEnded();

    std::vector<std::shared_ptr<Motion>> _motions;
    double _speed = 1;
    Ref<const Tracked> _speedOwner;
    bool _updating = false;
};
