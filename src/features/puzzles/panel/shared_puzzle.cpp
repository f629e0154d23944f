#include "features/puzzles/panel/shared_puzzle.hpp"

#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/settings/logging.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "features/puzzles/area/modal_puzzle_area.hpp"
#include "features/puzzles/claims/puzzle_reward_manager.hpp"
#include "features/puzzles/panel/shared_puzzle_only.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/core/countdown.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo SharedPuzzle::info(
    "SharedPuzzle", &Component::info, makes<SharedPuzzle>(),
    {field("_puzzleHolder", &SharedPuzzle::_puzzleHolder), field("_details", &SharedPuzzle::_details),
     field("_lobbyAmount", &SharedPuzzle::_lobbyAmount), field("_grid", &SharedPuzzle::_grid),
     field("_flash", &SharedPuzzle::_flash), field("_pieceSound", &SharedPuzzle::_pieceSound),
     field("_flashSound", &SharedPuzzle::_flashSound), field("_timeText", &SharedPuzzle::_timeText),
     field("_nextText", &SharedPuzzle::_nextText), field("_amountText", &SharedPuzzle::_amountText),
     field("_nameText", &SharedPuzzle::_nameText), field("_aboutText", &SharedPuzzle::_aboutText),
     field("_payout", &SharedPuzzle::_payout)});
const ClassInfo SharedPuzzlePiece::info("SharedPuzzlePiece", &Component::info, makes<SharedPuzzlePiece>(),
                                        {field("_mask", &SharedPuzzlePiece::_mask),
                                         field("_foreground", &SharedPuzzlePiece::_foreground)});

SharedPuzzle* SharedPuzzle::Make(int32_t type) {
    auto* panel = Helpers::Create<SharedPuzzle>("shared/sharedPuzzle");
    return panel ? &panel->make(type) : nullptr;
}

SharedPuzzle& SharedPuzzle::make(int32_t type) {
    _row = (*Game::Me())["puzzles"]->getOrCreate(type);
    _grid->createPuzzle(type, *this);
    _found = PuzzlePieces(_row->getString("progress")).count();
    _amountText.apply({_found, PuzzlePieces::total});
    return *this;
}

PuzzleRewardManager* SharedPuzzle::puzzleRewardManager() const {
    return object().get<PuzzleRewardManager>();
}

void SharedPuzzle::updateAmountText() {
    _amountText.apply({++_found, PuzzlePieces::total});
}

// In its dialog

void SharedPuzzle::setParentModalReference(ModalPuzzleArea& dialog) {
    _dialog = &dialog;
    _details->setActive(true);
    _lobbyAmount->setActive(false);
    showDetails();
    eachSecond(this, [this] { showTimeLeft(); });
    _row->onUpdate.add(this, [this](TabulonRow*) { showNewPieces(); });
}

// Those that were still on their way when the dialog opened.
void SharedPuzzle::showNewPieces() {
    PuzzlePieces found(_row->getString("progress"));
    for (PuzzlePieces::Cell piece : PuzzlePieces::cells())
        if (found.has(piece) && _grid->attachPiece(piece.row, piece.column)) animateFlash(piece);
    puzzleRewardManager()->determineState();
    _dialog->showTitle(*_row);
}

void SharedPuzzle::showDetails() {
    TypeRowPtr picture = TypeSelect::Select("puzzles", _row->getInt("type"));
    if (!picture) return;
    int32_t level = _row->getInt("level");
    TypeRowPtr difficulty = picture->getRelationalTypeRow("difficulty_id", "puzzle_difficulty");
    _nameText->setText(picture->getString("name"));
    _aboutText.apply({difficulty ? difficulty->getString("name") : Text(), level});
    _payout->show(picture->getZML("payout", static_cast<float>(level - 1)));
}

void SharedPuzzle::showTimeLeft() {
    int32_t left = _row->getInt("end_time") - ServerTime::Now();
    if (left < 0) {
        for (TextLocalized* time : {&_timeText, &_nextText}) time->setKey("daily_reset");
        return;
    }
    _nextText.apply({Helpers::TimeToHuman(left)});
    if (_found > 0) return _timeText.setKey("puzzle_stays");  // until it is finished
    _timeText.apply({Helpers::TimeToHuman(left)});
}

// In the lobby

float SharedPuzzle::parked() const {
    return object().width() / 2 + CanvasManager::Padding().right + 100;
}

void SharedPuzzle::park() {
    object().setAnchor({1, 0.5f});
    object().setAnchoredPosition({parked(), 0});
}

void SharedPuzzle::slideIn(Action callback) {
    constexpr float fromEdge = 32;
    Helpers::BigDataLog(Helpers::Log_type::QA, "puzzle_pieces", "4");
    park();
    eachFrame([this, callback = std::move(callback)] {
        if (!_grid->loaded()) return true;
        Sequence(this)
            .append(tween::moveXTo(object(), -object().width() / 2 - fromEdge, 0.25).ease(Ease::OutCubic))
            .call(callback);
        return false;
    });
}

// A finished picture shines first, from corner to corner.
void SharedPuzzle::slideOut(Action callback) {
    constexpr double afterLastPiece = 0.4, step = 0.15;
    Sequence leaving(this);
    if (_found == PuzzlePieces::total)
        for (PuzzlePieces::Cell piece : PuzzlePieces::cells())
            leaving.insertCall(afterLastPiece + (piece.row + piece.column) * step, [this, piece] { light(piece); });
    leaving.wait(1)
        .append(tween::moveXTo(object(), parked(), 0.25).ease(Ease::InCubic))
        .call([this, callback = std::move(callback)] {
            object().destroy();
            callback();
        });
}

void SharedPuzzle::flyIn(PuzzlePieces::Cell piece, Vec2 worldFrom, double delay, Action landed) {
    constexpr double flight = 0.99;
    TypeRowPtr picture = TypeSelect::Select("puzzles", _row->getInt("type"));
    auto* flying = SharedPuzzlePiece::Make(piece.row, piece.column, picture->getRaw("sprite"));
    Object& cut = flying->object();
    cut.setParent(object().parent());
    cut.setSiblingIndex(object().siblingIndex() + 1);  // a dialog that opens meanwhile lies above it
    cut.setSize(_puzzleHolder->size());
    cut.setPivot({(static_cast<float>(piece.column) + 0.5f) / PuzzlePieces::columns,
                  1 - (static_cast<float>(piece.row) + 0.5f) / PuzzlePieces::rows});
    cut.setWorldPosition(worldFrom);
    cut.setActive(false);
    Vec2 place = _puzzleHolder->worldPosition();
    Sequence(flying)
        .wait(delay)
        .call([cut = Ref(&cut), sound = _pieceSound] {
            cut->setActive(true);
            if (sound) SoundPlayer::PlaySoundClip(sound);
        })
        .append(tween::moveWorldXTo(cut, place.x, flight).ease(Ease::InOutBack))
        .join(tween::moveWorldYTo(cut, place.y, flight).ease(Ease::InOutCubic))
        .join(tween::pivotTo(cut, {0.5f, 0.5f}, flight).ease(Ease::OutCubic))
        .call([self = Ref(this), cut = Ref(&cut), piece, landed = std::move(landed)] {
            cut->destroy();
            if (!self) return;
            self->_grid->attachPiece(piece.row, piece.column);
            self->animateFlash(piece);
            landed();
        });
}

void SharedPuzzle::animateFlash(PuzzlePieces::Cell piece) {
    if (_flashSound) SoundPlayer::PlaySoundClip(_flashSound);
    light(piece);
}

void SharedPuzzle::light(PuzzlePieces::Cell piece) {
    Object& light = _flash->object().copy(_flash->object().parent());
    light.get<Image>()->setPicture("puzzleMask/puzzle_" + piece.key());
    light.setActive(true);
    Sequence(this).append(tween::fadeTo(light, 0, 0.5).ease(Ease::Linear)).call([light = Ref(&light)] {
        light->destroy();
    });
}

SharedPuzzlePiece* SharedPuzzlePiece::Make(int32_t row, int32_t column, const Value& sprite) {
    auto* piece = Helpers::Create<SharedPuzzlePiece>("shared/sharedPuzzlePiece");
    piece->_mask->setPicture("puzzleMask/puzzle_" + PuzzlePieces::Cell{row, column}.key());
    Helpers::SetContent(piece->_foreground.get(), sprite);
    return piece;
}
