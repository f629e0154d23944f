#include "room/banners/bingo_card_glint_animation.hpp"

#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"

const ClassInfo BingoCardGlintAnimation::info(
    "BingoCardGlintAnimation", &Component::info, makes<BingoCardGlintAnimation>(),
    {field("_delay", &BingoCardGlintAnimation::_delay), field("_glint", &BingoCardGlintAnimation::_glint),
     field("_sparkles", &BingoCardGlintAnimation::_sparkles), field("_loop", &BingoCardGlintAnimation::_loop)},
    {method("animate", &BingoCardGlintAnimation::animate), method("resetAnim", &BingoCardGlintAnimation::resetAnim)});

void BingoCardGlintAnimation::onStarted() {
    if (_glint) _glintPosX = _glint->localPosition().x, _glintPosY = _glint->localPosition().y;
    for (const Ref<Object>& sparkle : _sparkles)
        if (sparkle) sparkle->setScale(0);
}

void BingoCardGlintAnimation::animate() {
    if (!_glint) return;
    Sequence(this).append(tween::moveLocalTo(_glint, {-_glintPosX, -_glintPosY}, 0.5)).call([this] {
        animateSparkle();
    });
}

void BingoCardGlintAnimation::animateSparkle() {
    Sequence all(this);
    for (const Ref<Object>& sparkle : _sparkles)
        all.insert(0, Sequence(this)
                          .append(tween::scaleTo(sparkle, 1, 0.1))
                          .append(tween::scaleTo(sparkle, 2, 0.2))
                          .append(tween::scaleTo(sparkle, 1, 0.2))
                          .append(tween::scaleTo(sparkle, 0, 0.1))
                          .insert(0, tween::turnTo(sparkle, 90, 0.4)));
    if (_loop) all.call([this] { loop(); });
}

void BingoCardGlintAnimation::loop() {
    resetAnim();
    afterSeconds(_delay, [this] { animate(); });
}

void BingoCardGlintAnimation::resetAnim() {
    if (_glint) _glint->setLocalPosition({_glintPosX, _glintPosY});
    for (const Ref<Object>& sparkle : _sparkles)
        if (sparkle) sparkle->setRotation(0);
}
