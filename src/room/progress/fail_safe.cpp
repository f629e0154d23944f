/*
 * Holds back the end of a round when the balls run out while there are still missed cells, and
 * leads the player through them. handleOutOfBalls() collects the cells and pauses the end, a
 * bubble speaks, and animateOutDialog() starts a loop of setTap(), pointAtNext() and pointAt()
 * that takes one cell at a time from _targets. When none is left, continueGame() gives back the
 * pause and ends the game. The two progress bars build on this and add a fill for balls or bingos.
 */
#include "room/progress/fail_safe.hpp"

#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/score/score_keeping.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/tutorial/dialog/shared_tutorial_dialog.hpp"
#include "framework/screens/context.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/card/bingo_card_placer.hpp"
#include "room/card/shared_bingo_card.hpp"

const ClassInfo SharedBingoRoomFailSafe::info(
    "SharedBingoRoomFailSafe", &Component::info, makes<SharedBingoRoomFailSafe>(),
    {field("_pauseForItems", &SharedBingoRoomFailSafe::_pauseForItems),
     field("_hidePromptUntilStart", &SharedBingoRoomFailSafe::_hidePromptUntilStart),
     field("_bubble", &SharedBingoRoomFailSafe::_bubble), field("_blocker", &SharedBingoRoomFailSafe::_blocker),
     field("_pointer", &SharedBingoRoomFailSafe::_pointer),
     field("_continueButton", &SharedBingoRoomFailSafe::_continueButton),
     field("_dialogText", &SharedBingoRoomFailSafe::_dialogText),
     field("_dialogUserData", &SharedBingoRoomFailSafe::_dialogUserData)},
    {method("animateOutDialog", &SharedBingoRoomFailSafe::animateOutDialog),
     method("disableHighlights", &SharedBingoRoomFailSafe::disableHighlights)});
const ClassInfo SharedBingoRoomBallProgress::info("SharedBingoRoomBallProgress", &SharedBingoRoomFailSafe::info,
                                                  makes<SharedBingoRoomBallProgress>(),
                                                  {field("_progressFill",
                                                         &SharedBingoRoomBallProgress::_progressFill)});
const ClassInfo SharedBingoRoomBingoProgress::info(
    "SharedBingoRoomBingoProgress", &SharedBingoRoomFailSafe::info, makes<SharedBingoRoomBingoProgress>(),
    {field("_progressFill", &SharedBingoRoomBingoProgress::_progressFill),
     field("_bingosNeeded", &SharedBingoRoomBingoProgress::_bingosNeeded)});

namespace {
// One slot each per world. The first bar created takes it, and a later one leaves it alone while
// it is filled.
const PerWorld<Ref<SharedBingoRoomBallProgress>> ballBar;
const PerWorld<Ref<SharedBingoRoomBingoProgress>> bingoBar;

void setActive(const Ref<Object>& object, bool active) {
    if (object) object->setActive(active);
}
}  // namespace

void SharedBingoRoomFailSafe::onCreated() {
    _information = Context::Get<BingoInformation>();
    _ender = Context::Get<BingoEnder>();
    if (!_hidePromptUntilStart) return;
    for (const Ref<Object>& part : {_blocker, _pointer, _continueButton}) setActive(part, false);
}

// The rest relies on _ender, so without one nothing is connected.
void SharedBingoRoomFailSafe::onStarted() {
    if (_ender) setUp();
}

void SharedBingoRoomFailSafe::setUp() {
    // Without this flag the round ends as usual, and a derived bar only shows progress.
    if (!_pauseForItems) return;
    _outOfBalls = Context::Get<BingoState>()->onOutOfBalls.add(this, &SharedBingoRoomFailSafe::handleOutOfBalls);
    _ender->onContinue.add(this, [this] { setCellsTakeTaps(true); });
    // A completed mission ends the game by itself, so running out of balls must no longer pause
    // it.
    if (auto* mission = SharedBingoRoomBingoProgress::Instance())
        mission->missionComplete.add(this, [this] { _outOfBalls.disconnect(); });
}

void SharedBingoRoomFailSafe::setCellsTakeTaps(bool take) {
    // Cells without a view or a daub button are passed over.
    for (BingoCardCell* cell : _information->allCells())
        if (auto* view = cell->activeCell(); view && view->daubButton()) view->daubButton()->setEnabled(take);
}

void SharedBingoRoomFailSafe::disableHighlights() {
    for (BingoCardCell* cell : _information->allCells())
        if (auto* view = cell->activeCell()) view->disableHighlight();
}

void SharedBingoRoomFailSafe::handleOutOfBalls() {
    for (BingoCardCell* cell : _information->missedCells())
        if (auto* view = cell->activeCell(); view && view->daubButton()) _targets.push_back(view);
    // Nothing was missed, so the end is not paused and no dialog comes.
    if (_targets.empty()) return;
    // All cells are locked first; pointAt() later opens just the one whose turn it is.
    setCellsTakeTaps(false);
    for (const Ref<ActiveBingoCardCell>& target : _targets) target->setHighlight();
    // The pause lasts until the returned action is called, which continueGame() does.
    _releaseEnd = _ender->pauseGameEnd();
    showDialog();
}

// The bubble goes when it has spoken, so each run-out gets a new one.
void SharedBingoRoomFailSafe::showDialog() {
    constexpr const char* speaker = "1";
    setActive(_blocker, true);
    List values;
    // The authored column names pick values from the player's row, in order, to fill the places in
    // the text.
    for (const Text& column : _dialogUserData) values.add(Game::Me()->defaultRow()->getString(column));
    Object& bubble = _bubble->copy(&object());
    bubble.setActive(true);
    _dialog = bubble.get<SharedTutorialDialog>();
    _dialog->play(speaker, StringLocalized(_dialogText, values).value(), {}, {}, nullptr, nullptr);
    setActive(_continueButton, true);
    // The bubble was just added under this object, so the button has to be brought in front again.
    _continueButton->toFront();
}

// Registered by name, so it can be called from outside the code. The first cell's turn begins
// without waiting for the bubble to leave.
void SharedBingoRoomFailSafe::animateOutDialog() {
    setActive(_continueButton, false);
    setActive(_blocker, false);
    if (_dialog) _dialog->animateOut();
    setTap();
}

// A power-up that is about to fire may daub the next one itself.
void SharedBingoRoomFailSafe::setTap() {
    // One step of the loop: hides the pointer, then ends the game if no target is left. If a
    // power-up is about to daub, it gets 2 s first, and pointAtNext() then skips the cell if it
    // was taken.
    setActive(_pointer, false);
    if (_targets.empty()) return continueGame();
    if (!Context::Get<ActiveCards>()->player().powerUpManager()->nextDaubPowerUp()) return pointAtNext();
    afterSeconds(2, [this] { pointAtNext(); });
}

void SharedBingoRoomFailSafe::pointAtNext() {
    constexpr double turning = 0.3;
    // Held by a Ref of its own, since the queue lets go of it on the next line.
    Ref<ActiveBingoCardCell> target = _targets.front();
    _targets.pop_front();
    // A cell that is gone or already daubed is skipped. Each pass removes one target, so going
    // back to setTap() comes to an end.
    if (!target || !target->cell() || target->cell()->daubed()) return setTap();

    auto* placer = target->object().getAbove<BingoCardPlacer>();
    if (!placer || !placer->isInvisible(*target->parentCard())) return pointAt(*target);
    // The card is on a page out of sight: turn to it and point once the 0.3 s are over. The target
    // is tested again then, as it may have gone meanwhile.
    placer->doChangePage();
    afterSeconds(turning, [this, target] { target ? pointAt(*target) : setTap(); });
}

void SharedBingoRoomFailSafe::pointAt(ActiveBingoCardCell& target) {
    // Only this button is opened; it is closed again as soon as the cell is taken.
    Ref<Button> button = target.daubButton();
    _pointer->setWorldPosition(button->object().worldRect().centre());
    _pointer->setActive(true);
    button->setEnabled(true);
    // The cell's own events, since a power-up can still take it from under the finger.
    Action daubed = once(whileAlive(this, [this, button] {
        if (button) button->setEnabled(false);
        // The next step waits a frame, so that the others who listen to this event are done first.
        nextFrame([this] { setTap(); });
    }));
    // One daub can raise both events. once() lets only the first through; otherwise the loop would
    // advance twice and leave out a cell.
    target.cell()->onDaubRequested.add(this, [daubed](auto&&...) { daubed(); });
    target.cell()->onPrizeClaimed.add(this, [daubed](auto&&...) { daubed(); });
}

// The cards' views will serve another round.
void SharedBingoRoomFailSafe::continueGame() {
    setCellsTakeTaps(true);
    // Emptied before it is called, so the pause is given back only once, and before gameEnd() is
    // asked for.
    if (Action release = std::exchange(_releaseEnd, {})) release();
    if (_ender) _ender->gameEnd();
}

// Balls

SharedBingoRoomBallProgress* SharedBingoRoomBallProgress::Instance() {
    return ballBar->get();
}

void SharedBingoRoomBallProgress::onCreated() {
    SharedBingoRoomFailSafe::onCreated();
    if (!*ballBar) *ballBar = this;
}

// The base goes first and may connect nothing; the fill follows the called balls either way.
void SharedBingoRoomBallProgress::setUp() {
    SharedBingoRoomFailSafe::setUp();
    _progressFill->setFillAmount(0);
    _ender->onBallCalled.add(this,
                             [this](int32_t) { tween::fillTo(_progressFill, _ender->getPercentProgress(), 0.5); });
}

// Jumps to the present share, without the half-second tween that a called ball gets.
void SharedBingoRoomBallProgress::forceUpdateBallProgress() {
    if (_ender) _progressFill->setFillAmount(_ender->getPercentProgress());
}

// Bingos

SharedBingoRoomBingoProgress* SharedBingoRoomBingoProgress::Instance() {
    return bingoBar->get();
}

void SharedBingoRoomBingoProgress::onCreated() {
    SharedBingoRoomFailSafe::onCreated();
    if (!*bingoBar) *bingoBar = this;
}

// Replaces the base's start: setUp() waits until the round is being played. The connection is cut
// at that point, since entering the playing state again would otherwise subscribe to everything
// twice.
void SharedBingoRoomBingoProgress::onStarted() {
    auto* round = Context::Get<BingoState>();
    if (!round) return;
    _progressFill->setFillAmount(0);
    _waitingForPlay = round->onStateChanged.add(this, [this](MonoState* state, MonoState*) {
        if (!dynamic_cast<BingoState::StatePlaying*>(state)) return;
        _waitingForPlay.disconnect();
        setUp();
    });
}

void SharedBingoRoomBingoProgress::setUp() {
    SharedBingoRoomFailSafe::setUp();
    for (BingoCard* card : Context::Get<ActiveCards>()->bingoCards())
        card->onBingoStatusChange.add(
            this, [this](IBingoCard&, IBingoCard::BingoStatus status, IBingoCard::BingoReason, int32_t) {
                if (status == IBingoCard::BingoStatus::HasBingo) countBingos();
            });
}

void SharedBingoRoomBingoProgress::countBingos() {
    // The total is read afresh, not counted up, so several bingos at once come out right.
    int32_t before = std::exchange(_currentBingos, Context::Get<ScoreKeeping>()->bingoTotal());
    // With 3 needed, 2 bingos fill about 0.67 of the bar. The max avoids dividing by 0.
    tween::fillTo(_progressFill, static_cast<float>(_currentBingos) / static_cast<float>(std::max(_bingosNeeded, 1)),
                  0.5);
    // Passes only when the goal is crossed. With 3 needed, going from 2 to 4 completes the
    // mission; going from 4 to 5 does nothing more.
    if (_currentBingos < _bingosNeeded || before >= _bingosNeeded) return;
    missionComplete();
    // The full bar stays in view for 4 s before the game ends.
    afterSeconds(4, [this] { _ender->gameEnd(); });
}
