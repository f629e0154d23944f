/*
 * Offers paid extra daubs over a round, against a countdown, and shoots them as arrows at the
 * cards. The dialog is a small state machine whose states share its fields: StateRising brings the
 * bow in, StateOffering waits for an answer, StateShooting pays and fires, StateLeaving clears the
 * stage and gives the room back. After a shot the offer comes up again, unless the cards are done
 * or the paid shots have reached their limit. initialize prepares the stage and begin starts the
 * states, at once or after a lesson. Button taps go to the current state and are dropped where it
 * has no use for them.
 */
#include "room/offers/modal_additional_daubs.hpp"

#include "base/registry/convert_geometry.hpp"
#include "base/time/clock.hpp"
#include "bingo/flow/bingo_game_logger.hpp"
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
#include "features/store/cost/changed_price.hpp"
#include "features/store/shop/open_shop.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/core/threader.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "net/commands/round/round.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/daub/shared_magic_arrow.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "sync/local/local_inventory_manager.hpp"

using Offer = ModalAdditionalDaubs;

// Of the title.
class Offer::StateBingoStreaksActive : public MonoState {};
// Both title states are empty markers. initialize picks one, depending on whether the room counts
// for the streak.
class Offer::StateBingoStreaksInActive : public MonoState {};

// Ties strings to fields and methods so that they can be reached by name. String and member are
// separate here: renaming a member leaves its string as it was, and whoever looks the member up
// depends on the string.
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
// The first four are played on _bow, GlowIdle on _glow. The two idles are spelt alike but belong
// to different skeletons, so they can change apart from each other.
constexpr const char *Idle = "idle", *Intro = "intro", *Outro = "pass", *Shoot = "shoot", *GlowIdle = "idle";
const DialogSample offerSample("modal_additional_daubs", nullptr);

// Counts by the player's stored number, not by _useCount, which starts afresh with an offer. With
// a limit of 3, a stored 3 ends the offering. Where the setting falls back to 0, a stored 0 meets
// it too, so one paid shot is the last.
bool shotsUsedUp() {
    return Game::Me()->personal()->getInt("add_balls_uses") >= Helpers::settingInt("add_more_balls_limit", 0);
}
}  // namespace

// Waits until the cheers are over and the round may go on, then plays the entrance and passes to
// StateOffering.
class Offer::StateRising : public StateOf<Offer> {
public:
    // Just notes the refusal, because the questions about a streak belong to StateOffering. rise
    // carries it out once the entrance is over.
    void decline() { _declined = true; }

private:
    void enter() override {
        // The count picks the price and goes to the server with the shot. A lesson's shot has -1,
        // and finish raises that to 0 once it is paid, so the next shot costs what a first one
        // does without a lesson.
        _m->_useCount = _m->_tutorialActive ? -1 : 0;
        _m->setCostML();
        // Three waits follow one another here: the cheers, the round, the end of the frame. The
        // callbacks use this state, so they are bound with whileHere in case it has been left by
        // then.
        Action rising = whileHere([this] { _m->endOfFrame(whileHere([this] { rise(); })); });
        _m->_room->afterCheers([rising] { bingo::whenRoundMayGoOn(rising); });
    }

    void rise() {
        // With the music muted _introSound stays empty, which is why later uses test it first.
        if (!MusicPlayer::Mute()) _m->_introSound = SoundPlayer::PlaySoundClip(_m->_introMusic);
        _m->_activeCards->killHighlightSequence();
        _m->_activeCards->startLoopingBingoCells();
        Action ready = whileHere([this] { _m->_activeCards->playItemReadyAnimation(); });
        Sequence(_m)
            .append(_m->_room->postGameAnimation())
            .append(_m->_room->repositionCardsForAdditionalDaubs(ready))
            .join(_m->raiseBow())
            .call(whileHere([this] {
                if (_m->_countsForStreak) _m->_streakDisplay->updateStreakDisplay();
                // toState leaves this state, so what is needed afterwards is copied to locals
                // first. The noted refusal is then repeated through tapSkip, which now finds
                // StateOffering and so still gets the streak reminder.
                Ref<Offer> offer = _m;
                bool declined = _declined;
                toState<StateOffering>();
                if (declined) offer->tapSkip();
            }));
    }

    bool _declined = false;
};

// Runs the countdown and takes the answer: a shot, a refusal, or the end of the time, which counts
// as a refusal. The countdown can be held and restarted without leaving the state.
class Offer::StateOffering : public StateOf<Offer> {
public:
    // Starts from the full length again, however much had run, after ending the earlier countdown.
    // In a lesson it stops short of enabling the buttons and starting a clock; afterTutorials
    // calls it again for that.
    void startTime() {
        stopTime();
        if (_m->_tutorialActive) return;
        _m->setButtonsInteractable(true);
        _m->setFills(1);

        // The grace shifts the whole countdown. With a length of 10, the fills begin to shrink at
        // 1, the flashing starts at 6 with the fills half empty, and the time is up at 11.
        constexpr double grace = 1;
        double length = _m->_timerLength;
        _time = Sequence(_m)
                    .insert(grace, tween::fillTo(_m->_buttonFill, 0, length).ease(Ease::Linear))
                    .insert(grace, tween::fillTo(_m->_timeDownImage, 0, length).ease(Ease::Linear))
                    .insertCall(grace + length / 2, whileHere([this] { startFlashing(); }))
                    .onComplete(whileHere([this] {
                        // Where a streak is at stake, decline first shows its reminder here, and
                        // the offer then stays up without a running clock until the player
                        // answers.
                        stopFlashing();
                        decline();
                    }));
        // A fresh sequence would run at once, even if the round is waiting or the reminder is up,
        // so the hold is applied to it as well.
        holdTime();
    }
    // True for a held countdown too: holdTime resumes the sequences that it finds active.
    bool timeRuns() const { return _time.active(); }

    // Shooting also answers the reminder, so that is taken down first. A price that has changed
    // since it was shown stops the shot: the new one is put up and needs another tap. What is left
    // is to fire, or to send the player to the shop.
    void shoot() {
        if (std::exchange(_reminded, false)) _m->_streakDisplay->removeQuip();
        if (tellChangedPrice(*_m->_cost, *_m->costNow())) return _m->setCostML();
        if (_m->_cost->canAfford()) return void(toState<StateShooting>());
        // With the reminder gone this lets the countdown run on, unless the round is waiting.
        // followRound holds it when it sees the purchase being awaited.
        holdTime();
        Helpers::OpenShop(ShopIdStockUp);
    }

    // Who would lose his streak by it is asked first.
    void decline() {
        // Asks just where there is something to lose. With a current streak of 2 and this round's
        // progress not yet reached, the player is reminded; with a streak of 0, or the progress
        // reached, he leaves straight away.
        bool losesStreak = _m->_countsForStreak && !_m->_streakDisplay->streakProgressReached() &&
                           BingoStreaks::getCurrentStreak() >= 1;
        if (!losesStreak) return void(toState<StateLeaving>());
        constexpr double timeToRead = 1;
        // Keeps a double tap from giving the streak away. With the reminder shown at 20.0, a tap
        // at 20.6 is ignored and one at 21.0 counts.
        if (_reminded && Clock::current().gameTime() < _remindedAt + timeToRead) return;
        // The exchange tests and marks in one step: the first refusal reads false and goes on to
        // the reminder, the second reads true and gives the streak up.
        if (std::exchange(_reminded, true)) return void(toState<StateLosingStreak>());
        _remindedAt = Clock::current().gameTime();
        holdTime();
        _m->_streakDisplay->playSkipReminder();
    }

private:
    void enter() override {
        startTime();
        // A shop that covers the offer keeps its frames from it, but not this.
        _m->eachFrame([here = Ref<StateOffering>(this)] {
            // The reference goes empty with the state, and the false returned then ends the watch.
            // A plain this would be left dangling.
            if (here) here->followRound();
            return static_cast<bool>(here);
        });
    }
    void exit() override { stopTime(); }

    // It mostly waits for the shop. Who has bought there what he lacked has the whole time again to use it.
    void followRound() {
        // Acts on changes alone: a frame that finds the same answer as the last returns at once.
        bool waits = !bingo::roundMayGoOn() || bingo::awaitsPurchase();
        if (std::exchange(_roundWaits, waits) == waits) return;
        // The price is refreshed before the means are compared with it, since the next line
        // measures against _cost.
        if (!waits) _m->setCostML();
        // Taken at both ends of a wait. Someone with 20 for a price of 50 goes in with _lacks
        // true; if he comes back with 60 it turns false, and the time starts over. If he still has
        // 20, or had enough before, the old countdown just runs on.
        const bool lackedBefore = std::exchange(_lacks, !_m->_cost->canAfford());
        if (!waits && lackedBefore && !_lacks) return startTime();
        holdTime();
    }

    // The time stands still while the player cannot answer, or is being asked something else.
    void holdTime() {
        // There are two separate reasons to hold, and the time runs when neither stands. Clearing
        // the reminder therefore does not start it while the round still waits, nor the other way
        // round.
        for (Sequence* running : {&_time, &_flash})
            if (running->active()) _roundWaits || _reminded ? running->pause() : running->play();
    }
    void stopTime() {
        _time.kill();
        stopFlashing();
    }

    // One turn lasts 0.8 seconds, 0.3 lit and 0.5 dark, with the sound at its start, and repeats
    // until stopFlashing. With a length of 10 the flashing has 5 seconds, which is enough for
    // seven starts.
    void startFlashing() {
        _flash = Sequence(_m)
                     .call([offer = _m] {
                         SoundPlayer::PlaySoundClip(offer->_countDownClip);
                         offer->_timeDownGroup->setAlpha(1);
                     })
                     .wait(0.3)
                     .call([offer = _m] { offer->_timeDownGroup->setAlpha(0); })
                     .wait(0.5)
                     .loops(-1);
    }
    void stopFlashing() {
        _flash.kill();
        // The kill may fall into the lit part of a turn, so the group is darkened by hand.
        _m->_timeDownGroup->setAlpha(0);
    }

    Sequence _time, _flash;
    // What followRound saw last: whether the round was waiting, and whether the player was short
    // of the price.
    bool _roundWaits = false, _lacks = false;
    bool _reminded = false;  // of the streak that he would lose
    double _remindedAt = 0;
};

// Arrows fly while the server thinks. They only hit when they are paid for.
class Offer::StateShooting : public StateOf<Offer> {
    // Sets the flight and the request going side by side. Neither may finish the shot alone, so
    // both report to _both, which calls finish after the second report.
    void enter() override {
        _m->setFills(0);
        _m->setButtonsInteractable(false);
        _m->_activeCards->killLoopingBingoCells();
        SoundPlayer::PlayPrioritySoundClip(_m->_arrowReleaseClip);
        // Has to come before shootArrows, which reads the chosen cells to aim at.
        _m->_activeCards->chooseAdditionalDaubs();
        // The 2 stands for one release in arrive and one in takeReply, in whichever order they
        // come. Another step to wait for needs a higher count and a release of its own.
        _both = std::make_shared<Threader>(2, whileHere([this] { finish(); }));
        _m->shootArrows().insertCall(_m->_daubRequestInsert, whileHere([this] { arrive(); }));
        Server::BingoGameAdditionalDaubs(_m->_room->bingoInfo()->bingoRoomSettings()->id(), _m->_useCount,
                                         whileHere([this](const ServerRequest& reply) { takeReply(reply); }));
    }

    void arrive() {
        // The veil is for a late answer. If the reply came first, none is put up and _stopWaiting
        // stays empty, which takeReply allows for.
        if (!_answered) _stopWaiting = WaitingVeil::cover(&_m->object());
        _both->release();
    }

    void takeReply(const ServerRequest& reply) {
        _answered = true;
        if (_stopWaiting) _stopWaiting();
        _paid = reply.wasSuccessful();
        // Done for a refused shot as well, and before the display is updated, so that it does not
        // draw from the old local row.
        if (auto* shown = LocalInventoryManager::Instance())
            shown->resetLocalRow("currencies", {Constants::Currencies::PinkTicketId});
        _m->_currencyDisplay->updateDisplayValue();
        if (!_paid) explainRefusal(reply);
        // Released after a refusal too. Without that the offer would stay in this state with its
        // buttons resting.
        _both->release();
    }

    // Runs once both the arrows and the reply are in. A paid shot marks the cards; an unpaid one
    // leaves them as they are and leads back to the offer at the same price.
    void finish() {
        if (_paid) {
            _m->_activeCards->playPopAnimation();
            _m->_activeCards->applyAdditionalDaubs();
        }
        if (auto* logger = Context::Get<BingoGameLogger>()) logger->triggerLog();
        _m->_activeCards->startLoopingBingoCells();
        // Cards that are done end the offer whether or not this shot was paid. The limit is asked
        // about only after a paid one.
        if (_m->_activeCards->allBingoed() || (_paid && shotsUsedUp())) return void(toState<StateLeaving>());
        // Raised before setCostML, which reads the price for this count.
        if (_paid) ++_m->_useCount;
        _m->setCostML();
        // The way back is not waited for: StateOffering is entered at once and takes taps while
        // the podium still moves.
        _m->returnPodium();
        toState<StateOffering>();
    }

    std::shared_ptr<Threader> _both;
    Action _stopWaiting;
    bool _answered = false, _paid = false;
};

// Reached by the second refusal. It plays out the loss with the buttons off and without a clock,
// then leaves as usual.
class Offer::StateLosingStreak : public StateOf<Offer> {
    void enter() override {
        _m->switchButtonsOff();
        // The shop button is not among those that switchButtonsOff handles, so it is turned off
        // here.
        if (_m->_shopButton) _m->_shopButton->setEnabled(false);
        Sequence(_m).append(_m->_streakDisplay->playStreakLostSequence()).call(whileHere([this] {
            toState<StateLeaving>();
        }));
    }
};

// The common way out, after a refusal as well as after a last shot. _completeAction runs before
// the outro, _skipAction after it, and the room goes on last.
class Offer::StateLeaving : public StateOf<Offer> {
    void enter() override {
        _m->_activeCards->killLoopingBingoCells();
        if (_m->_countsForStreak) Server::BingoStreaksConfirm();
        if (_m->_completeAction) _m->_completeAction();
        _m->switchButtonsOff();
        if (_m->_shopButton) _m->_shopButton->setEnabled(false);
        if (_m->_introSound) _m->_introSound->fadeOut(0.25);
        sink();
    }

    void sink() {
        _m->_podiumParticles->stop();
        _m->showArrowTip(false);
        SoundPlayer::PlaySoundClip(_m->_arrowSkipClip);
        // Bow and glow start at 0, while title, podium and streak display follow together at
        // _bowOutroInsert. The cards move back once these have ended.
        double at = _m->_bowOutroInsert, seconds = _m->_outroDuration;
        Vec2 titleOff = _m->_titleOffPosition->anchoredPosition(),
             podiumOff = _m->_podiumOffPosition->anchoredPosition();
        Sequence(_m)
            .insert(0, _m->_bow->play(Outro))
            .insert(0, tween::colourTo(_m->_glowGraphic, _m->_glowFadeOutColor, _m->_glowFadeOutDuration))
            .insert(at, tween::moveTo(_m->_titleArea, titleOff, seconds).ease(Ease::OutCubic))
            .insert(at, tween::moveTo(_m->_podiumArea, podiumOff, seconds).ease(Ease::OutBack))
            .insert(at, tween::fadeTo(_m->_streakDisplay->object(), 0, seconds))
            .append(_m->_room->resetCardAreaToDefaultPosition())
            .onComplete(whileHere([this] { handBack(); }));
    }

    void handBack() {
        *AddtionalDaubsActive = false;
        // The parts are hidden before _skipAction runs, as is the flag lowered, so whatever it
        // opens finds the offer off the stage.
        for (Object* part : {_m->_titleArea.get(), _m->_podiumArea.get(), &_m->_streakDisplay->object()})
            part->setActive(false);
        if (_m->_skipAction) _m->_skipAction();
        // Captures the room instead of the dialog, which _skipAction may have closed by then, and
        // checks it since it may be gone as well.
        _m->endOfFrame([room = _m->_room] {
            if (room) room->continueAfterAddtionalDaubsUsed();
        });
    }
};

void ModalAdditionalDaubs::Make(Action afterBuy, Action giveUp, Action afterComplete,
                                Step<ModalAdditionalDaubs> initialize, const Text& key) {
    MonoModal::Make<ModalAdditionalDaubs>(
        [=](ModalAdditionalDaubs& offer) {
            offer.initialize(afterBuy, giveUp, afterComplete);
            // initialize closes the offer when there is no round or room. The caller's step is
            // then left out, as most of the fields have not been set up.
            if (initialize && !offer.closing()) initialize(offer);
        },
        key);
}

// Setting up

void ModalAdditionalDaubs::initialize(Action shot, Action skip, Action complete) {
    *ThreadCount = 2;
    _room = ModalBingoRoom::current();
    // Comes before the flag is raised and the room handed over, so an offer that cannot be held
    // leaves both untouched.
    if (!Game::inRound() || !_room) return close();

    *AddtionalDaubsActive = true;
    // Starts the loop to which the intro and the shot return after playing once.
    _bow->play(Idle, Play::PlayLoop);
    _glow->play(GlowIdle, Play::PlayLoop);
    _activeCards = Context::Get<ActiveCards>();

    _countsForStreak = _room->countsForStreak();
    _streakDisplay->object().setActive(_countsForStreak);
    if (_countsForStreak) {
        _titleStateMachine->toState<StateBingoStreaksActive>();
        _streakDisplay->initStreakBlastDisplay();
    } else {
        _titleStateMachine->toState<StateBingoStreaksInActive>();
    }
    std::vector<int32_t> range = Helpers::settingListInt(Constants::Settings::AdditionalDaubRangePerCard);
    // Shows the second number of the range: for 1 and 3 it says 3. A list with fewer than two
    // entries gives 1.
    _daubText.apply({range.size() > 1 ? range[1] : 1});

    _room->handOverToOffer();
    _room->setButtonNonInteractive();
    _shotAction = std::move(shot);
    _skipAction = std::move(skip);
    _completeAction = std::move(complete);
    _timerLength = Helpers::settingFloat(TimerLengthSetting, 0);
    // Everything is put in its starting place, with dead buttons, before the entrance. The price
    // needs _room, set above; StateRising puts it up again once it knows whether a lesson is on.
    switchButtonsOff();
    resetIntro();
    setCostML();
}

// A lesson leads on from the newest dialog, so it begins when that is this one.
void ModalAdditionalDaubs::make() {
    MonoModal::make();
    startTutorials();
    // With a lesson on, afterTutorials calls begin when it ends, if the lesson has not done so
    // itself.
    if (!_tutorialActive) nextFrame([this] { begin(); });
}

void ModalAdditionalDaubs::onDestroyed() {
    // _activeCards is fetched after the flag is raised. If it was not assigned, this offer closed
    // early and must not lower a flag that it did not raise.
    if (_activeCards.assigned()) *AddtionalDaubsActive = false;
    if (_introSound) _introSound->stop();
    MonoModal::onDestroyed();
}

void ModalAdditionalDaubs::startTutorials() {
    const List* tutorials = data() ? (*data())[TutorialKey].ifList() : nullptr;
    if (!tutorials || !Helpers::TutorialsAvailable(*tutorials)) return;
    // The flag goes up before the lessons are triggered. Were ended called at once, setting it
    // afterwards would leave the offer in lesson mode, without skip buttons or clock.
    setTutorialActive(true);
    auto ended = whileAlive(this, [this](auto...) { afterTutorials(); });
    // The same callback serves for both outcomes, so the offer goes on whichever one is reported.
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
    // Within a lesson startTime set no clock, so one is started now. A countdown that is already
    // going keeps its progress.
    if (auto* offering = state<StateOffering>(); offering && !offering->timeRuns()) offering->startTime();
    nextFrame([this] { begin(); });
}

// Does nothing once a state has been entered, so the lesson and afterTutorials may both call it
// without a second entrance.
void ModalAdditionalDaubs::begin() {
    if (!state()) toState<StateRising>();
}

// False before begin as well as during the entrance, and true from the first offering on, through
// shooting and leaving.
bool ModalAdditionalDaubs::introComplete() const {
    return state() && !state<StateRising>();
}

// Despite its name it does not resume but starts again from the full length, and outside
// StateOffering it does nothing.
void ModalAdditionalDaubs::resetPausedCountdown() {
    if (auto* offering = state<StateOffering>()) offering->startTime();
}

void ModalAdditionalDaubs::setTutorialDim() {
    tween::fadeTo(_tutorialDim.get(), 1, _tutorialDimDuration);
}

// Also brings the use button to life, since startTime leaves the buttons off during a lesson.
void ModalAdditionalDaubs::fadeTutorialDim() {
    tween::fadeTo(_tutorialDim.get(), 0, _tutorialDimDuration);
    _useButton->setEnabled(true);
    _useButton->setInteractable(true);
}

// Coming in

void ModalAdditionalDaubs::resetIntro() {
    // Sets the values from which raiseBow moves and fades. What is animated there needs its
    // starting point here.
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

// It sways in its place for a while. Who knows that he wants none says so at once.
Sequence ModalAdditionalDaubs::raiseBow() {
    constexpr double at = 0.15;
    Sequence sequence(this);
    sequence.insert(0, _room->setCallMoreDim()).insertCall(0, [this] { _podiumParticles->restart(); });
    // From here on a tap reaches StateRising, which notes it. With a podium move of 1 second this
    // is at 0.65. The use button stays off until the offering starts its time.
    sequence.insertCall(at + _podiumMoveDuration / 2, [this] {
        for (Button* button : {_skipButton.get(), _skipTextButton.get()})
            if (button) button->setEnabled(true);
    });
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

Sequence ModalAdditionalDaubs::returnPodium() {
    return Sequence(this)
        .append(tween::moveTo(_podiumArea, _podiumOnPosition->anchoredPosition(), _podiumMoveDuration)
                    .ease(AnimationCurveLibrary::GetCurve(_introEase)))
        .call([this] {
            // The player may have fired or left while the podium was on its way, and then the tip
            // and particles must stay off.
            if (!state<StateOffering>()) return;
            showArrowTip(true);
            _podiumParticles->restart();
        });
}

// Offering

TabulonMLPtr ModalAdditionalDaubs::costNow() const {
    const TypeRowPtr& rules = _room->bingoInfo()->bingoRoomSettings()->bingoRoomRules();
    // At least row 1 is asked for, so a rule of 0 selects the costs of 1. Without a row the cost
    // is made from an empty value, so callers still get an object.
    TypeRowPtr costs = TypeSelect::Select(RoomAdditionalDaubCosts, std::max(rules->getInt(RoomAdditionalDaubCosts), 1));
    return costs ? costs->getZML("cost_ml", static_cast<float>(_useCount)) : TabulonML::Make(Value());
}

void ModalAdditionalDaubs::setCostML() {
    // _cost is the price the player sees. shoot compares it with a fresh costNow before charging,
    // so the two must be set and shown together.
    _cost = costNow();
    _costDisplay->show(_cost);
}

// They rise and leave in their colours, and answer only in their place.
void ModalAdditionalDaubs::switchButtonsOff() {
    for (Button* button : {_useButton.get(), _skipButton.get(), _skipTextButton.get()})
        if (button) button->setEnabled(false);
}

void ModalAdditionalDaubs::setButtonsInteractable(bool interactable) {
    // Enabled either way; what changes is whether they rest. Buttons that the layout lacks are
    // passed over.
    for (Button* button : {_useButton.get(), _skipButton.get(), _skipTextButton.get()})
        if (button) button->setEnabled(true), button->setResting(!interactable);
}

void ModalAdditionalDaubs::setFills(float amount) {
    _buttonFill->setFillAmount(amount);
    _timeDownImage->setFillAmount(amount);
}

void ModalAdditionalDaubs::tapFire() {
    if (auto* offering = state<StateOffering>()) offering->shoot();
}

void ModalAdditionalDaubs::tapSkip() {
    // In StateRising this just notes the refusal and the state stays, so the second check finds
    // nothing and the tap is not handled twice.
    if (auto* rising = state<StateRising>()) rising->decline();
    if (auto* offering = state<StateOffering>()) offering->decline();
}

void ModalAdditionalDaubs::processInput() {
    // Acts as a tap on the skip button, and so just when that button would answer itself.
    if (_skipButton->running() && _skipButton->interactable()) tapSkip();
}

// Builds the shot for the cells chosen beforehand. The arrows take off together at _arrowInsert,
// while podium and bow start at 0.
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
        // Arrows are kept from shot to shot. After a first shot at 3 cells, one at 5 reuses those
        // 3 and makes 2 more. Cells without a view use none.
        if (next == _arrows.size()) _arrows.emplace_back(SharedMagicArrow::Make(&view->object(), _arrowStart.get()));
        Ref<SharedMagicArrow> arrow = _arrows[next++];
        if (!arrow) continue;
        // A reused arrow still has its former target, so it is aimed anew before it flies.
        arrow->initArrow(&view->object());
        sequence.insert(_arrowInsert, arrow->fireArrow(_arrowDuration));
    }
    return sequence;
}
