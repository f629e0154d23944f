/*
 * Runs two kinds of sparkle as chains of delays and sequences. The drifting light alternates
 * between AnimateSparkle, which moves it and waits, and show, which fades it in and out and then
 * hands back. The glint plays one timeline, a sweep followed by a flash, and repeats it only when
 * told to loop. Start positions are saved before anything moves, because later rounds return to
 * them.
 */
#include "fx/decor/sparkles.hpp"

#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"
#include "framework/root/game.hpp"

using Glint = GlintSparkleAnimation;

const ClassInfo AnimatedSparkle::info(
    "AnimatedSparkle", &Component::info, makes<AnimatedSparkle>(),
    {field("startDelayMin", &AnimatedSparkle::startDelayMin), field("startDelayMax", &AnimatedSparkle::startDelayMax),
     field("delayMin", &AnimatedSparkle::delayMin), field("delayMax", &AnimatedSparkle::delayMax),
     field("floatHeightMin", &AnimatedSparkle::floatHeightMin),
     field("floatHeightMax", &AnimatedSparkle::floatHeightMax), field("fadeTimeMin", &AnimatedSparkle::fadeTimeMin),
     field("fadeTimeMax", &AnimatedSparkle::fadeTimeMax), field("showTimeMin", &AnimatedSparkle::showTimeMin),
     field("showTimeMax", &AnimatedSparkle::showTimeMax)});
const ClassInfo GlintSparkleAnimation::info(
    "GlintSparkleAnimation", &Component::info, makes<Glint>(),
    {field("_randomizeDelay", &Glint::_randomizeDelay), field("_delayRandomOffset", &Glint::_delayRandomOffset),
     field("_playAtStart", &Glint::_playAtStart), field("_looping", &Glint::_looping), field("_delay", &Glint::_delay),
     field("_delayLooping", &Glint::_delayLooping), field("_duration", &Glint::_duration),
     field("_sparkleSystem", &Glint::_sparkleSystem), field("_glint", &Glint::_glint),
     field("_sparkle", &Glint::_sparkle)},
    {method("animateSparkle", &Glint::animateSparkle)});

namespace {
float randomBetween(float least, float most) {
    return static_cast<float>(whim().number(least, most));
}
}  // namespace

void AnimatedSparkle::onStarted() {
    // Rise and fade times are drawn once and kept for life; the pauses between rounds are drawn
    // anew each time.
    _floatHeight = randomBetween(floatHeightMin, floatHeightMax);
    _fadeTime = randomBetween(fadeTimeMin, fadeTimeMax);
    _showTime = randomBetween(showTimeMin, showTimeMax);
    _origin = object().anchoredPosition();
    _image = object().get<Image>();
    afterSeconds(randomBetween(startDelayMin, startDelayMax), [this] { AnimateSparkle(); });
}

void AnimatedSparkle::AnimateSparkle() {
    if (!_image) return;
    // Back to the start after every five shows, which keeps the drift from adding up without end.
    if (_counter >= 5) {
        _counter = 0;
        object().setAnchoredPosition(_origin);
    } else {
        Vec2 drift{static_cast<float>(whim().integer(-30, 30)), static_cast<float>(whim().integer(-20, 20))};
        // The shift in y runs from about -30 to +10: a draw of 20 gives -30, one of -20 gives +10.
        // On average it is negative, against the rise that each show leaves behind.
        object().setAnchoredPosition(object().anchoredPosition() + Vec2{drift.x, -(drift.y + 10)});
    }
    afterSeconds(randomBetween(delayMin, delayMax), [this] {
        ++_counter;
        show();
    });
}

void AnimatedSparkle::show() {
    if (!_image) return;
    // The rise is inserted at 0 and spans the whole show: with a fade of 3 and a stay of 4 that is
    // 2 * 3 + 4 = 10 seconds. The next shift comes only when the image has faded to 0.
    Sequence(this)
        .append(tween::fadeTo(_image, 1, _fadeTime))
        .append(tween::fadeTo(_image, 0, _fadeTime).delay(_showTime))
        .insert(0, tween::moveLocalYTo(object(), _floatHeight, 2 * _fadeTime + _showTime).relative())
        .onComplete([this] { AnimateSparkle(); });
}

// The glint

void GlintSparkleAnimation::onCreated() {
    if (!_glint) return;
    _glintPosX = _glint->localPosition().x;
    _glintPosY = _glint->localPosition().y;
}

void GlintSparkleAnimation::onStarted() {
    if (_playAtStart) afterSeconds(delay(), [this] { animateSparkle(); });
}

double GlintSparkleAnimation::delay() const {
    // A delay of 1 with an offset of 0.5 gives 0.5 to 1.5 seconds. Repeats do not use this but
    // _delayLooping.
    return _randomizeDelay ? randomBetween(_delay - _delayRandomOffset, _delay + _delayRandomOffset) : _delay;
}

void GlintSparkleAnimation::animateSparkle() {
    Sequence sequence(this);
    double flash = 0.1;
    if (_glint) {
        Vec2 start{_glintPosX, _glintPosY};
        // The last run left the glint on the far side, so it is put back first. It then goes to
        // the mirrored point: from (-80, 20) to (80, -20).
        _glint->setLocalPosition(start);
        sequence.append(tween::moveLocalTo(_glint, -start, _duration).ease(Ease::Linear));
        flash += _duration;
    }
    if (_sparkle) {
        _sparkle->setRotation(0);
        auto grow = [&](float scale, double seconds) {
            sequence.append(tween::scaleTo(_sparkle, scale, seconds).ease(Ease::Linear));
        };
        grow(1, 0.1);
        grow(2, 0.2);
        grow(1, 0.2);
        grow(0, 0.1);
        // The turn starts 0.1 after the star begins to grow and ends as the last shrinking starts.
        // With a sweep of 1 second the star lives from 1 to 1.6 and turns from 1.1 to 1.5.
        sequence.insert(flash, tween::turnTo(_sparkle, 90, 0.4).ease(Ease::Linear));
    }
    sequence.call([system = _sparkleSystem] {
        if (system) system->restart();
    });
    sequence.onComplete([this] {
        if (_looping) afterSeconds(_delayLooping, [this] { animateSparkle(); });
        // Runs after every round, not just the first. The copy keeps the function alive if the
        // callback sets another one.
        if (Action callback = _callback) callback();
    });
}
