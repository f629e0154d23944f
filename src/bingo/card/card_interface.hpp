#pragma once

#include "base/life/event.hpp"

class BingoCardCell;

// A card as its view and its cells see it: one of a round, or the card that a club shares.
class IBingoCard : public Tracked {
public:
    enum class BingoStatus { NoBingo, ReadyBingo, HasBingo };
    enum class BingoReason { InstantWin, Regular, InstantWinAndRegular, Blackout };

    Event<IBingoCard&, BingoStatus, BingoReason, int32_t> onBingoStatusChange;  // with the points of a granted bingo

    virtual int32_t bingoRank() const = 0;
    virtual int32_t bingoXp() const = 0;
    virtual BingoStatus bingoStatus() const = 0;
    virtual bool playerActive() const = 0;  // it belongs to the one who plays this round on this device
    virtual BingoCardCell& cellAt(char letter, int row) = 0;

    virtual void hidePrize(int32_t prizeTypeId) = 0;
    virtual void freeDaub() = 0;
    virtual void wasDaubbed(BingoCardCell& cell) = 0;  // by the cell, at once
    virtual void dispose() = 0;
    virtual void addUpXp(int32_t xp) = 0;
};
