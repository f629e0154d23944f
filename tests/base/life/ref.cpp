/*
 * Checks references that stop pointing once their target ends, yet can still be told apart. An
 * ended target reads as none. Comparison goes by identity instead, so it still finds the right
 * entry in a list.
 */
#include "base/life/ref.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <vector>

namespace {

struct Shape {
    virtual ~Shape() = default;
    virtual int sides() const = 0;
};
struct Card : Tracked, Shape {
    int number = 4;
    int sides() const override { return number; }
    void end() { endLife(); }
};

}  // namespace

TEST(Ref, readsAsNoneFromTheEndOnButKeepsItsIdentity) {
    auto first = std::make_unique<Card>(), second = std::make_unique<Card>();
    std::vector<Ref<Card>> list = {first.get(), second.get()};
    Ref<Card> wanted(second.get());

    second->end();
    EXPECT_FALSE(wanted);
    EXPECT_EQ(wanted, nullptr);
    EXPECT_FALSE(Ref<Card>(second.get())) << "a reference made during the end is none at once";
    EXPECT_EQ(Ref<Card>(second.get()), wanted);
    second.reset();
    first.reset();

    EXPECT_TRUE(wanted.assigned());
    EXPECT_NE(wanted, Ref<Card>());
    // Both cards are gone by now, and the search must still hit index 1, not the first ended
    // entry.
    EXPECT_EQ(std::find(list.begin(), list.end(), wanted) - list.begin(), 1);
    list.erase(std::find(list.begin(), list.end(), wanted));
    EXPECT_NE(list[0], wanted);
}

TEST(Ref, mayPointToAnInterface) {
    auto card = std::make_unique<Card>();
    // Shape is the second base and not itself Tracked, so the tracking has to come from the card
    // given here.
    Ref<Shape> shape(card.get());
    Ref<Card> same(card.get());
    EXPECT_EQ(shape->sides(), 4);
    EXPECT_EQ(shape, Ref<Shape>(same));
    card.reset();
    EXPECT_EQ(shape.get(), nullptr);
}

TEST(Ref, aCopyIsSomebodyElse) {
    Card card;
    Ref<Card> ref(&card);
    {
        Card copy = card;
        EXPECT_NE(Ref<Card>(&copy), ref);
        // Assignment copies the number but not the identity.
        copy = card;
        EXPECT_NE(Ref<Card>(&copy), ref);
    }
    EXPECT_EQ(ref.get(), &card);
}
