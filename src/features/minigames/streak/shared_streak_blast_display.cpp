#include "features/minigames/streak/shared_streak_blast_display.hpp"

#include "bingo/player/active_cards.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/audio/sound_player.hpp"
#include "common/format/durations.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/progression/mascot/mascot_entrence.hpp"
#include "features/progression/mascot/speech_bubble.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context.hpp"
#include "fx/skeleton/animation_sequences.hpp"
#include "lobby/pregame/cards/shared_card_count_selector_v3.hpp"
#include "net/commands/round/round.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"
#include "room/counters/shared_bingo_counter.hpp"

using Lamps = SharedStreakBlastDisplay;

class Lamps::StateBonusActive : public MonoState {};
class Lamps::StateBonusInActive : public MonoState {};

const ClassInfo Lamps::info("SharedStreakBlastDisplay", &MonoStateMachine::info, makes<Lamps>(),
                            {field("_timerText", &Lamps::_timerText),
                             field("_targetText", &Lamps::_targetText),
                             field("_streakRewardStateMachines", &Lamps::_streakRewardStateMachines),
                             field("_streakCounter", &Lamps::_streakCounter),
                             field("_popCircles", &Lamps::_popCircles),
                             field("_activeBackingImage", &Lamps::_activeBackingImage),
                             field("_rewardCanvas", &Lamps::_rewardCanvas),
                             field("_animateReadyRewards", &Lamps::_animateReadyRewards),
                             field("_loopingHeight", &Lamps::_loopingHeight),
                             field("_loopingMoveDuration", &Lamps::_loopingMoveDuration),
                             field("_progressionMascotEntrence", &Lamps::_progressionMascotEntrence),
                             field("_textParent", &Lamps::_textParent),
                             field("_textParentUnavailable", &Lamps::_textParentUnavailable),
                             field("_localParentUnavailable", &Lamps::_localParentUnavailable),
                             field("_skipText", &Lamps::_skipText),
                             field("_stringLocalized", &Lamps::_stringLocalized),
                             field("_skipBlocker", &Lamps::_skipBlocker),
                             field("_textDuration", &Lamps::_textDuration),
                             field("_displayButtonCanvas", &Lamps::_displayButtonCanvas),
                             field("_displayButtonFadeAmount", &Lamps::_displayButtonFadeAmount),
                             field("_1CardNotAvailblePopDuration", &Lamps::_1CardNotAvailblePopDuration),
                             field("_textSoundEffect", &Lamps::_textSoundEffect),
                             field("_popEducation", &Lamps::_popEducation),
                             field("_disableOnEnd", &Lamps::_disableOnEnd)},
                            {method("tapMainModal", &Lamps::tapMainModal), method("tapEducation", &Lamps::tapEducation),
                             method("setBingoCountDisplay", &Lamps::setBingoCountDisplay)});

namespace {
size_t lampsHeld() {
    return static_cast<size_t>(std::clamp(BingoStreaks::getCurrentStreak(), 0, BingoStreaks::FireCardsStreak));
}
}  // namespace

void Lamps::initStreakBlastDisplay() {
    for (Object* bubble : {_textParent.get(), _textParentUnavailable.get()})
        if (bubble) bubble->setScale(0);
    for (const Ref<CanvasGroup>& art : _rewardCanvas) _rewardBasePositions.push_back(art->object().localPosition().y);
    loadData();
}

void Lamps::loadData() {
    TabulonRowPtr streak = BingoStreaks::getActiveBingoStreakTabulonRow();
    if (!streak) return;
    _week = streak->getInt("id");
    setupStreakRewards();
    if (_timerText) {
        _eventTicker.dispose();
        _eventTicker = TickingTimer(this, 1, [this] { updateEventTimer(); });
        updateEventTimer();
    }
    if (_streakCounter) setUpBingoListeners();

    if (!streak->getBool("launch_seen")) Server::BingoStreaksSeen();
    if (!streak->getBool("max_seen") && BingoStreaks::maxStreakReached()) Server::BingoStreaksMaxSeen();
    _educationDue =
        _popEducation && !streak->getBool("education_seen") && !ServerRequest::IsAsked("BingoStreaksEducationSeen");
    if (object().active()) educate();
}

// The lamps may be set up on a page of their dialog that is not open yet.
void Lamps::onEnabled() {
    MonoStateMachine::onEnabled();
    educate();
    if (_cardCountSelector) endOfFrame([this] { onCardAmountUpdate(); });
}

void Lamps::educate() {
    if (!std::exchange(_educationDue, false)) return;
    Server::BingoStreaksEducationSeen();
    nextFrame([this] { tapEducation(); });  // above the dialog that holds the lamps, which is only just opening
}

void Lamps::setupStreakRewards() {
    _loopingAnimationPLaying = _animateReadyRewards;
    for (size_t slot = 0; slot < _streakRewardStateMachines.size(); ++slot) {
        if (slot >= lampsHeld()) {
            _streakRewardStateMachines[slot]->toState<StateBonusInActive>();
            if (slot < _rewardCanvas.size()) killLoopingReady(slot);
            continue;
        }
        _streakRewardStateMachines[slot]->toState<StateBonusActive>();
        if (_animateReadyRewards) playLoopingReady(slot);
    }
}

// Left open, it goes on with the next week.
void Lamps::updateEventTimer() {
    int32_t week = BingoStreaks::getCurrentlyRunningBingoStreak();
    if (week == 0 && _disableOnEnd) {
        _eventTicker.dispose();
        return object().setActive(false);
    }
    if (week != 0 && std::exchange(_week, week) != week) setupStreakRewards();
    double left = BingoStreaks::getStreakEndTime() - ServerTime::Now();
    _timerText->setText(left > 0 ? Helpers::TimeToHuman(left) : "--");
}

// The rewards of lit lamps bob

void Lamps::playLoopingReady(size_t slot) {
    if (slot >= _rewardCanvas.size()) return;
    killLoopingReady(slot);
    Object& art = _rewardCanvas[slot]->object();
    float rest = _rewardBasePositions[slot];
    Sequence(&art)
        .append(tween::moveLocalYTo(art, rest + _loopingHeight, _loopingMoveDuration).ease(Ease::InOutSine).from(rest))
        .append(tween::moveLocalYTo(art, rest, _loopingMoveDuration).ease(Ease::InOutSine))
        .loops(-1);
}

void Lamps::killLoopingReady(size_t slot) {
    Tweens::current().kill(&_rewardCanvas[slot]->object());
}

void Lamps::killAllLoopingRewards() {
    for (size_t slot = 0; slot < _rewardCanvas.size(); ++slot) {
        killLoopingReady(slot);
        tween::moveLocalYTo(_rewardCanvas[slot]->object(), _rewardBasePositions[slot], 0.25);
    }
    _loopingAnimationPLaying = false;
}

// Before a round

void Lamps::setCardCountSelector(SharedCardCountSelectorV3* selector) {
    _cardCountSelector = selector;
    _followingCardCount = selector ? selector->onUpdate.add([this] { onCardAmountUpdate(); }) : Connection();
    if (object().active()) endOfFrame([this] { onCardAmountUpdate(); });
}

bool Lamps::oneCardChosen() const {
    return _cardCountSelector && _cardCountSelector->cardCount() == 1;
}

void Lamps::onCardAmountUpdate() {
    if (!object().active() || !BingoStreaks::checkActiveBingoStreaksEvent()) return;
    if (_displayButtonCanvas) _displayButtonCanvas->setAlpha(oneCardChosen() ? _displayButtonFadeAmount : 1);
    if (oneCardChosen()) {
        killAllLoopingRewards();
        playUnavailableQuip();
    } else if (!_loopingAnimationPLaying) {
        setupStreakRewards();
    }
}

void Lamps::playUnavailableQuip() {
    if (!_textParentUnavailable || std::exchange(_unavailableTextOpen, true)) return;
    if (_localParentUnavailable) _textParentUnavailable->setWorldPosition(_localParentUnavailable->worldPosition());
    SoundPlayer::PlaySoundClip(_textSoundEffect);
    SpeechBubble::show(*_textParentUnavailable, _1CardNotAvailblePopDuration, _textDuration)
        .onComplete(whileAlive(this, [this] { _unavailableTextOpen = false; }));
}

void Lamps::tapMainModal() {
    if (oneCardChosen()) return playUnavailableQuip();
    MonoModal::Make({}, BingoStreaks::MainModalKey);
}

void Lamps::tapEducation() {
    MonoModal::Make({}, BingoStreaks::EducationKey);
}

// At a round's end

void Lamps::setUpBingoListeners() {
    auto* cards = Context::Get<ActiveCards>();
    if (!cards) return;
    _scoreKeeping = Context::Get<ScoreKeeping>();
    _cardNum = static_cast<int32_t>(cards->bingoCards().size());
    for (BingoCard* card : cards->bingoCards())
        card->onBingoStatusChange.add(this, [this](auto&&...) {
            setBingoCountDisplay();
            updateStreakDisplay();
        });
    setBingoCountDisplay();
}

void Lamps::setBingoCountDisplay() {
    if (_streakCounter) _streakCounter->updateBingoSteakCount();
    if (!_targetText) return;
    int32_t target = BingoStreaks::getCurrentStreakBingoTarget(_cardNum);
    bool full = BingoStreaks::maxStreakReached();
    const char* key = streakProgressReached() ? (full ? "streak_full" : "streak_gained")
                      : full                  ? "streak_keep"
                                              : "streak_target";
    _targetText->setText(StringLocalized(key, {target}).value());
}

bool Lamps::streakProgressReached() const {
    return _scoreKeeping && BingoStreaks::checkActiveBingoStreaksEvent() &&
           _scoreKeeping->bingoTotal() >= BingoStreaks::getCurrentStreakBingoTarget(_cardNum);
}

void Lamps::updateStreakDisplay() {
    if (!streakProgressReached() || std::exchange(_streakGained, true)) return;
    if (BingoStreaks::getCurrentStreakFromPregame() < BingoStreaks::FireCardsStreak)
        playGain(std::min<size_t>(lampsHeld(), BingoStreaks::FireCardsStreak - 1));
}

void Lamps::playGain(size_t slot) {
    if (slot >= _activeBackingImage.size() || slot >= _rewardCanvas.size()) return;
    Object& backing = _activeBackingImage[slot]->object();
    backing.setScale(0);
    _rewardCanvas[slot]->setAlpha(0);
    _streakRewardStateMachines[slot]->toState<StateBonusActive>();
    Sequence(this).append(tween::scaleTo(backing, 1, 0.17).ease(Ease::Linear)).call([this, slot] {
        _rewardCanvas[slot]->setAlpha(1);
        playLoopingReady(slot);
        SoundPlayer::PlaySound("star");
        if (slot >= _popCircles.size()) return;
        Ref<Image> burst = _popCircles[slot]->targetImage();
        burst->setColour(Colour::white);
        _popCircles[slot]->play("play").append(tween::fadeTo(burst, 0, 0.2));
    });
}

void Lamps::playSkipReminder() {
    if (_skipText) _skipText->setText(_stringLocalized.value());
    if (_skipBlocker) _skipBlocker->setActive(true);
    if (!_progressionMascotEntrence) return setQuip();
    _awaitingMascot = _progressionMascotEntrence->entranceComplete.add([this] { setQuip(); });
    _quipActive = true;  // already while he comes, so that a quick answer sends him away too
    _progressionMascotEntrence->animateEntrence();
}

void Lamps::setQuip() {
    _quipActive = true;
    SpeechBubble::open(_textParent.get(), _textDuration);
}

Sequence Lamps::removeQuip() {
    _awaitingMascot = Connection();
    if (_skipBlocker) _skipBlocker->setActive(false);
    Sequence sequence(this);
    if (!std::exchange(_quipActive, false)) return sequence;
    if (_textParent) Tweens::current().kill(_textParent.get());
    return sequence.append(SpeechBubble::close(_textParent.get(), _textDuration)).call([this] {
        if (_progressionMascotEntrence) _progressionMascotEntrence->animateExit();
    });
}

Sequence Lamps::playStreakLostSequence() {
    constexpr double apart = 0.2;
    Sequence sequence(this);
    sequence.insert(0, removeQuip());
    size_t held = std::min({lampsHeld(), _rewardCanvas.size(), _activeBackingImage.size()});
    for (size_t nth = 0; nth < held; ++nth) sequence.insert(apart * static_cast<double>(nth), playLoss(held - 1 - nth));
    return sequence;
}

Sequence Lamps::playLoss(size_t slot) {
    constexpr double jolt = 0.03, fading = 0.24;
    Object& art = _rewardCanvas[slot]->object();
    float rest = art.localPosition().x;
    Sequence sequence(this);
    sequence.call([this, slot] { killLoopingReady(slot); });
    for (int shake = 0; shake < 3; ++shake)
        sequence.append(tween::moveLocalXTo(art, rest - 18, jolt)).append(tween::moveLocalXTo(art, rest, jolt));
    return sequence
        .call([this, slot] {
            _rewardCanvas[slot]->setAlpha(0);
            SoundPlayer::PlaySound("miss");
        })
        .append(tween::scaleTo(_activeBackingImage[slot]->object(), 1.6f, fading).ease(Ease::OutCubic))
        .join(tween::fadeTo(_activeBackingImage[slot].get(), 0, fading).ease(Ease::Linear))
        .call([this, slot] { _streakRewardStateMachines[slot]->toState<StateBonusInActive>(); });
}
