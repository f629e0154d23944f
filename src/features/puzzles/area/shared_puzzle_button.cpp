#include "common/audio/sound_player.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/puzzle_pieces.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/puzzles/area/modal_puzzle_area.hpp"
#include "framework/core/countdown.hpp"
#include "framework/states/mono_state_machine.hpp"
#include "framework/widgets/shared_popup_text.hpp"
#include "net/pipeline/server_time.hpp"

// The lobby's way to the puzzles: tells how much of a begun one is found, else how long the week still lasts, or from
// which level on there are any.
class SharedPuzzleButton : public MonoStateMachine {
    REGISTERED_CLASS
    static constexpr int32_t feature = Constants::FeatureUnlocks::PuzzlesId;

    class StateLocked;
    class StateUnlocked;

    void onStarted() override;
    void update();
    void showTimeLeft();
    void fetchPuzzle();
    void tapPuzzle();

    // Authored.
    Ref<Label> _levelReq, _textPuzzleTime;
    Ref<SharedPopupText> _lockedPopupText;

    bool _asked = false;  // and not again after a refusal, which the player has been told of
};
using PuzzleButton = SharedPuzzleButton;

const ClassInfo PuzzleButton::info("SharedPuzzleButton", &MonoStateMachine::info, makes<PuzzleButton>(),
                                   {field("_levelReq", &PuzzleButton::_levelReq),
                                    field("_lockedPopupText", &PuzzleButton::_lockedPopupText),
                                    field("_textPuzzleTime", &PuzzleButton::_textPuzzleTime)},
                                   {method("tapPuzzle", &PuzzleButton::tapPuzzle)});

class PuzzleButton::StateLocked : public StateOf<PuzzleButton> {
    void enter() override { _m->_levelReq->setText(std::to_string(Helpers::getFeatureLevelReq(feature))); }
};
class PuzzleButton::StateUnlocked : public MonoState {};

void PuzzleButton::onStarted() {
    constexpr int32_t hidesPuzzle = 446;
    MonoStateMachine::onStarted();
    if (Helpers::settingInt(hidesPuzzle) == 1) return object().setActive(false);
    eachSecond(this, [this] { update(); });
}

void PuzzleButton::update() {
    bool open = Helpers::IsFeatureUnlocked(feature);
    if (!open && !state<StateLocked>()) toState<StateLocked>();
    if (open && !state<StateUnlocked>()) toState<StateUnlocked>();
    if (open) showTimeLeft();
}

void PuzzleButton::showTimeLeft() {
    const TabulonRowPtr& puzzle = Game::Me()->puzzle();
    int32_t left = puzzle ? puzzle->getInt("end_time") - ServerTime::Now() : -1;
    if (left < 0) return fetchPuzzle();
    int found = PuzzlePieces(puzzle->getString("progress")).count();
    bool begun = found > 0 && !puzzle->getBool("completed");
    _textPuzzleTime->setText(begun ? StringLocalized("progress_of", {found, PuzzlePieces::total}).value()
                                   : Helpers::TimeToHuman(left));
}

void PuzzleButton::fetchPuzzle() {
    constexpr double pause = 5;
    if (std::exchange(_asked, true)) return;
    Game::Me()->activePuzzleGet(
        whileAlive(this, [this](const TabulonRowPtr&) { afterSeconds(pause, [this] { _asked = false; }); }));
}

void PuzzleButton::tapPuzzle() {
    if (state<StateUnlocked>()) return ModalPuzzleArea::Make();
    SoundPlayer::PlaySound("effects/tap-locked");
    _lockedPopupText->animateScrollUpAndFade(
        {StringLocalized("feature_puzzles").value(), Helpers::getFeatureLevelReq(feature)});
}
