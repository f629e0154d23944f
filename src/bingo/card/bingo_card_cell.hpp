#pragma once

#include "bingo/caller/ball.hpp"
#include "bingo/card/card_interface.hpp"
#include "bingo/card/card_item.hpp"
#include "bingo/room/views.hpp"
#include "bingo/score/scoring_event.hpp"

class ActiveBingoCardCell;
class BingoCard;

// One of a card's 25 cells: its number, whether it is daubed, and the prize that lies on it. Every daub of the game
// enters through requestDaub. The card owns its cells; the middle one is free, and daubed from the start.
class BingoCardCell : public Tracked {
public:
    enum class DaubStatus { Daubbed, NotDaubbed };
    enum class Reason { Called, PowerUpFree, Club, Free, Streak };  // only the first needs its ball

    BingoCardCell(IBingoCard& card, char letter, int32_t number, int row, Value cellData = {});

    // A daub of a cell without a prize, or with NotDaubbed a wrong tap that has cost points.
    Event<BingoCardCell&, DaubStatus, Reason> onDaubRequested;
    Event<BingoCardCell&, CardItem&> onPrizeAdded;
    Event<BingoCardCell&, CardItem&, DaubStatus, Reason> onPrizeClaimed;  // a daub of a cell with one
    Event<> onCardItemClaimed;

    char letter() const { return _letter; }
    int32_t number() const { return _number; }
    int column() const { return _column; }
    int row() const { return _row; }
    CalledBall ball() const { return {_letter, _number}; }
    bool isCorner() const { return _column % (bingo::side - 1) == 0 && _row % (bingo::side - 1) == 0; }
    bool isFreeCell() const { return _column == bingo::middle && _row == bingo::middle; }
    BingoCard* card() const;                             // none on a club's card
    const Value& cellData() const { return _cellData; }  // a rigged card's hints: "prize", "daub"

    bool called() const;              // he can daub it himself
    bool requestDaub(Reason reason);  // true when it was daubed now
    DaubStatus daubStatus() const { return _daubStatus; }
    bool daubed() const { return _daubStatus == DaubStatus::Daubbed; }
    bool flag() const { return _flag; }  // daubed, and on a card of the local player
    Reason reason() const { return _reason; }
    const ScoringEvent& daubScoringEvent() const { return _daubScoringEvent; }

    void hidePrize(int32_t prizeTypeId);
    int32_t prize() const { return _prize; }  // one of Constants::CellPrizes, or 0
    const CardItemPtr& cardItem() const { return _cardItem; }

    void setActiveCell(Ref<ICellView> view) { _activeCell = std::move(view); }
    template <class View = ActiveBingoCardCell>
    View* activeCell() const {
        return dynamic_cast<View*>(_activeCell.get());
    }

private:
    bool mayDaub(Reason reason) const;
    void refuseDaub(Reason reason);
    CardItemPtr createItem(int32_t prizeTypeId);
    void claimPrize(Reason reason);
    void tally();
    void gotDoubleXp();
    void gotDoublePayout();
    void useUp(int32_t prizeTypeId);

    IBingoCard& _card;
    char _letter;
    int32_t _number;
    int _column, _row;
    DaubStatus _daubStatus = DaubStatus::NotDaubbed;
    Reason _reason = Reason::Called;
    bool _flag = false;
    int32_t _prize = 0;
    CardItemPtr _cardItem;
    Value _cellData;
    Ref<ICellView> _activeCell;
    ScoringEvent _daubScoringEvent;
};
