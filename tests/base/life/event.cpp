/*
 * Checks who hears an event when handlers, listeners or the event itself change, often in the
 * middle of a raise. Handlers append letters to one shared string, so its content shows who was
 * called and in which order. The raise helper empties that string first; tests that call an event
 * or a snapshot directly see the letters add up.
 */
#include "base/life/event.hpp"

#include <gtest/gtest.h>

#include "base/life/callback.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"

namespace {

struct Listener : Tracked {
    std::string* heard;
    char name;
    Listener(std::string* to, char n) : heard(to), name(n) {}
    void hear(int times) { heard->append(static_cast<size_t>(times), name); }
    void end() { endLife(); }
};

struct EventTest : testing::Test {
    // Declared before the guard that enters it, so it is left before it ends; the event, declared
    // last, goes first.
    World world;
    World::Enter here{world};
    std::string heard;
    Event<int> event;

    Event<int>::Handler says(char name) {
        return [this, name](int) { heard += name; };
    }
    std::string raise() {
        heard.clear();
        event(1);
        return heard;
    }
};

}  // namespace

TEST_F(EventTest, callsInOrderAndRemovesOneAtATime) {
    Listener a(&heard, 'a'), b(&heard, 'b');
    event.add(&a, &Listener::hear);
    event.add(&b, &Listener::hear);
    event.add(&a, &Listener::hear);
    EXPECT_EQ(raise(), "aba");
    // Takes away one registration, the latest: "aba" becomes "ab", not "ba".
    EXPECT_TRUE(event.remove(&a, &Listener::hear));
    EXPECT_EQ(raise(), "ab");
    EXPECT_TRUE(event.remove(&a, &Listener::hear));
    EXPECT_FALSE(event.remove(&a, &Listener::hear));
    EXPECT_EQ(raise(), "b");
    event.removeAll(&b);
    EXPECT_TRUE(event.empty());
}

TEST_F(EventTest, mayChangeWhileItIsRaised) {
    Connection self, later;
    self = event.add([&](int) {
        heard += 'x';
        self.disconnect();
        later.disconnect();
        event.add(says('n'));
    });
    event.add(says('a'));
    later = event.add(says('l'));
    // The handler removed ahead of its turn is skipped, and the one added during the raise waits
    // for the next, which gives "an".
    EXPECT_EQ(raise(), "xa");
    EXPECT_EQ(raise(), "an");

    event.clear();
    event.add([&](int depth) {
        heard += static_cast<char>('0' + depth);
        if (depth < 3) event(depth + 1);
        // The innermost raise, at depth 3, clears the list before any of the three raises reaches
        // z.
        event.clear();
    });
    event.add(says('z'));
    EXPECT_EQ(raise(), "123");
    EXPECT_TRUE(event.empty());
}

TEST_F(EventTest, handlersMayGrowTheListFarBeyondItsRoom) {
    event.add([&](int) {
        for (int i = 0; i < 100; ++i) event.add(says('n'));
    });
    event.add(says('b'));
    EXPECT_EQ(raise(), "b");
    // One b and the 100 handlers added by the first raise; the 100 added now wait again.
    EXPECT_EQ(raise().size(), 101u);
}

TEST_F(EventTest, endsWithEitherSide) {
    auto listener = std::make_unique<Listener>(&heard, 'a');
    Listener ending(&heard, 'e');
    event.add(listener.get(), says('l'));
    // Ends the listener in mid-raise, so its next handler is skipped while the one for the other
    // listener still runs.
    event.add([&](int) { listener.reset(); });
    event.add(listener.get(), &Listener::hear);
    event.add(&ending, &Listener::hear);
    EXPECT_EQ(raise(), "le");
    ending.end();
    EXPECT_EQ(raise(), "");

    Connection connection;
    {
        Event<> brief;
        connection = brief.add([] {});
        EXPECT_TRUE(connection.connected());
    }
    EXPECT_FALSE(connection.connected());
    connection.disconnect();

    {
        ScopedConnection scoped = event.add(says('s'));
        EXPECT_EQ(raise(), "s");
    }
    EXPECT_EQ(raise(), "");
}

TEST_F(EventTest, mayBeDestroyedByItsOwnHandler) {
    auto own = std::make_unique<Event<int>>();
    // Destroys the event while it is calling; the rest of the list must still run, so b is heard.
    own->add([&](int) { own.reset(); });
    own->add(says('b'));
    (*own)(1);
    EXPECT_EQ(own, nullptr);
    EXPECT_EQ(heard, "b");
}

TEST_F(EventTest, whatAHandlerHoldsMayChangeTheEventWhenItEnds) {
    struct Leaver {
        Event<int>* event;
        const Tracked* friends;
        // Runs when the handler holding it is dropped, and so calls back into the event in the
        // middle of a removal.
        ~Leaver() { event->removeAll(friends); }
    };
    Listener friends(&heard, 'f');
    for (int i = 0; i < 3; ++i) {
        event.add(&friends, &Listener::hear);
        event.add(&friends, [held = std::make_shared<Leaver>(&event, &friends)](int) {});
    }
    event.add(says('b'));
    friends.end();
    EXPECT_EQ(raise(), "b");
}

TEST_F(EventTest, aHandlerThatThrowsEndsOnlyItself) {
    Log::setQuiet(true);
    std::string logged;
    Log::onLine().add([&](LogKind, std::string_view line) { logged += line; });
    event.add([](int) { throw GameError("no more balls"); });
    event.add(says('b'));
    EXPECT_EQ(raise(), "b");
    EXPECT_NE(logged.find("no more balls"), std::string::npos);
}

TEST_F(EventTest, aSnapshotKeepsWhoWasThere) {
    Listener a(&heard, 'a');
    event.add(&a, &Listener::hear);
    Connection b = event.add(says('b'));
    auto call = event.snapshot();
    // Added after the snapshot, so the calls below leave it out, whereas the disconnect of b still
    // counts for the second one.
    event.add(says('c'));
    call(1);
    EXPECT_EQ(heard, "ab");
    b.disconnect();
    call(1);
    EXPECT_EQ(heard, "aba");
}

TEST_F(EventTest, deferredCalls) {
    int calls = 0;
    Action only = once([&] { ++calls; });
    // Copies share the one permitted call, so running this one afterwards adds nothing.
    Action copy = only;
    only();
    copy();
    EXPECT_EQ(calls, 1);
    once(Action())();

    auto owner = std::make_unique<Listener>(&heard, 'a');
    Action lapses = whileAlive(owner.get(), [&] { ++calls; });
    lapses();
    owner.reset();
    lapses();
    EXPECT_EQ(calls, 2);
}
