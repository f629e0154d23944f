/*
 * Keeps a panel with the number of balls left and raises an alarm when they run low. At the start
 * it takes the present amount from the round's ender and then follows two signals: initialization
 * only renews the number, while a called ball can also set off the alarm. The rocking of the panel
 * is started once and loops, whereas the jump of the number starts afresh with each low ball.
 */
#include "room/counters/shared_bingo_ball_counter.hpp"

#include "base/registry/convert_geometry.hpp"
#include "base/text/format.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "common/localization/string_localized.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "framework/screens/context.hpp"

const ClassInfo SharedBingoBallCounter::info("SharedBingoBallCounter", &MonoChicklet::info,
                                             makes<SharedBingoBallCounter>(),
                                             {field("_numberLeft", &SharedBingoBallCounter::_numberLeft),
                                              field("_countType", &SharedBingoBallCounter::_countType),
                                              field("_defaultMat", &SharedBingoBallCounter::_defaultMat),
                                              field("_onCallMat", &SharedBingoBallCounter::_onCallMat),
                                              field("_onCallColor", &SharedBingoBallCounter::_onCallColor),
                                              field("_numberParent", &SharedBingoBallCounter::_numberParent),
                                              field("_panelBackground", &SharedBingoBallCounter::_panelBackground),
                                              field("_redGlow", &SharedBingoBallCounter::_redGlow),
                                              field("_alarmScale", &SharedBingoBallCounter::_alarmScale),
                                              field("_shakeDegrees", &SharedBingoBallCounter::_shakeDegrees),
                                              field("_glowAtRest", &SharedBingoBallCounter::_glowAtRest)});

namespace {
const PerWorld<Ref<SharedBingoBallCounter>> ballCounter;
}

SharedBingoBallCounter* SharedBingoBallCounter::Instance() {
    return ballCounter->get();
}

void SharedBingoBallCounter::onCreated() {
    MonoChicklet::onCreated();
    if (!*ballCounter) *ballCounter = this;
    // Kept before an alarm can recolour the label, since the end of the alarm is mixed from it.
    _restColour = _numberLeft->colour();
    _redGlow->setAlpha(0);
}

void SharedBingoBallCounter::onStarted() {
    auto* ender = Context::Get<BingoEnder>();
    if (!ender) return;
    // Read directly as well, for a counter that starts after the ender was initialized.
    show(ender->getBallAmountLeft());
    ender->onInitialized.add(this, &SharedBingoBallCounter::show);
    ender->onBallCalled.add(this, &SharedBingoBallCounter::handleBallCalled);
}

void SharedBingoBallCounter::show(int32_t number) {
    _numLeft = number;
    _numberLeft->setText(Format::grouped(number));
    if (_countType) _countType->setText(StringLocalized("shared_bingo_ball_counter_balls_left", {number}).value());
}

void SharedBingoBallCounter::handleBallCalled(int32_t ballsLeft) {
    constexpr int32_t alarmBelow = 9;
    show(ballsLeft);
    // Nine balls left are still quiet; the alarm begins with eight.
    if (ballsLeft >= alarmBelow) return;
    // The flag lets the rocking start once only, because a second endless turn would fight the
    // first over the same angle.
    if (!std::exchange(_isPanelShaking, true)) startPanelShake();
    playAlarm();
}

void SharedBingoBallCounter::startPanelShake() {
    // The panel first leans to one side, so that the loop swings evenly about upright: with 6
    // degrees it goes from -6 to 6 and back in a second. Looping straight from rest would swing
    // between 0 and 6. The guard keeps the loop from starting on a counter that is gone.
    tween::turnTo(object(), -_shakeDegrees, 0.5).onComplete(whileAlive(this, [this] {
        tween::turnTo(object(), _shakeDegrees, 0.5).ease(Ease::InOutSine).loops(-1, Loop::Yoyo);
    }));
}

void SharedBingoBallCounter::playAlarm() {
    // The former jump may be cut off anywhere. That leaves no trace, as the new one sets the
    // material again and its tweens end on fixed values.
    _alarm.kill();
    _numberLeft->setFontMaterial(_onCallMat);
    // The rise takes 0.2 seconds and the return 0.4, the length of its colour tween. With
    // _glowAtRest above 0 the number stays in the on-call colour and the glow remains at that
    // strength; with 0 both go back to rest.
    _alarm = Sequence(this)
                 .append(tween::colourTo(_numberLeft, _onCallColor, 0.2))
                 .join(tween::scaleTo(_numberParent, _alarmScale, 0.2))
                 .join(tween::scaleTo(_panelBackground, 1.15f, 0.2))
                 .join(tween::fadeTo(_redGlow.get(), 1, 0.1))
                 .call([this] { _numberLeft->setFontMaterial(_defaultMat); })
                 .append(tween::scaleTo(_numberParent, 1, 0.2))
                 .join(tween::scaleTo(_panelBackground, 1, 0.2))
                 .join(tween::colourTo(_numberLeft, mix(_restColour, _onCallColor, _glowAtRest > 0 ? 1.f : 0.f), 0.4))
                 .join(tween::fadeTo(_redGlow.get(), _glowAtRest, 0.2));
}
