#include "engine/motion/tween.hpp"

#include "engine/motion/tweens.hpp"

namespace {
const EnumNames<Loop> loopNames("Loop",
                                {{"Restart", Loop::Restart}, {"Yoyo", Loop::Yoyo}, {"Incremental", Loop::Incremental}});
}

Tween tween::start(std::shared_ptr<ValueMotion> motion) {
    Tweens::current().add(motion);
    return Tween(std::move(motion));
}
