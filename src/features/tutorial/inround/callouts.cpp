/*
 * Two hidden dialogs that wait for something on the player's cards, stop the ball calling, say a
 * line and let the balls go on. Both listen to the cards from make until close, and both need a
 * round, or make throws. The bingo callout counts bingos until its number comes up, and goes on
 * through afterSet. The item callout speaks at the first find and then runs by itself, from the
 * line to its own close.
 */
#include "features/tutorial/inround/callouts.hpp"

#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/localization/string_localized.hpp"
#include "common/templates/templates.hpp"
#include "engine/ui/button.hpp"
#include "features/tutorial/dialog/shared_tutorial_dialog.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/context.hpp"

using BingoCallout = ModalBingoCallout;
using ItemCallout = ModalItemCallout;

const ClassInfo BingoCallout::info(
    "ModalBingoCallout", &MonoModal::info, makes<BingoCallout>(),
    {field("_dialogObject", &BingoCallout::_dialogObject), field("_speakerId", &BingoCallout::_speakerId),
     field("_localizationKey", &BingoCallout::_localizationKey), field("_delay", &BingoCallout::_delay),
     field("_tutorialTrackingName", &BingoCallout::_tutorialTrackingName),
     field("_animationBlocker", &BingoCallout::_animationBlocker),
     field("_disableUntilStart", &BingoCallout::_disableUntilStart),
     field("_bingoNumCallout", &BingoCallout::_bingoNumCallout),
     field("_buttonContinue", &BingoCallout::_buttonContinue), field("_exitWaitTime", &BingoCallout::_exitWaitTime),
     field("_exitDefault", &BingoCallout::_exitDefault)},
    {method("afterSet", &BingoCallout::afterSet)}, {function("tutorialCreate", &BingoCallout::tutorialCreate)});
const ClassInfo ItemCallout::info("ModalItemCallout", &MonoModal::info, makes<ItemCallout>(),
                                  {field("_dialogObject", &ItemCallout::_dialogObject),
                                   field("_localizationKey", &ItemCallout::_localizationKey),
                                   field("_delay", &ItemCallout::_delay),
                                   field("_disableUntilStart", &ItemCallout::_disableUntilStart)},
                                  {}, {function("tutorialCreate", &ItemCallout::tutorialCreate)});

namespace {
const DialogSample bingoCallout("modal_first_bingo", nullptr), itemCallout("modal_first_item", nullptr);

// While it waits it is no open dialog: nothing is held up by it, and the back key passes it by.
template <class T>
MonoModal::Step<T> waiting(MonoModal::Step<T> initialization) {
    return [initialization = std::move(initialization)](T& callout) {
        // Comes before the caller's step, which may be empty, as it is from tutorialCreate.
        callout.setPartOfScreen();
        if (initialization) initialization(callout);
    };
}

// For parts that a template may leave out: a missing one is passed over.
void setShown(const Ref<Object>& part, bool shown) {
    if (part) part->setActive(shown);
}
}  // namespace

// After a bingo

void BingoCallout::Make(Step<BingoCallout> initialization, const Text& key) {
    MonoModal::Make<BingoCallout>(waiting<BingoCallout>(std::move(initialization)), key);
}

void BingoCallout::tutorialCreate(int32_t id) {
    Make({}, Helpers::GetPrefabKey(id));
}

void BingoCallout::onCreated() {
    MonoModal::onCreated();
    // Hidden in any case, even if the dialog itself is to be seen from the start, since it would
    // lie over the cards during play.
    setShown(_animationBlocker, false);
    if (!_disableUntilStart) return;
    _dialogObject->object().setActive(false);
    setShown(_buttonContinue, false);
}

void BingoCallout::make() {
    MonoModal::make();
    _activeCards = Context::Get<ActiveCards>();
    _ballCaller = Context::Get<BingoBallCaller>();
    if (!_activeCards || !_ballCaller) throw GameError("a callout needs a round");
    for (BingoCard* card : _activeCards->bingoCards()) card->onBingoStatusChange.add(this, &BingoCallout::checkBingo);
    // When the words do not leave by themselves, the first tap on the tap screen switches that
    // screen off, so that it no longer lies in the way. The handler holds just the screen and does
    // not need the callout.
    if (Button* tapScreen = _exitDefault ? nullptr : _dialogObject->tapScreen())
        tapScreen->onTap.add(this, [screen = Ref(&tapScreen->object())] { setShown(screen, false); });
}

void BingoCallout::onStarted() {
    MonoModal::onStarted();
    _scoreKeeping = Context::Get<ScoreKeeping>();
    _ender = Context::Get<BingoEnder>();
    // After the last ball a bingo no longer starts the callout: there is no calling left to stop.
    if (_ender) _ender->outOfBalls.add(this, [this] { _gameEnded = true; });
}

// The total already holds the other bingos of the same ball.
void BingoCallout::checkBingo(IBingoCard&, IBingoCard::BingoStatus status, IBingoCard::BingoReason, int32_t) {
    if (status != IBingoCard::BingoStatus::HasBingo || _gameEnded) return;
    // Compares before it counts. With _bingoNumCallout at 1 the first bingo finds 0 == 0 and
    // speaks. If the same ball brought two, the total is then 2 already, so the second one finds 2
    // and does not speak again.
    if (_bingosAquired == _bingoNumCallout - 1) {
        setShown(_animationBlocker, true);
        // The balls stop at once, not after the delay, so that none is called during the
        // celebration. animateAndResume starts them again.
        _ballCaller->pauseBallCalling();
        afterSeconds(_delay, [this] { speak(); });
    }
    // Without score keeping it counts the bingos one by one.
    _bingosAquired = _scoreKeeping ? _scoreKeeping->bingoTotal() : _bingosAquired + 1;
}

void BingoCallout::speak() {
    _dialogObject->object().setActive(true);
    _dialogObject->intro({});
    // The button to go on appears when the line has been played. By then the callout may be gone,
    // hence whileAlive.
    _dialogObject->play(std::to_string(_speakerId), StringLocalized(_localizationKey).value(),
                        whileAlive(this, [this] { setShown(_buttonContinue, true); }), {}, nullptr, nullptr);
    if (!_exitDefault) return;
    // The time runs from the start of the line, not from its end, so it has to cover the speaking,
    // too.
    afterSeconds(_exitWaitTime, [this] {
        if (_dialogObject) _dialogObject->animateOut();
    });
}

void BingoCallout::afterSet() {
    animateAndResume();
    // Hidden again, so that it cannot be tapped a second time while the dialog moves out.
    setShown(_buttonContinue, false);
}

void BingoCallout::animateAndResume() {
    setShown(_animationBlocker, false);
    if (_dialogObject) _dialogObject->animateOut();
    if (_ballCaller) _ballCaller->resumeBallCalling();
}

void BingoCallout::close() {
    // The cards outlast the callout and would otherwise go on calling it. There are none if it
    // closes before make has found them.
    if (_activeCards)
        for (BingoCard* card : _activeCards->bingoCards()) card->onBingoStatusChange.removeAll(this);
    MonoModal::close();
}

// After a find

void ItemCallout::Make(Step<ItemCallout> initialization, const Text& key) {
    MonoModal::Make<ItemCallout>(waiting<ItemCallout>(std::move(initialization)), key);
}

void ItemCallout::tutorialCreate(int32_t id) {
    Make({}, Helpers::GetPrefabKey(id));
}

void ItemCallout::onCreated() {
    MonoModal::onCreated();
    if (_disableUntilStart) _dialogObject->object().setActive(false);
}

void ItemCallout::make() {
    MonoModal::make();
    _activeCards = Context::Get<ActiveCards>();
    _bingoBallCaller = Context::Get<BingoBallCaller>();
    if (!_activeCards || !_bingoBallCaller) throw GameError("a callout needs a round");
    for (BingoCard* card : _activeCards->bingoCards())
        for (BingoCardCell* cell : card->allCells()) cell->onCardItemClaimed.add(this, &ItemCallout::onCardItemClaimed);
}

void ItemCallout::onCardItemClaimed() {
    // Set at the first find and not reset. Later finds return before the pause, so the one pause
    // here is met by the one resume in animateAndDestroy.
    if (std::exchange(_spoke, true)) return;
    _bingoBallCaller->pauseBallCalling();
    _dialogObject->object().setActive(true);
    _dialogObject->intro({});
    // afterSet runs once the line has been played, and not at all if the callout has gone by then.
    _dialogObject->play("1", StringLocalized(_localizationKey).value(), whileAlive(this, [this] { afterSet(); }), {},
                        nullptr, nullptr);
}

void ItemCallout::afterSet() {
    // The time for reading starts after the line. With a _delay of 2 the dialog begins to leave 2
    // seconds after it, and the callout closes at 3.
    afterSeconds(_delay, [this] { animateAndDestroy(); });
}

void ItemCallout::animateAndDestroy() {
    if (_dialogObject) _dialogObject->animateOut();
    // The balls go on as soon as the dialog starts to leave; they do not wait for the close.
    if (_bingoBallCaller) _bingoBallCaller->resumeBallCalling();
    // Leaves the dialog a second to move out, as closing at once would cut that short.
    afterSeconds(1, [this] { close(); });
}

void ItemCallout::close() {
    // Undoes what make added, cell by cell.
    if (_activeCards)
        for (BingoCard* card : _activeCards->bingoCards())
            for (BingoCardCell* cell : card->allCells()) cell->onCardItemClaimed.removeAll(this);
    MonoModal::close();
}
