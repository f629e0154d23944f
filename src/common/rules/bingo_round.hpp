#pragma once

class ScheduledOperation;

// What the rest of the game asks about the round that is being played. Components of the bingo screen answer; elsewhere
// there are none: Context::Get<IBingoRound>().
class IBingoRound {
public:
    virtual ~IBingoRound() = default;
    virtual bool isRigged() const = 0;  // made to fit the player
    virtual bool riggedStoryChapterBingoGame() const = 0;
    virtual ScheduledOperation* liveOp() const = 0;  // the event that the room belongs to, or none
    virtual void returnCardsToPool() = 0;
};
