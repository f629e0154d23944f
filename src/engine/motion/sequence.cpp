#include "engine/motion/sequence.hpp"

#include "engine/motion/tweens.hpp"

SequenceMotion* Sequence::toChange() {
    if (!_motion) {
        _motion = std::make_shared<SequenceMotion>();
        Tweens::current().add(_motion);
    }
    return static_cast<SequenceMotion*>(_motion.get());
}
