#include "features/minigames/forest/forest_mini_game_controller.hpp"

#include "common/base/chance.hpp"

using Forest = ForestMiniGameController;

class Forest::StateTitle : public StateOf<Forest> {
    void enter() override { _m->_gameWindow.startTitleAnim(); }
};

class Forest::StatePath1 : public StateOf<Forest> {
    void enter() override { _m->openTier(0); }
};

class Forest::StateBegin : public StateOf<Forest> {
    void enter() override {
        _m->_gameWindow.preshuffle(whileHere([this] { toState<StatePath1>(); }));
    }
};

// After a pick: the gate leads on to the next tier, anything else ends the game.
class Forest::StatePhase : public StateOf<Forest> {
protected:
    explicit StatePhase(int32_t left) : _left(left) {}

private:
    void enter() override {
        _m->_gameWindow.showTier(_left, _m->_isPath, whileHere([this] {
                                     _m->_isPath ? _m->openTier(_left + 1) : _m->_gameWindow.setGameOver(false);
                                 }));
    }
    int32_t _left;
};

class Forest::StatePath2 : public StatePhase {
public:
    StatePath2() : StatePhase(0) {}
};
class Forest::StatePath3 : public StatePhase {
public:
    StatePath3() : StatePhase(1) {}
};

// Behind the last tier the letter is delivered, whatever was picked there.
class Forest::StateExit : public StateOf<Forest> {
    void enter() override {
        _m->_gameWindow.showTier(tiers - 1, true, whileHere([this] { _m->_gameWindow.setGameOver(true); }));
    }
};

Forest::ForestMiniGameController(ForestWindow& window) : _gameWindow(window) {
    for (int32_t tier = 0; int32_t& gate : _gates) gate = tier++ * cardsInTier + Helpers::Random(0, cardsInTier);
}

void Forest::init() {
    toState<StateTitle>();
}

void Forest::startGame() {
    if (state<StateTitle>()) toState<StateBegin>();
}

void Forest::openTier(int32_t tier) {
    _ahead = tier;
    _gameWindow.openTier(tier, whileAlive(this, [this, tier] {
                             _tier = tier;
                             if (Action pick = std::exchange(_earlyPick, {})) pick();
                         }));
}

bool Forest::isGate(int32_t rewardNum) const {
    return std::find(_gates.begin(), _gates.end(), rewardNum) != _gates.end();
}

void Forest::addReward(int32_t rewardNum, int32_t rowId, const Action& callback) {
    if (tierOf(rewardNum) != _ahead) return;
    if (_tier < 0) {
        _earlyPick = [=, this] { addReward(rewardNum, rowId, callback); };
        return;
    }
    int32_t tier = std::exchange(_tier, -1);
    _ahead = -1;
    callback();
    _rewardsAquired.push_back(rowId);
    _isPath = isGate(rewardNum);
    if (tier == 0)
        toState<StatePath2>();
    else if (tier == 1)
        toState<StatePath3>();
    else
        toState<StateExit>();
}

Forest::Swap Forest::drawSwap() {
    int32_t from = Helpers::Random(0, cardsInTier);
    return {from, (from + Helpers::Random(1, cardsInTier)) % cardsInTier};
}
