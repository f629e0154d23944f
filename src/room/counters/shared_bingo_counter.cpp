/*
 * Shows how far the player is towards the bingos a streak needs, and plays a completion once. It
 * starts in the progress state; a refresh reads the bingos from the room and either renews the
 * text or, at the target, moves to the complete state and pops the mark in. Start and refresh
 * share the completion flag, so they may come in either order.
 */
#include "room/counters/shared_bingo_counter.hpp"

#include "bingo/room/bingo_information.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "framework/screens/context.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/tween/named_eases.hpp"

class SharedBingoCounter::ParentState : public StateOf<SharedBingoCounter> {};
class SharedBingoCounter::StateProgress : public ParentState {};
class SharedBingoCounter::StateComplete : public ParentState {};

const ClassInfo SharedBingoCounter::info(
    "SharedBingoCounter", &MonoStateMachine::info, makes<SharedBingoCounter>(),
    {field("_bingoStreakBingoCount", &SharedBingoCounter::_bingoStreakBingoCount),
     field("_bingoStreakCompleteTransform", &SharedBingoCounter::_bingoStreakCompleteTransform),
     field("_popCompleteDuration", &SharedBingoCounter::_popCompleteDuration),
     field("_popEffect", &SharedBingoCounter::_popEffect), field("_resetOnStart", &SharedBingoCounter::_resetOnStart)},
    {method("updateBingoSteakCount", &SharedBingoCounter::updateBingoSteakCount)});

void SharedBingoCounter::onStarted() {
    // A refresh may have completed the counter before its start, and going to the progress state
    // now would take the mark away again.
    if (_completeAnimationStarted) return;
    toState<StateProgress>();
    if (_resetOnStart && Context::Get<BingoInformation>()) show(0);
}

int32_t SharedBingoCounter::target() const {
    // The target depends on the number of cards. The information is used unchecked here, so
    // callers make sure first that it exists.
    return BingoStreaks::getCurrentStreakBingoTarget(Context::Get<BingoInformation>()->cardAmount());
}

void SharedBingoCounter::show(int32_t bingos) {
    _bingoStreakBingoCount->setText(std::to_string(bingos) + " / " + std::to_string(target()));
}

void SharedBingoCounter::updateBingoSteakCount() {
    auto* information = Context::Get<BingoInformation>();
    if (!information) return;
    int32_t bingos = information->getBingoCount();
    // With a target of 2, the first bingo shows "1 / 2", the second plays the completion without
    // renewing the text, and a third does nothing.
    if (bingos < target()) return show(bingos);
    if (!std::exchange(_completeAnimationStarted, true)) playCompleteAnimation();
}

void SharedBingoCounter::playCompleteAnimation() {
    // Shrunk before the state changes, so that the mark does not appear at full size ahead of its
    // pop.
    _bingoStreakCompleteTransform->setScale(0);
    toState<StateComplete>();
    Sequence sequence(this);
    sequence.append(tween::scaleTo(_bingoStreakCompleteTransform, 1, _popCompleteDuration)
                        .ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseInOutElastic1)));
    // The effect bursts halfway through the pop, at 0.25 seconds for a duration of 0.5.
    if (_popEffect) sequence.insert(_popCompleteDuration / 2, _popEffect->play("small"));
}
