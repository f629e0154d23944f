#include "fx/loops/do_move_around.hpp"

#include "base/life/callback.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"
#include "engine/platform/profile.hpp"

const ClassInfo DOMoveAround::info("DOMoveAround", &Component::info, makes<DOMoveAround>());

void DOMoveAround::move() {
    constexpr double margin = 90;
    const PlatformProfile& screen = PlatformProfile::current();
    nextX = static_cast<float>(whim().number(margin, std::max<double>(margin, screen.width)));
    nextY = static_cast<float>(whim().number(margin, std::max<double>(margin, screen.height)));
    tween::moveWorldXTo(object(), nextX, 1).ease(Ease::InSine);
    tween::moveWorldYTo(object(), nextY, 1).ease(Ease::OutSine).onComplete(whileAlive(this, [this] { move(); }));
}
