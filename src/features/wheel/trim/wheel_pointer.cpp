#include "features/wheel/trim/wheel_pointer.hpp"

#include <algorithm>
#include <cmath>

#include "base/time/clock.hpp"
#include "common/audio/sound_player.hpp"
#include "engine/motion/whim.hpp"

const ClassInfo WheelPointer::info("WheelPointer", &Component::info, makes<WheelPointer>(),
                                   {field("_pegs", &WheelPointer::_pegs), field("_touch", &WheelPointer::_touch),
                                    field("_reach", &WheelPointer::_reach), field("_swing", &WheelPointer::_swing)});

void WheelPointer::follow(Object& disc) {
    _disc = &disc;
    _lastTurn = disc.rotation();
}

void WheelPointer::onFrame() {
    if (!_disc) return;
    float turn = _disc->rotation(), way = std::remainder(turn - std::exchange(_lastTurn, turn), 360.f);
    float towards = way < 0 ? -1.f : 1.f;  // the pegs at the top go to the right as the wheel turns clockwise
    float passed = towards * turn + _pegs / 2 + _touch;
    float pushed = passed - _pegs * std::floor(passed / _pegs);  // since a peg has touched it
    bool slipped = std::floor((passed - _reach) / _pegs) != std::floor((passed - std::abs(way) - _reach) / _pegs);
    if (slipped) click();

    float angle = object().rotation();
    if (slipped || (way != 0 && pushed < _reach)) {
        angle = -towards * _swing * (slipped ? 1 : pushed / _reach);
        _speed = 0;
    }
    if (slipped || way == 0 || pushed >= _reach) angle = swing(angle);
    object().setRotation(angle);
}

// In short steps: with the long ones of a slow device a spring as stiff as this would fling the nib out of the world.
float WheelPointer::swing(float angle) {
    constexpr float stiffness = 1400, damping = 16, longest = 1 / 60.f;
    for (auto left = static_cast<float>(Clock::current().frameTime()); left > 0; left -= longest) {
        float seconds = std::min(left, longest);
        _speed -= (stiffness * angle + damping * _speed) * seconds;
        angle += _speed * seconds;
    }
    return angle;
}

void WheelPointer::click() {
    constexpr double closest = 0.05;
    double now = Clock::current().gameTime();
    if (now < _silentUntil) return;
    _silentUntil = now + closest;
    SoundPlayer::PlaySound("effects/wheel-tick", {.pitch = static_cast<float>(whim().number(0.97, 1.03))});
}
