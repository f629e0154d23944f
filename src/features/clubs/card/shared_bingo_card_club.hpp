#pragma once

#include "engine/draw/canvas_group.hpp"
#include "engine/motion/sequence.hpp"
#include "features/clubs/card/active_club_card_cell.hpp"

class IBingoCard;

// The club's card on the screen. A blank one can lie over it while a new one is dealt.
class SharedBingoCardClub : public Component {
    REGISTERED_CLASS
public:
    struct CardColumn {
        std::vector<Ref<ActiveClubCardCell>> _listCells;  // from top to bottom
    };

    // The card must outlive the view, or the next init. A cell that shows the same number daubed already stays.
    void init(IBingoCard& card);
    ActiveClubCardCell* getCellTransform(char letter, int32_t number) const;  // or none
    const std::vector<CardColumn>& listCardColumns() const { return _listCardColumns; }
    std::vector<ActiveClubCardCell*> cells() const;  // column by column

    Sequence shakeCard();
    void enableResetCard();
    Sequence fadeEmptyCardOut();
    void disableButtons();  // but for those of daubed cells

private:
    void resetCard();

    // Authored.
    std::vector<CardColumn> _listCardColumns;
    Ref<Object> _emptyCard;
    Ref<CanvasGroup> _emptyCardCanvas;
    double _shakeDuration = 0.25;
};

template <>
struct ConvertType<SharedBingoCardClub::CardColumn> : ConvertStruct<SharedBingoCardClub::CardColumn> {};
