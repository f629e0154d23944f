/*
 * Hides the parts of a celebration when it is created and hands out the timelines that bring them
 * in. The public steps each return a Sequence that comes to an end, while motions that loop for
 * ever run beside it. The steps count on the hidden state set at creation.
 */
#include "fx/decor/rainbow_stage.hpp"

#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "fx/confetti/shared_confetti.hpp"

const ClassInfo RainbowStage::info(
    "RainbowStage", &Component::info, makes<RainbowStage>(),
    {field("_confettiHolder", &RainbowStage::_confettiHolder),
     field("_confettiColours", &RainbowStage::_confettiColours), field("_rainbow", &RainbowStage::_rainbow),
     field("_rays", &RainbowStage::_rays), field("_whitering", &RainbowStage::_whitering),
     field("_ribbon", &RainbowStage::_ribbon), field("_cloudOne", &RainbowStage::_cloudOne),
     field("_cloudTwo", &RainbowStage::_cloudTwo), field("_sparkleOne", &RainbowStage::_sparkleOne),
     field("_sparkleTwo", &RainbowStage::_sparkleTwo), field("_burstStars", &RainbowStage::_burstStars)});

void RainbowStage::onCreated() {
    _rainbow->setFillAmount(0);
    for (Image* image : {_rays.get(), _cloudOne.get(), _cloudTwo.get()}) image->setAlpha(0);
    for (Image* image : {_sparkleOne.get(), _sparkleTwo.get(), _whitering.get()}) image->object().setScale(0);
    _ribbon->setScale(0);
    // The tilt from which intro swings the ribbon back to 0.
    _ribbon->setRotation(12);
}

Sequence RainbowStage::intro() {
    // Confetti starts with the call itself, outside the returned Sequence.
    SharedConfettiv2::Make(_confettiHolder.get(), {"particles/paper", "particles/curl"}, _confettiColours, 0.5f, 4, 6,
                           6, -1, 1);
    // The ribbon turns for 0.5 seconds but grows for 1, so sparkle follows after 0.3 + 1 = 1.3
    // seconds.
    return Sequence(this)
        .append(tween::fillTo(_rainbow, 1, 0.3))
        .join(tween::fadeTo(_rays.get(), 0.5f, 0.3))
        .append(tween::turnTo(_ribbon, 0, 0.5))
        .join(tween::scaleTo(_ribbon, 1, 1).ease(Ease::OutElastic))
        .call([this] { sparkle(); });
}

Sequence RainbowStage::clouds() {
    Sequence appearing(this);
    for (auto [cloud, degrees] : {std::pair{_cloudOne.get(), -5.f}, {_cloudTwo.get(), 5.f}}) {
        // Kept out of the returned Sequence, which could never complete with an endless loop
        // inside. Both fades are inserted at 0, so it lasts 0.25 seconds.
        tween::turnTo(cloud->object(), degrees, 2).ease(Ease::InOutQuad).loops(-1, Loop::Yoyo);
        appearing.insert(0, tween::fadeTo(cloud, 1, 0.25));
    }
    return appearing;
}

Sequence RainbowStage::burst() {
    return Sequence(this)
        .call([this] { _burstStars->play(); })
        .append(tween::scaleTo(_whitering->object(), 1, 0.6))
        .join(tween::fadeTo(_whitering.get(), 0, 0.8));
}

void RainbowStage::sparkle() {
    Sequence inTurn(this);
    // One star at a time: growing, shrinking and the pause take 3 seconds, so a round of both
    // takes 6.
    for (Image* star : {_sparkleOne.get(), _sparkleTwo.get()})
        inTurn.append(tween::scaleTo(star->object(), 2, 1)).append(tween::scaleTo(star->object(), 0, 1)).wait(1);
    inTurn.loops(-1);
}
