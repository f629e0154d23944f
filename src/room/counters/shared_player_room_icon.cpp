/*
 * Shows the round's points on a badge and plays the short animations around it. On start it either
 * switches itself off or fills in its texts and subscribes to the score keeper. From then on a
 * scoring event goes to animatePointsEarned, which refreshes the number and picks the animations
 * that fit the event. The bonus words share the sequence _word and the bingo card has _prop, so a
 * new run can end the one before it.
 */
#include "room/counters/shared_player_room_icon.hpp"

#include "base/registry/convert_geometry.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/text/label.hpp"
#include "framework/screens/context.hpp"
#include "fx/text/polishing_text_tween.hpp"

const ClassInfo SharedPlayerRoomIcon::info(
    "SharedPlayerRoomIcon", &Component::info, makes<SharedPlayerRoomIcon>(),
    {field("_icon", &SharedPlayerRoomIcon::_icon), field("_doubleXp", &SharedPlayerRoomIcon::_doubleXp),
     field("_doublePayout", &SharedPlayerRoomIcon::_doublePayout),
     field("_bingoCanvasGroup", &SharedPlayerRoomIcon::_bingoCanvasGroup),
     field("_bingoPropCanvas", &SharedPlayerRoomIcon::_bingoPropCanvas),
     field("_canvasGroup", &SharedPlayerRoomIcon::_canvasGroup),
     field("_bingoBurstBacking", &SharedPlayerRoomIcon::_bingoBurstBacking),
     field("_pointScore", &SharedPlayerRoomIcon::_pointScore),
     field("_bingoPropStart", &SharedPlayerRoomIcon::_bingoPropStart),
     field("_bingoPropEnd", &SharedPlayerRoomIcon::_bingoPropEnd),
     field("_textDoubleXp", &SharedPlayerRoomIcon::_textDoubleXp),
     field("_textDoublePayout", &SharedPlayerRoomIcon::_textDoublePayout),
     field("_textInstantWin", &SharedPlayerRoomIcon::_textInstantWin),
     field("_doubleXpCanvasGroup", &SharedPlayerRoomIcon::_doubleXpCanvasGroup),
     field("_payoutCanvasGroup", &SharedPlayerRoomIcon::_payoutCanvasGroup),
     field("_instantWinCanvasGroup", &SharedPlayerRoomIcon::_instantWinCanvasGroup)},
    {method("setBingoAnimation", &SharedPlayerRoomIcon::setBingoAnimation),
     method("setBingoAnimationAlt", &SharedPlayerRoomIcon::setBingoAnimationAlt),
     method("tutorialHide", &SharedPlayerRoomIcon::tutorialHide),
     method("animateOut", &SharedPlayerRoomIcon::animateOut)});

SharedPlayerRoomIcon* SharedPlayerRoomIcon::Make() {
    return Helpers::Create<SharedPlayerRoomIcon>("shared/SharedPlayerRoomIcon");
}

void SharedPlayerRoomIcon::onStarted() {
    // Only a requirement that exists and cannot be met hides the badge; without the setting it
    // stays. Returning here also skips the subscription below, so a hidden badge does not listen
    // for scoring events.
    if (TabulonMLPtr required = Helpers::settingZML("bingo_core_tournament_points_req");
        required && !required->canAfford())
        return object().setActive(false);

    _pointScore->setValue(0);
    _textDoublePayout->setText(StringLocalized("double_payout").value());
    _textDoubleXp->setText(StringLocalized("double_xp").value());
    _textInstantWin->setText(StringLocalized("instant_win").value());
    _scoreKeeper = Context::Get<ScoreKeeping>();
    if (_scoreKeeper)
        _scoreKeeper->onScoreUpdate.add(this, [this](const ScoringEvent& event) { animatePointsEarned(event); });
}

void SharedPlayerRoomIcon::updateScore(int32_t newScore, bool bingo) {
    // A total below zero is shown as 0, so -50 reads as 0.
    _pointScore->setValue(std::max(newScore, 0));
    if (bingo) setBingoAnimationAlt();
}

Sequence SharedPlayerRoomIcon::animatePointsEarned(const ScoringEvent& event) {
    Sequence sequence(this);
    // Without a score keeper the caller gets an empty sequence.
    if (!_scoreKeeper) return sequence;
    // The event is captured by value, because the step may run after the caller's reference has
    // ended.
    return sequence.call([this, event] {
        // The number comes from the keeper's total at the moment the step runs, not from the
        // event's own points. The tests below are independent of each other, so one event may both
        // pop the card and raise a word.
        if (_scoreKeeper) updateScore(_scoreKeeper->totalPoints(), event.descriptor == "Bingo");
        if (event.message == "DoublePoints") animateEarnedDoublePoints(event.points);
        if (event.message == "DoublePayout") animateEarnedDoublePayout();
        if (event.descriptor == "Instant Win") animateEarnedInstantWin();
    });
}

// They share one place: the word before makes way.
Sequence SharedPlayerRoomIcon::rise(CanvasGroup* word, double seconds) {
    // Completing the earlier run, rather than killing it, takes its word to the end of the fade.
    // Killed halfway, it would stay visible beneath the new one.
    _word.complete();
    word->object().setLocalPosition({word->object().localPosition().x, 0});
    // The word fades in over the first half second while it climbs to 45, then fades out for the
    // rest of the climb. With 2 seconds the fade out runs from 0.5 to 2, with 1 second from 0.5 to
    // 1, so the duration must be longer than 0.5.
    return _word = Sequence(this)
                       .append(tween::fadeTo(word, 1, 0.5))
                       .join(tween::moveLocalYTo(word->object(), 45, seconds))
                       .insert(0.5, tween::fadeTo(word, 0, seconds - 0.5).ease(Ease::InCubic));
}

Sequence SharedPlayerRoomIcon::animateEarnedInstantWin() {
    return rise(_instantWinCanvasGroup.get(), 2);
}

Sequence SharedPlayerRoomIcon::animateEarnedDoublePoints(int32_t) {
    _doubleXp->setMaterial(nullptr);
    return rise(_doubleXpCanvasGroup.get(), 1);
}

Sequence SharedPlayerRoomIcon::animateEarnedDoublePayout() {
    _doublePayout->setMaterial(nullptr);
    return rise(_payoutCanvasGroup.get(), 2);
}

void SharedPlayerRoomIcon::setBingoAnimationAlt() {
    if (!_bingoPropCanvas) return;
    _prop.kill();
    // The scale starts afresh with each run, but the alpha does not: after a kill the fade in goes
    // on from wherever the last run stopped.
    _bingoPropCanvas->object().setScale(_bingoPropStart);
    // The fade in and the growth start together, and the last fade waits for the longer of them,
    // so the card is gone after about 2.1 seconds.
    _prop = Sequence(this)
                .append(tween::fadeTo(_bingoPropCanvas.get(), 1, 0.5))
                .join(tween::scaleTo(_bingoPropCanvas->object(), _bingoPropEnd, 2).ease(Ease::OutElastic))
                .append(tween::fadeTo(_bingoPropCanvas.get(), 0, 0.1));
}

void SharedPlayerRoomIcon::setBingoAnimation() {
    // A turn that is still running must go first, or a second bingo within 3 seconds would have
    // two tweens turning the same object.
    Tweens::current().kill(_bingoBurstBacking.get());
    tween::turnBy(_bingoBurstBacking, 360, 3).ease(Ease::Linear);
    // Fade in, wait and fade out take 1.5 seconds together, so the 3 second turn outlasts them and
    // does not stop while the group can be seen.
    Sequence(this)
        .append(tween::fadeTo(_bingoCanvasGroup.get(), 1, 0.25))
        .wait(1)
        .append(tween::fadeTo(_bingoCanvasGroup.get(), 0, 0.25));
}

void SharedPlayerRoomIcon::tutorialHide() {
    if (_canvasGroup) _canvasGroup->setAlpha(0);
}

void SharedPlayerRoomIcon::animateOut() {
    // The whole badge fades over half a second, while the player's picture vanishes at once.
    tween::fadeTo(_canvasGroup.get(), 0, 0.5);
    _icon->setEnabled(false);
}
