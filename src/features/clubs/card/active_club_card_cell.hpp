#pragma once

#include "bingo/card/bingo_card_cell.hpp"
#include "engine/scene/object.hpp"

class Button;
class Label;
class SharedAvatarRound;

// A cell of the club's card: its number, or who called it. A tap on him opens his profile.
class ActiveClubCardCell : public Component {
    REGISTERED_CLASS
public:
    // Shows another cell. Who is to be seen already stays, when it is the same number.
    void setCell(BingoCardCell& cell);
    void becomeDaubed(BingoCardCell::Reason reason);
    void celDaubStatusChanged(BingoCardCell& cell, BingoCardCell::DaubStatus status, BingoCardCell::Reason reason);

    BingoCardCell* cell() const { return _cell.get(); }
    Object* daubArt() const { return _daubArt.get(); }
    Object* avatar() const { return _daubArt ? _daubArt->childAt(0) : nullptr; }  // of who called it, or none

private:
    void onStarted() override;
    void tapDauber();

    // Authored.
    Ref<Object> _daubArt;
    Ref<Object> _lit;  // behind a number that was called
    Ref<Label> _number;

    Ref<BingoCardCell> _cell;
    int32_t _shown = 0;  // its number
    ScopedConnection _following;
    Ref<SharedAvatarRound> _dauber;
};
