/*
 * Checks state that is made on first use, once in each world, and ended with that world.
 * Destructors write to one shared string, which shows what ended and in which order. Tests that
 * read the string clear it first.
 */
#include "base/life/world.hpp"

#include <gtest/gtest.h>

#include <string>

namespace {

std::string ended;

struct First {
    int value = 1;
    ~First() { ended += "first;"; }
};
PerWorld<First> first;

struct Second {
    // Reading first here makes it before Second is finished, so it must also end after it.
    int seen = first->value;
    ~Second() { ended += "second saw " + std::to_string(first->value) + ";"; }
};
PerWorld<Second> second;

struct Late {
    ~Late() { ended += "late;"; }
};
PerWorld<Late> late;
struct Waker {
    // Makes a Late while the world is already ending; that one must be ended too.
    ~Waker() { *late; }
};
PerWorld<Waker> waker;

}  // namespace

TEST(World, endsInTheOppositeOrderOfMaking) {
    ended.clear();
    {
        World world;
        World::Enter here(world);
        second->seen = 2;
        first->value = 7;
    }
    EXPECT_EQ(ended, "second saw 7;first;");
}

TEST(World, endsWhatIsMadeWhileItEnds) {
    ended.clear();
    {
        World world;
        World::Enter here(world);
        *waker;
    }
    EXPECT_EQ(ended, "late;");
}

TEST(World, eachHasItsOwnStateUnlessShared) {
    World tables, player;
    {
        World::Enter outside(tables);
        first->value = 5;
        {
            World::Enter inside(player);
            EXPECT_EQ(&World::current(), &player);
            // 1 and not 5: the player's world makes its own First.
            EXPECT_EQ(second->seen, 1);
        }
        EXPECT_EQ(first->value, 5);
    }
    EXPECT_EQ(World::currentIfAny(), nullptr);

    ended.clear();
    {
        World guest;
        first.share(tables, guest);
        World::Enter here(guest);
        EXPECT_EQ(first->value, 5);
    }
    // The shared First belongs to tables, which still lives, so the end of guest leaves it alone.
    EXPECT_EQ(ended, "");
}
