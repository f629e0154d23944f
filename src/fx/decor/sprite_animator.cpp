/*
 * Steps through a list of sprites by counting down a wait that each shown picture refills, at a
 * pace that does not depend on the frame rate.
 */
#include "fx/decor/sprite_animator.hpp"

#include "base/time/clock.hpp"
#include "engine/scene/object.hpp"

const ClassInfo SimpleSpriteAnimatorUI::info(
    "SimpleSpriteAnimatorUI", &Component::info, makes<SimpleSpriteAnimatorUI>(),
    {field("_time", &SimpleSpriteAnimatorUI::_time), field("_sprites", &SimpleSpriteAnimatorUI::_sprites),
     field("_delayBetweenCycles", &SimpleSpriteAnimatorUI::_delayBetweenCycles)},
    {method("startAnimation", &SimpleSpriteAnimatorUI::startAnimation),
     method("stopAnimation", &SimpleSpriteAnimatorUI::stopAnimation)});

void SimpleSpriteAnimatorUI::onCreated() {
    _image = object().get<Image>();
}

void SimpleSpriteAnimatorUI::startAnimation() {
    // A second start changes nothing. After a stop it goes on with the next picture, not the
    // first.
    if (std::exchange(_running, true)) return;
    _wait = 0;
}
void SimpleSpriteAnimatorUI::stopAnimation() {
    _running = false;
}

void SimpleSpriteAnimatorUI::onFrame() {
    if (!_running || _sprites.empty() || !_image) return;
    // A long frame skips ahead: with 0.1 a picture, 0.25 seconds from a wait of 0 show three, and
    // 0.05 remains.
    for (_wait -= Clock::current().frameTime(); _wait <= 0;) showNext();
}

void SimpleSpriteAnimatorUI::showNext() {
    _image->setSprite(_sprites[_spriteIndex]);
    // The minimum keeps the loop in onFrame finite.
    _wait += std::max(0.001f, _time);
    if (++_spriteIndex < _sprites.size()) return;
    _spriteIndex = 0;
    _wait += std::max(0.f, _delayBetweenCycles);
}
