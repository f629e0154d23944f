/*
 * Moves the flash amount of a picture's own material up and down again, using t as the progress of
 * whichever half is running.
 */
#include "fx/skeleton/sprite_flash_effect.hpp"

#include <algorithm>

#include "base/time/clock.hpp"

const ClassInfo SpriteFlashEffect::info("SpriteFlashEffect", &Component::info, makes<SpriteFlashEffect>(),
                                        {field("_flashDuration", &SpriteFlashEffect::_flashDuration),
                                         field("_flashOpacity", &SpriteFlashEffect::_flashOpacity),
                                         field("_target", &SpriteFlashEffect::_target)},
                                        {method("Flash", &SpriteFlashEffect::Flash)});

void SpriteFlashEffect::Flash() {
    t = 0;
    flashing = true;
}

void SpriteFlashEffect::onFrame() {
    // At rest, flashing is off and t is 1; the min below yields exactly 1, so comparing for
    // equality works.
    if (!_target || (!flashing && t == 1)) return;
    // Each half lasts half the duration: with 0.4 seconds, a frame of 0.05 adds 0.25 to t. The
    // lower bound avoids a division by zero.
    t = std::min(1.f, t + static_cast<float>(Clock::current().frameTime()) / std::max(0.001f, _flashDuration / 2));
    _target->ownMaterial().setNumber("_FlashAmount", _flashOpacity * (flashing ? t : 1 - t));
    if (!flashing || t < 1) return;
    t = 0;
    flashing = false;
}
