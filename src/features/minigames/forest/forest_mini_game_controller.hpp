#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "framework/states/state_machine.hpp"

// What the rules ask of the forest that the player sees. Its callbacks end with it.
class ForestWindow {
public:
    virtual ~ForestWindow() = default;
    virtual void startTitleAnim() = 0;                                      // until the player wants to begin
    virtual void preshuffle(Action callback) = 0;                           // hides what he saw, and mixes it
    virtual void openTier(int32_t tier, Action callback) = 0;               // when he can choose there
    virtual void showTier(int32_t tier, bool isPath, Action callback) = 0;  // what was behind each of its cards
    virtual void setGameOver(bool won) = 0;
};

// The rules of Forest Post: three tiers of three cards, of which the player picks one each, the nearest first. One card
// of each lower tier is the gate; another one ends the game. All that was picked is won.
class ForestMiniGameController : public StateMachine {
public:
    static constexpr int32_t tiers = 3, cardsInTier = 3;

    explicit ForestMiniGameController(ForestWindow& window);  // draws the gates

    void init();       // shows where they are
    void startGame();  // the player has seen enough
    // Cards are numbered as they were offered. A pick that counts is revealed first.
    void addReward(int32_t rewardNum, int32_t rowId, const Action& callback);

    static int32_t tierOf(int32_t rewardNum) { return rewardNum / cardsInTier; }
    bool isGate(int32_t rewardNum) const;
    const std::vector<int32_t>& rewardsAquired() const { return _rewardsAquired; }

    // Two places of a tier, whose cards change places.
    struct Swap {
        int32_t from, to;
    };
    static Swap drawSwap();

    class StateTitle;
    class StateBegin;
    class StatePath1;
    class StatePhase;
    class StatePath2;
    class StatePath3;
    class StateExit;

private:
    void openTier(int32_t tier);

    ForestWindow& _gameWindow;
    std::array<int32_t, tiers - 1> _gates;
    int32_t _ahead = -1;  // the tier that he is asked for, or -1
    int32_t _tier = -1;   // the same, once he stands before it
    Action _earlyPick;    // by who knows where the gate went, and taps on the way there
    bool _isPath = false;
    std::vector<int32_t> _rewardsAquired;
};
