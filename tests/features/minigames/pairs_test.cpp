/*
 * Plays the memory game by its rules, with the fixture as the table and simple structs as cards.
 * deal() lays the cards out and starts, turn() taps one card, and pick() taps two and then runs
 * the callback that the table has kept. The rules turn and lock cards through pointers and report
 * mistakes and the end to the table, so the tests look at the cards, the hearts, the matches and
 * the list of ends.
 */
#include "features/minigames/memory/memory_mini_game_controller.hpp"

#include <gtest/gtest.h>

#include <deque>

#include "base/life/world.hpp"

// Cards turn at once, and the table keeps its callbacks until the test lets time go on.
class PairsTest : public testing::Test, public MemoryTable {
protected:
    World world;
    World::Enter inside{world};

    struct Card : Tracked, MemoryCard {
        explicit Card(int32_t number) : number(number) {}
        int32_t cardNum() const override { return number; }
        bool matched() const override { return found; }
        void tryFlip(Action callback) override {
            // Flips either way, so a second tap that got through would show up as a card lying
            // face down.
            faceUp = !faceUp;
            if (callback) callback();
        }
        void lockCard(bool lock) override { locked = lock; }
        void setCardMatched(bool) override { found = true; }
        int32_t number;
        bool faceUp = false, locked = false, found = false;
    };

    void startTitleAnim(Action callback) override { later = std::move(callback); }
    void playIncorrectFeedback(Action callback) override { later = std::move(callback); }
    int32_t decreaseLifeCount() override { return --hearts; }
    void pairFound() override {}
    void setGameOver(bool won) override { ends.push_back(won); }

    void deal(std::initializer_list<int32_t> numbers) {
        // The numbers are laid twice in the same order. After 5, 9, 2, 7 the two fives are cards 0
        // and 4, so a partner lies as many places on as there are numbers.
        for (int32_t number : numbers) cards.emplace_back(number);
        for (int32_t number : numbers) cards.emplace_back(number);
        rules->start(static_cast<int32_t>(numbers.size()));
        goOn();
    }
    void goOn() {
        // Emptied before it runs, so that a callback can store the next one.
        if (later) std::exchange(later, {})();
    }
    void turn(size_t card) { rules->setCard(&cards[card]); }
    void pick(size_t a, size_t b) { turn(a), turn(b), goOn(); }

    std::shared_ptr<MemoryMiniGameController> rules = std::make_shared<MemoryMiniGameController>(*this);
    // Adding to the end of a deque leaves its elements in place, so card pointers already handed
    // out stay valid; a vector could move them.
    std::deque<Card> cards;
    Action later;
    int32_t hearts = 3;
    std::vector<bool> ends;
};

using Ids = std::vector<int32_t>;

TEST_F(PairsTest, FourPairsWin) {
    deal({5, 9, 2, 7});
    // Matches are listed in the order they were found, not as they lie: cards 1, 0, 3, 2 give 9,
    // 5, 7, 2.
    for (size_t card : {1, 0, 3, 2}) pick(card, card + 4);
    EXPECT_EQ(rules->matchesMade(), (Ids{9, 5, 7, 2}));
    EXPECT_EQ(ends, std::vector<bool>{true});
    // After the end a tap must not turn an open card back.
    turn(0);
    EXPECT_TRUE(cards[0].faceUp);
}

TEST_F(PairsTest, ThreeMistakesLoseAndKeepWhatWasFound) {
    deal({5, 9, 2, 7});
    pick(0, 4);
    // Cards 1 and 2 are 9 and 2, and each try costs one of three hearts. The pair found before is
    // kept.
    for (int i = 0; i < 3; ++i) pick(1, 2);
    EXPECT_EQ(rules->matchesMade(), Ids{5});
    EXPECT_EQ(ends, std::vector<bool>{false});
    EXPECT_EQ(hearts, 0);
}

TEST_F(PairsTest, WhatIsNoMoveDoesNothing) {
    deal({5, 9});
    // The same card twice is no pair, and the second tap does not close it.
    turn(0), turn(0);
    EXPECT_TRUE(cards[0].faceUp);
    turn(1);
    turn(2);  // while two are seen
    EXPECT_FALSE(cards[2].faceUp);
    EXPECT_EQ(rules->livesRemaining(), 3) << "it is taken when they turn back";
    goOn();
    EXPECT_EQ(rules->livesRemaining(), 2);
    EXPECT_FALSE(cards[0].faceUp || cards[1].faceUp || cards[0].locked);
    pick(0, 2);
    turn(2);
    EXPECT_TRUE(cards[2].faceUp) << "found ones stay open";
}

TEST_F(PairsTest, AnyTwoOfEqualRewardsMatch) {
    deal({5, 5});
    // Cards 0 and 1 were not dealt as partners; the equal number alone makes them match.
    pick(0, 1), pick(2, 3);
    EXPECT_EQ(rules->matchesMade(), (Ids{5, 5}));
    EXPECT_EQ(ends, std::vector<bool>{true});
}
