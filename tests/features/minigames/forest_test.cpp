/*
 * Plays the forest game by its rules, with the fixture itself as the window. Window calls that
 * take a callback put it into later instead of animating, and goOn() runs as many of these as it
 * is told, so a test can tap between two steps. It takes two steps from startGame() to an open
 * tier, and up to two more after a pick.
 */
#include "features/minigames/forest/forest_mini_game_controller.hpp"

#include <gtest/gtest.h>

#include <set>

#include "base/life/world.hpp"

// The forest keeps each callback until the test lets time go on.
class ForestTest : public testing::Test, public ForestWindow {
protected:
    World world;
    World::Enter inside{world};

    void startTitleAnim() override {}
    void preshuffle(Action callback) override { later = std::move(callback); }
    void openTier(int32_t, Action callback) override { later = std::move(callback); }
    void showTier(int32_t, bool, Action callback) override { later = std::move(callback); }
    void setGameOver(bool won) override { ends.push_back(won); }

    void begin() {
        rules = std::make_shared<ForestMiniGameController>(*this);
        rules->init();
        rules->startGame();
        goOn(2);
    }
    // later is emptied before the call, because the callback may itself store the next one.
    void goOn(int steps) {
        while (steps-- > 0 && later) std::exchange(later, {})();
    }
    // Tiers hold three cards each: 0 to 2, 3 to 5 and 6 to 8. The last tier has no gate, so asking
    // for one there would run past the cards.
    int32_t cardOf(int32_t tier, bool gate) {
        int32_t card = tier * 3;
        while (rules->isGate(card) != gate) ++card;
        return card;
    }
    // Its row in the table is a hundred higher.
    void pick(int32_t card) {
        rules->addReward(card, 100 + card, [&] { ++revealed; });
    }

    std::shared_ptr<ForestMiniGameController> rules;
    Action later;
    int revealed = 0;
    std::vector<bool> ends;
};

TEST_F(ForestTest, GatesLeadOnAndAnythingElseEnds) {
    const struct {
        std::vector<bool> gates;
        bool won;
    } cases[] = {{{false}, false}, {{true, false}, false}, {{true, true, false}, true}};
    // Without a gate the first pick ends the game as lost; two gates lead to the last tier, where
    // any card wins. Gates are listed among the rewards too.
    for (const auto& [gates, won] : cases) {
        begin();
        std::vector<int32_t> picked;
        for (bool gate : gates) {
            int32_t card = cardOf(static_cast<int32_t>(picked.size()), gate);
            picked.push_back(100 + card);
            pick(card);
            goOn(2);
        }
        EXPECT_EQ(rules->rewardsAquired(), picked);
        EXPECT_EQ(ends, std::vector<bool>{won});
        ends.clear();
    }
}

TEST_F(ForestTest, OnlyOneCardOfTheOpenTierCounts) {
    rules = std::make_shared<ForestMiniGameController>(*this);
    rules->init();
    // Before the start a tap is lost, and so is the next one while the cards are being swapped.
    pick(0);
    rules->startGame();
    rules->startGame();
    pick(0);
    EXPECT_EQ(revealed, 0) << "they still change places";
    goOn(1);
    // On the way to the tier the first tap is kept and takes effect on arrival; card 3 belongs to
    // the next tier.
    pick(0), pick(3);
    EXPECT_EQ(revealed, 0) << "he is still on his way";
    goOn(1);
    EXPECT_EQ(revealed, 1) << "he has tapped already";
    // Once a card is chosen, neither another tier, nor its neighbour, nor the card itself counts.
    pick(3), pick(1), pick(0);
    EXPECT_EQ(revealed, 1);
    EXPECT_EQ(rules->rewardsAquired(), std::vector<int32_t>{100});
}

TEST_F(ForestTest, GatesAndSwapsAreDrawnFromAllPlaces) {
    std::set<int32_t> gates;
    std::set<std::pair<int32_t, int32_t>> swaps;
    for (int i = 0; i < 200; ++i) {
        rules = std::make_shared<ForestMiniGameController>(*this);
        // A gate in the first tier adds 1 and one further on adds 10, so 11 means one of each.
        int inLower = 0;
        for (int32_t card = 0; card < 9; ++card)
            if (rules->isGate(card)) gates.insert(card), inLower += card < 3 ? 1 : 10;
        EXPECT_EQ(inLower, 11) << "one in each";
        auto [from, to] = ForestMiniGameController::drawSwap();
        EXPECT_NE(from, to);
        swaps.insert({from, to});
    }
    EXPECT_EQ(gates, (std::set{0, 1, 2, 3, 4, 5}));
    // Three places give 3 times 2 ordered pairs of different ones.
    EXPECT_EQ(swaps.size(), 6);
}
