#pragma once

#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class SharedPuzzle;

// The dialog of the player's puzzle: the picture, what it pays and how long it stays, and the way into the puzzle book.
// When the week is over, or a puzzle of an earlier week was claimed, it asks which one he has now.
class ModalPuzzleArea : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make();
    void make() override;
    void processInput() override { tapClose(); }
    void tapClose();  // not while a picture flies into the book

    void tapBook();
    void updateWayOut();
    void puzzleClaimed();
    void showTitle(const TabulonRow& puzzle);
    void updateCompletedCount();

private:
    class StateLoading;
    class StateReady;

    void fetchPuzzle();
    void setup(const TabulonRowPtr& puzzle);
    void refreshWhenOver();
    bool isClaiming() const;  // until the picture has arrived in the book

    // Authored.
    Ref<Object> _puzzleHolder;
    Ref<Button> _closeButton;
    Ref<Label> _completedText, _piecesText;
    TextLocalized _title;

    Ref<SharedPuzzle> _sharedPuzzle;
};
