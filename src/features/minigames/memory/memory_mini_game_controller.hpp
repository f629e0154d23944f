#pragma once

#include <cstdint>
#include <vector>

#include "framework/states/state_machine.hpp"

// A card of Pairs, as the rules know it.
class MemoryCard {
public:
    virtual ~MemoryCard() = default;
    virtual int32_t cardNum() const = 0;  // two of one number are a pair
    virtual bool matched() const = 0;
    virtual void tryFlip(Action callback = {}) = 0;
    virtual void lockCard(bool lock) = 0;
    virtual void setCardMatched(bool playSound) = 0;
};

// What the rules ask of the table on which the cards lie. Its callbacks end with it.
class MemoryTable {
public:
    virtual ~MemoryTable() = default;
    virtual void startTitleAnim(Action callback) = 0;
    virtual void playIncorrectFeedback(Action callback) = 0;  // when both cards were seen long enough
    virtual int32_t decreaseLifeCount() = 0;
    virtual void pairFound() = 0;
    virtual void setGameOver(bool won) = 0;
};

// The rules of Pairs: two cards a try, and three mistakes. Pairs that were found stay won, also in a lost game.
class MemoryMiniGameController : public StateMachine {
public:
    explicit MemoryMiniGameController(MemoryTable& table) : _gameWindow(table) {}

    void start(int32_t pairs);
    void setCard(const Ref<MemoryCard>& card);  // was tapped

    bool canSelect() const { return _canSelect; }
    int32_t livesRemaining() const { return _livesRemaining; }
    const std::vector<int32_t>& matchesMade() const { return _matchesMade; }  // their numbers, as they were found

    class StateTitle;
    class StateBase;
    class StateOneCard;
    class StateSecondCard;
    class StateCorrect;
    class StateIncorrect;
    class StateExit;

private:
    void startBaseState();
    void compareCards();

    MemoryTable& _gameWindow;
    Ref<MemoryCard> _cardSelected1, _cardSelected2;
    std::vector<Ref<MemoryCard>> _earlyPicks;  // by who knows the next pair, and taps while the last card still turns
    bool _canSelect = true;
    int32_t _livesRemaining = 3;
    int32_t _cardsLeft = 0;
    std::vector<int32_t> _matchesMade;
};
