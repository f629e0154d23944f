#pragma once

#include "bingo/card/bingo_card.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"

class ModalBingoRoom;

// The one bridge from a round to its views, on the bingo screen. It listens to the balls, the cards and their cells,
// and has the views show what has happened; it also opens the room, and says when play may begin. In the round it
// only puts on the player's glasses and starts the show that deals a streak's gifts. All that it starts ends with it.
class BingoHallAnimator : public Component, public IPregameView {
    REGISTERED_CLASS
public:
    // For what follows a round.
    Sequence animatePostGame(Action doNext);
    void setPostAnimationCallback(Action doNext);
    Sequence animateBingoCardsForTally();
    Sequence animateBingoCardsToLeft();
    Sequence animateBingoCardsOutro();

private:
    using DaubStatus = BingoCardCell::DaubStatus;
    using Reason = BingoCardCell::Reason;
    using BingoReason = IBingoCard::BingoReason;
    enum class Trail { No, Yes };
    struct PrizeAnim {
        CardItemPtr item;
        Ref<BingoCardCell> cell;
    };
    struct Wave {
        int32_t prizeId;
        std::vector<PrizeAnim> prizes;
    };

    void onCreated() override;
    void addBingoCardListeners();
    void handleBallCalled(const CalledBall& ball);
    void followGlasses();
    void putGlassesOn();
    void handleDaubStatusChanged(BingoCardCell& cell, DaubStatus status, Reason reason);
    void handleGotBingo(BingoCard& card, const BingoCard::Cells& cells, BingoReason reason, const ScoringEvent& score);
    void handlePrizeAdded(BingoCardCell& cell, CardItem& item);
    void handlePrizeClaimed(BingoCardCell& cell, CardItem& item, DaubStatus status, Reason reason);

    void animatePreGame();
    void playLesson(const Action& andThen);
    Sequence animatePregamePrizesIn();
    Sequence animatePrizeIn(const PrizeAnim& prize, Trail trail);
    void animateBingo(BingoCard& card, const BingoCard::Cells& cells, BingoReason reason, int32_t points);
    Sequence trailToCell(ActiveBingoCardCell& cell);

    // Authored.
    float _pregameItemWaveDelay = 0.4f;

    Ref<ModalBingoRoom> _bingoRoomModal;
    std::vector<Wave> _pregamePrizes;  // in the order in which their kinds were first laid
    ScopedConnection _cardsCreated;
};
