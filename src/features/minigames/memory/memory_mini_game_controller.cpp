#include "features/minigames/memory/memory_mini_game_controller.hpp"

using Pairs = MemoryMiniGameController;

class Pairs::StateTitle : public StateOf<Pairs> {
    void enter() override {
        _m->_gameWindow.startTitleAnim(whileHere([this] { _m->startBaseState(); }));
    }
};

class Pairs::StateExit : public StateOf<Pairs> {
    void enter() override {
        _m->_canSelect = false;
        _m->dispose();
    }
};

// Waits for the first card of a try, unless the game is over.
class Pairs::StateBase : public StateOf<Pairs> {
    void enter() override {
        _m->_canSelect = true;
        bool lost = _m->_livesRemaining == 0;
        if (!lost && _m->_cardsLeft > 0) return;
        _m->_gameWindow.setGameOver(!lost);
        toState<StateExit>();
    }
};

class Pairs::StateOneCard : public StateOf<Pairs> {};

class Pairs::StateCorrect : public StateOf<Pairs> {
    void enter() override {
        _m->_cardsLeft -= 2;
        _m->_matchesMade.push_back(_m->_cardSelected1->cardNum());
        _m->_gameWindow.pairFound();
        _m->_cardSelected1->setCardMatched(false);
        _m->_cardSelected2->setCardMatched(true);
        _m->startBaseState();
    }
};

class Pairs::StateIncorrect : public StateOf<Pairs> {
    void enter() override {
        --_m->_livesRemaining;
        _m->_gameWindow.decreaseLifeCount();
        _m->_cardSelected1->lockCard(false);
        _m->_cardSelected2->lockCard(false);
        _m->_cardSelected1->tryFlip();
        _m->_cardSelected2->tryFlip(whileHere([this] { _m->startBaseState(); }));
    }
};

class Pairs::StateSecondCard : public StateOf<Pairs> {
    void enter() override {
        if (_m->_cardSelected1->cardNum() == _m->_cardSelected2->cardNum()) return void(toState<StateCorrect>());
        _m->_earlyPicks.clear();  // he has thought that this was a pair
        _m->_gameWindow.playIncorrectFeedback(whileHere([this] { toState<StateIncorrect>(); }));
    }
};

void Pairs::start(int32_t pairs) {
    _cardsLeft = 2 * pairs;
    toState<StateTitle>();
}

void Pairs::startBaseState() {
    toState<StateBase>();
    for (const Ref<MemoryCard>& card : std::exchange(_earlyPicks, {})) setCard(card);
}
void Pairs::compareCards() {
    toState<StateSecondCard>();
}

void Pairs::setCard(const Ref<MemoryCard>& card) {
    if (card->matched()) return;
    if (!_canSelect) {
        bool turns = card == _cardSelected1 || card == _cardSelected2;
        if (!turns && !state<StateSecondCard>()) _earlyPicks.push_back(card);
    } else if (state<StateBase>()) {
        _cardSelected1 = card;
        card->tryFlip();
        card->lockCard(true);
        toState<StateOneCard>();
    } else if (state<StateOneCard>() && card != _cardSelected1) {
        _canSelect = false;
        _cardSelected2 = card;
        card->lockCard(true);
        card->tryFlip(whileAlive(this, [this] { compareCards(); }));
    }
}
