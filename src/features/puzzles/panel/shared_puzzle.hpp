#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "data/user/puzzle_pieces.hpp"
#include "engine/scene/component.hpp"

class Image;
class ModalPuzzleArea;
class MLDisplay;
class PuzzleRewardManager;
class SharedPuzzleOnly;

// A puzzle of the player's with all that there is to say about it. In the lobby only the picture and the count slide in
// from the right while new pieces arrive; in its dialog it tells the rest, too, and lets a finished puzzle be claimed.
class SharedPuzzle : public Component {
    REGISTERED_CLASS
public:
    static SharedPuzzle* Make(int32_t type);
    SharedPuzzle& make(int32_t type);
    void setParentModalReference(ModalPuzzleArea& dialog);

    void park();  // beside the screen
    // From there, when its picture is loaded: empty, it would only cover the shelf. Calls when it has arrived.
    void slideIn(Action callback);
    void slideOut(Action callback);  // and ends it

    // A piece from somewhere on the screen to its place; calls when it lies there.
    void flyIn(PuzzlePieces::Cell piece, Vec2 worldFrom, double delay, Action landed);
    void animateFlash(PuzzlePieces::Cell piece);
    void updateAmountText();  // one more was found
    int found() const { return _found; }

    SharedPuzzleOnly& sharedPuzzleOnly() const { return *_grid; }
    PuzzleRewardManager* puzzleRewardManager() const;
    MLDisplay* payout() const { return _payout.get(); }
    const TabulonRowPtr& puzzleRow() const { return _row; }
    ModalPuzzleArea* dialog() const { return _dialog.get(); }

private:
    void showDetails();
    void showNewPieces();
    void showTimeLeft();
    void light(PuzzlePieces::Cell piece);
    float parked() const;

    // Authored.
    Ref<Object> _puzzleHolder, _details, _lobbyAmount;
    Ref<SharedPuzzleOnly> _grid;
    Ref<Image> _flash;
    SoundClipPtr _pieceSound, _flashSound;
    TextLocalized _timeText, _nextText, _amountText, _aboutText;
    Ref<Label> _nameText;
    Ref<MLDisplay> _payout;

    TabulonRowPtr _row;
    int _found = 0;
    Ref<ModalPuzzleArea> _dialog;
};

// One piece on its way: the whole picture, cut out to its shape.
class SharedPuzzlePiece : public Component {
    REGISTERED_CLASS
public:
    static SharedPuzzlePiece* Make(int32_t row, int32_t column, const Value& sprite);

private:
    Ref<Image> _mask, _foreground;  // authored
};
