#include "room/offers/modal_additional_daubs.hpp"

#include "base/registry/convert_geometry.hpp"
#include "bingo/flow/going_on.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/audio/music_player.hpp"
#include "common/game/screens.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_currency_display1.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/minigames/streak/shared_streak_blast_display.hpp"
#include "features/store/shop/open_shop.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/context.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "net/commands/round/round.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/daub/shared_magic_arrow.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "sync/local/local_inventory_manager.hpp"

class ModalAdditionalDaubs::StateBingoStreaksActive : public MonoState {};
class ModalAdditionalDaubs::StateBingoStreaksInActive : public MonoState {};

const ClassInfo ModalAdditionalDaubs::info("ModalAdditionalDaubs", &MonoModal::info, makes<ModalAdditionalDaubs>(),
                                           {field("_shopButton", &ModalAdditionalDaubs::_shopButton),
                                            field("_useButton", &ModalAdditionalDaubs::_useButton),
                                            field("_skipButton", &ModalAdditionalDaubs::_skipButton),
                                            field("_skipTextButton", &ModalAdditionalDaubs::_skipTextButton),
                                            field("_daubText", &ModalAdditionalDaubs::_daubText),
                                            field("_currencyDisplay", &ModalAdditionalDaubs::_currencyDisplay),
                                            field("_costDisplay", &ModalAdditionalDaubs::_costDisplay),
                                            field("_buttonFill", &ModalAdditionalDaubs::_buttonFill),
                                            field("_timeDownImage", &ModalAdditionalDaubs::_timeDownImage),
                                            field("_timeDownGroup", &ModalAdditionalDaubs::_timeDownGroup),
                                            field("_arrowTipGroup", &ModalAdditionalDaubs::_arrowTipGroup),
                                            field("_tutorialDim", &ModalAdditionalDaubs::_tutorialDim),
                                            field("_titleArea", &ModalAdditionalDaubs::_titleArea),
                                            field("_podiumArea", &ModalAdditionalDaubs::_podiumArea),
                                            field("_arrowStart", &ModalAdditionalDaubs::_arrowStart),
                                            field("_podiumFirePosition", &ModalAdditionalDaubs::_podiumFirePosition),
                                            field("_podiumOffPosition", &ModalAdditionalDaubs::_podiumOffPosition),
                                            field("_podiumOnPosition", &ModalAdditionalDaubs::_podiumOnPosition),
                                            field("_titleOffPosition", &ModalAdditionalDaubs::_titleOffPosition),
                                            field("_titleOnPosition", &ModalAdditionalDaubs::_titleOnPosition),
                                            field("_titleMoveDuration", &ModalAdditionalDaubs::_titleMoveDuration),
                                            field("_podiumMoveDuration", &ModalAdditionalDaubs::_podiumMoveDuration),
                                            field("_outroDuration", &ModalAdditionalDaubs::_outroDuration),
                                            field("_podiumFireDuration", &ModalAdditionalDaubs::_podiumFireDuration),
                                            field("_introEase", &ModalAdditionalDaubs::_introEase),
                                            field("_bow", &ModalAdditionalDaubs::_bow),
                                            field("_streakDisplay", &ModalAdditionalDaubs::_streakDisplay),
                                            field("_glow", &ModalAdditionalDaubs::_glow),
                                            field("_glowGraphic", &ModalAdditionalDaubs::_glowGraphic),
                                            field("_glowFadeInColor", &ModalAdditionalDaubs::_glowFadeInColor),
                                            field("_glowFadeOutColor", &ModalAdditionalDaubs::_glowFadeOutColor),
                                            field("_glowFadeInDuration", &ModalAdditionalDaubs::_glowFadeInDuration),
                                            field("_glowFadeOutDuration", &ModalAdditionalDaubs::_glowFadeOutDuration),
                                            field("_glowFadeInInsert", &ModalAdditionalDaubs::_glowFadeInInsert),
                                            field("_bowIntroInsert", &ModalAdditionalDaubs::_bowIntroInsert),
                                            field("_bowOutroInsert", &ModalAdditionalDaubs::_bowOutroInsert),
                                            field("_arrowInsert", &ModalAdditionalDaubs::_arrowInsert),
                                            field("_arrowDuration", &ModalAdditionalDaubs::_arrowDuration),
                                            field("_daubRequestInsert", &ModalAdditionalDaubs::_daubRequestInsert),
                                            field("_tutorialDimDuration", &ModalAdditionalDaubs::_tutorialDimDuration),
                                            field("_arrowTipParticles", &ModalAdditionalDaubs::_arrowTipParticles),
                                            field("_podiumParticles", &ModalAdditionalDaubs::_podiumParticles),
                                            field("_introMusic", &ModalAdditionalDaubs::_introMusic),
                                            field("_arrowInClip", &ModalAdditionalDaubs::_arrowInClip),
                                            field("_arrowReleaseClip", &ModalAdditionalDaubs::_arrowReleaseClip),
                                            field("_arrowSkipClip", &ModalAdditionalDaubs::_arrowSkipClip),
                                            field("_countDownClip", &ModalAdditionalDaubs::_countDownClip),
                                            field("_titleStateMachine", &ModalAdditionalDaubs::_titleStateMachine)},
                                           {method("tapFire", &ModalAdditionalDaubs::tapFire),
                                            method("tapSkip", &ModalAdditionalDaubs::tapSkip),
                                            method("begin", &ModalAdditionalDaubs::begin),
                                            method("setTutorialDim", &ModalAdditionalDaubs::setTutorialDim),
                                            method("fadeTutorialDim", &ModalAdditionalDaubs::fadeTutorialDim),
                                            method("resetPausedCountdown", &ModalAdditionalDaubs::resetPausedCountdown),
                                            method("introComplete", &ModalAdditionalDaubs::introComplete)});

namespace {
using Play = AnimationSequenceSkeleton::PlayType;
constexpr const char *Idle = "idle", *Intro = "intro", *Outro = "pass", *Shoot = "shoot", *GlowIdle = "idle";
const DialogSample offerSample("modal_additional_daubs", nullptr);

bool shotsUsedUp() {
    return Game::Me()->personal()->getInt("add_balls_uses") >= Helpers::settingInt("add_more_balls_limit", 0);
}
}  // namespace

void ModalAdditionalDaubs::Make(Action afterBuy, Action giveUp, Action afterComplete,
                                Step<ModalAdditionalDaubs> initialize, const Text& key) {
    MonoModal::Make<ModalAdditionalDaubs>(
        [=](ModalAdditionalDaubs& offer) {
            offer.initialize(afterBuy, giveUp, afterComplete);
            if (initialize && !offer.closing()) initialize(offer);
        },
        key);
}

// Setting up

void ModalAdditionalDaubs::initialize(Action shot, Action skip, Action complete) {
    *ThreadCount = 2;
    _room = ModalBingoRoom::current();
    if (!Game::inRound() || !_room) return close();

    *AddtionalDaubsActive = true;
    _bow->play(Idle, Play::PlayLoop);
    _glow->play(GlowIdle, Play::PlayLoop);
    _activeCards = Context::Get<ActiveCards>();

    _streakDisplayActive = _room->countsForStreak();
    _streakDisplay->object().setActive(_streakDisplayActive);
    if (_streakDisplayActive) {
        _titleStateMachine->toState<StateBingoStreaksActive>();
        _streakDisplay->initStreakBlastDisplay();
    } else {
        _titleStateMachine->toState<StateBingoStreaksInActive>();
    }
    std::vector<int32_t> range = Helpers::settingListInt(Constants::Settings::AdditionalDaubRangePerCard);
    _daubText.apply({range.size() > 1 ? range[1] : 1});

    _room->handOverToOffer();
    _room->setButtonNonInteractive();
    _shotAction = std::move(shot);
    _skipAction = std::move(skip);
    _completeAction = std::move(complete);
    _timerLength = Helpers::settingFloat(TimerLengthSetting, 0);
    // They rise in their colours, and answer once they stand.
    for (Button* button : {_useButton.get(), _skipButton.get(), _skipTextButton.get()})
        if (button) button->setEnabled(false);
    resetIntro();
    setCostML();
}

// A lesson leads on from the newest dialog, so it begins when that is this one.
void ModalAdditionalDaubs::make() {
    MonoModal::make();
    followRound();
    startTutorials();
    if (!_tutorialActive) nextFrame([this] { begin(); });
}

void ModalAdditionalDaubs::onDestroyed() {
    if (_activeCards.assigned()) *AddtionalDaubsActive = false;
    if (_introSound) _introSound->stop();
    MonoModal::onDestroyed();
}

void ModalAdditionalDaubs::startTutorials() {
    const List* tutorials = data() ? (*data())[TutorialKey].ifList() : nullptr;
    if (!tutorials || !Helpers::TutorialsAvailable(*tutorials)) return;
    setTutorialActive(true);
    auto ended = whileAlive(this, [this](auto...) { afterTutorials(); });
    Helpers::TriggerTutorials(*tutorials, ended, ended);
}

void ModalAdditionalDaubs::setTutorialActive(bool active) {
    _tutorialActive = active;
    for (Button* button : {_skipButton.get(), _skipTextButton.get()})
        if (button) button->object().setActive(!active);
}

// A lesson that broke off may have left the bow down, or its buttons dead.
void ModalAdditionalDaubs::afterTutorials() {
    setTutorialActive(false);
    if (_introComplete && !_shot && !_timer.active()) setTimerFill();
    nextFrame([this] { begin(); });
}

void ModalAdditionalDaubs::setTutorialDim() {
    tween::fadeTo(_tutorialDim.get(), 1, _tutorialDimDuration);
}

void ModalAdditionalDaubs::fadeTutorialDim() {
    tween::fadeTo(_tutorialDim.get(), 0, _tutorialDimDuration);
    _useButton->setEnabled(true);
    _useButton->setInteractable(true);
}

// Coming in

void ModalAdditionalDaubs::resetIntro() {
    _podiumParticles->stop();
    showArrowTip(false);
    _glowGraphic->setColour(_glowFadeOutColor);
    _podiumArea->setAnchoredPosition(_podiumOffPosition->anchoredPosition());
    _streakDisplay->object().get<CanvasGroup>()->setAlpha(0);
    _titleArea->setAnchoredPosition(_titleOffPosition->anchoredPosition());
}

void ModalAdditionalDaubs::showArrowTip(bool shown) {
    shown ? _arrowTipParticles->restart() : _arrowTipParticles->stop();
    tween::fadeTo(_arrowTipGroup.get(), shown ? 1 : 0, 0.15);
}

void ModalAdditionalDaubs::begin() {
    if (std::exchange(_begun, true)) return;
    _useCount = _tutorialActive ? -1 : 0;
    setCostML();
    bingo::whenRoundMayGoOn(whileAlive(this, [this] { endOfFrame([this] { playIntro(); }); }));
}

void ModalAdditionalDaubs::playIntro() {
    if (!_room) return;
    if (!MusicPlayer::Mute()) _introSound = SoundPlayer::PlaySoundClip(_introMusic);
    _activeCards->killHighlightSequence();
    _activeCards->startLoopingBingoCells();
    Sequence(this)
        .append(_room->postGameAnimation())
        .append(_room->repositionCardsForAdditionalDaubs(
            whileAlive(this, [this] { _activeCards->playItemReadyAnimation(); })))
        .join(raiseBow())
        .call([this] {
            if (_streakDisplayActive) _streakDisplay->updateStreakDisplay();
            setTimerFill();
            _introComplete = true;
        });
}

Sequence ModalAdditionalDaubs::raiseBow() {
    constexpr double at = 0.15;
    Sequence sequence(this);
    sequence.insert(0, _room->setCallMoreDim()).insertCall(0, [this] { _podiumParticles->restart(); });
    TweenSequenceExtensions::InsertSound(sequence, at, _arrowInClip);
    return sequence
        .insert(
            at,
            tween::moveTo(_titleArea, _titleOnPosition->anchoredPosition(), _titleMoveDuration).ease(Ease::OutCubic))
        .insert(at, tween::moveTo(_podiumArea, _podiumOnPosition->anchoredPosition(), _podiumMoveDuration)
                        .ease(AnimationCurveLibrary::GetCurve(_introEase)))
        .insert(at, tween::fadeTo(_streakDisplay->object(), 1, _titleMoveDuration))
        .insert(_bowIntroInsert, _bow->play(Intro, Play::PlayOnceAndReturnToCurrentLoop)
                                     .call(whileAlive(this, [this] { showArrowTip(true); })))
        .insert(_glowFadeInInsert, tween::colourTo(_glowGraphic, _glowFadeInColor, _glowFadeInDuration));
}

// Offering

void ModalAdditionalDaubs::setCostML() {
    const TypeRowPtr& rules = _room->bingoInfo()->bingoRoomSettings()->bingoRoomRules();
    TypeRowPtr costs = TypeSelect::Select(RoomAdditionalDaubCosts, std::max(rules->getInt(RoomAdditionalDaubCosts), 1));
    _cost = costs ? costs->getZML("cost_ml", static_cast<float>(_useCount)) : TabulonML::Make(Value());
    _costDisplay->show(_cost);
}

void ModalAdditionalDaubs::setButtonsInteractable(bool interactable) {
    for (Button* button : {_useButton.get(), _skipButton.get(), _skipTextButton.get()})
        if (button) button->setEnabled(true), button->setInteractable(interactable);
}

void ModalAdditionalDaubs::setTimerFill() {
    stopTimer();
    if (_tutorialActive || _skipped) return;
    setButtonsInteractable(true);
    _buttonFill->setFillAmount(1);
    _timeDownImage->setFillAmount(1);

    constexpr double grace = 1;
    _timer = Sequence(this)
                 .insert(grace, tween::fillTo(_buttonFill, 0, _timerLength).ease(Ease::Linear))
                 .insert(grace, tween::fillTo(_timeDownImage, 0, _timerLength).ease(Ease::Linear))
                 .insertCall(grace + _timerLength / 2, [this] { startFlashing(); })
                 .onComplete([this] {
                     stopFlashing();
                     tapSkip();
                 });
    holdTimer();
}

void ModalAdditionalDaubs::startFlashing() {
    _flash = Sequence(this)
                 .call([this] {
                     SoundPlayer::PlaySoundClip(_countDownClip);
                     _timeDownGroup->setAlpha(1);
                 })
                 .wait(0.3)
                 .call([this] { _timeDownGroup->setAlpha(0); })
                 .wait(0.5)
                 .loops(-1);
}

void ModalAdditionalDaubs::stopFlashing() {
    _flash.kill();
    _timeDownGroup->setAlpha(0);
}

void ModalAdditionalDaubs::stopTimer() {
    _timer.kill();
    stopFlashing();
}

// The time stands still while the player cannot answer, or is being asked something else.
void ModalAdditionalDaubs::holdTimer() {
    for (Sequence* running : {&_timer, &_flash})
        if (running->active()) _roundWaits || _reminderSeen ? running->pause() : running->play();
}

// It mostly waits for the shop, where he may have bought what he lacked.
void ModalAdditionalDaubs::followRound() {
    eachFrame([this] {
        bool waits = !bingo::roundMayGoOn();
        if (std::exchange(_roundWaits, waits) == waits) return true;
        if (!waits && !_shot && !_skipped) setCostML();
        holdTimer();
        return true;
    });
}

// Shooting

void ModalAdditionalDaubs::tapFire() {
    if (!_room || _shot || _skipped || _losingStreak) return;
    if (std::exchange(_reminderSeen, false)) _streakDisplay->removeQuip();
    if (!_cost->canAfford()) {
        holdTimer();
        return Helpers::OpenShop(ShopIdStockUp);
    }
    stopTimer();
    _buttonFill->setFillAmount(0);
    _timeDownImage->setFillAmount(0);
    setButtonsInteractable(false);
    fire();
}

void ModalAdditionalDaubs::fire() {
    _activeCards->killLoopingBingoCells();
    SoundPlayer::PlayPrioritySoundClip(_arrowReleaseClip);
    _shot = std::make_shared<Threader>(2, whileAlive(this, [this] { finish(); }));
    _activeCards->chooseAdditionalDaubs();
    shootArrows()
        .insertCall(_daubRequestInsert,
                    [this] {
                        _activeCards->playPopAnimation();
                        _activeCards->applyAdditionalDaubs();
                    })
        .onComplete([shot = _shot] { shot->release(); });
    Server::BingoGameAdditionalDaubs(_room->bingoInfo()->bingoRoomSettings()->id(), _useCount,
                                     whileAlive(this, [this](const ServerRequest& reply) { afterShot(reply); }));
}

Sequence ModalAdditionalDaubs::shootArrows() {
    showArrowTip(false);
    Sequence sequence(this);
    sequence
        .insert(0, tween::moveTo(_podiumArea, _podiumFirePosition->anchoredPosition(), _podiumFireDuration)
                       .ease(Ease::InOutCubic))
        .insert(0, _bow->play(Shoot, Play::PlayOnceAndReturnToCurrentLoop));
    size_t next = 0;
    for (BingoCardCell* cell : _activeCards->getSelectedDaubs()) {
        ActiveBingoCardCell* view = cell->activeCell();
        if (!view) continue;
        if (next == _arrows.size()) _arrows.emplace_back(SharedMagicArrow::Make(&view->object(), _arrowStart.get()));
        Ref<SharedMagicArrow> arrow = _arrows[next++];
        if (!arrow) continue;
        arrow->initArrow(&view->object());
        sequence.insert(_arrowInsert, arrow->fireArrow(_arrowDuration));
    }
    return sequence;
}

void ModalAdditionalDaubs::afterShot(const ServerRequest& reply) {
    _shotPaid = reply.wasSuccessful();
    if (auto* shown = LocalInventoryManager::Instance())
        shown->resetLocalRow("currencies", {Constants::Currencies::PinkTicketId});
    _currencyDisplay->updateDisplayValue();
    std::shared_ptr<Threader>(_shot)->release();
}

void ModalAdditionalDaubs::finish() {
    _shot = nullptr;
    _activeCards->startLoopingBingoCells();
    if (_activeCards->allBingoed() || (_shotPaid && shotsUsedUp())) return skip();

    if (_shotPaid) ++_useCount;
    setCostML();
    setTimerFill();
    Sequence(this)
        .append(tween::moveTo(_podiumArea, _podiumOnPosition->anchoredPosition(), _podiumMoveDuration)
                    .ease(AnimationCurveLibrary::GetCurve(_introEase)))
        .call([this] {
            if (_shot || _skipped) return;
            showArrowTip(true);
            _podiumParticles->restart();
        });
}

// Declining

void ModalAdditionalDaubs::processInput() {
    if (_skipButton->running() && _skipButton->interactable()) tapSkip();
}

void ModalAdditionalDaubs::tapSkip() {
    if (!_room || _shot || _skipped || _losingStreak) return;
    if (!_streakDisplayActive || _streakDisplay->streakProgressReached() || BingoStreaks::getCurrentStreak() < 1)
        return skip();
    if (std::exchange(_reminderSeen, true)) return loseStreak();
    holdTimer();
    _streakDisplay->playSkipReminder();
}

void ModalAdditionalDaubs::loseStreak() {
    _losingStreak = true;
    setButtonsInteractable(false);
    if (_shopButton) _shopButton->setInteractable(false);
    Sequence(this).append(_streakDisplay->playStreakLostSequence()).call([this] { skip(); });
}

void ModalAdditionalDaubs::skip() {
    if (std::exchange(_skipped, true)) return;
    _activeCards->killLoopingBingoCells();
    if (_streakDisplayActive) Server::BingoStreaksConfirm();
    if (_completeAction) _completeAction();
    setButtonsInteractable(false);
    if (_shopButton) _shopButton->setInteractable(false);
    if (_introSound) _introSound->fadeOut(0.25);
    stopTimer();
    playOutro();
}

void ModalAdditionalDaubs::playOutro() {
    _podiumParticles->stop();
    showArrowTip(false);
    SoundPlayer::PlaySoundClip(_arrowSkipClip);
    Sequence(this)
        .insert(0, _bow->play(Outro))
        .insert(0, tween::colourTo(_glowGraphic, _glowFadeOutColor, _glowFadeOutDuration))
        .insert(_bowOutroInsert,
                tween::moveTo(_titleArea, _titleOffPosition->anchoredPosition(), _outroDuration).ease(Ease::OutCubic))
        .insert(_bowOutroInsert,
                tween::moveTo(_podiumArea, _podiumOffPosition->anchoredPosition(), _outroDuration).ease(Ease::OutBack))
        .insert(_bowOutroInsert, tween::fadeTo(_streakDisplay->object(), 0, _outroDuration))
        .append(_room->resetCardAreaToDefaultPosition())
        .onComplete([this] {
            *AddtionalDaubsActive = false;
            _titleArea->setActive(false);
            _podiumArea->setActive(false);
            _streakDisplay->object().setActive(false);
            if (_skipAction) _skipAction();
            endOfFrame([this] {
                if (_room) _room->continueAfterAddtionalDaubsUsed();
            });
        });
}
