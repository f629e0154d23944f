#include "framework/core/hook.hpp"
#include "framework/core/resource_lock.hpp"
#include "framework/core/threader.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/states/state_machine.hpp"
#include "tests/framework/game_test.hpp"

using SmallParts = GameTest;

namespace {
class Offer : public StateMachine {
public:
    class Open;
    class Closed : public StateOf<Offer> {};
};
class Offer::Open : public StateOf<Offer> {
    void enter() override { toState<Closed>(); }
};
}  // namespace

TEST_F(SmallParts, PlainStatesMayLeadOn) {
    Offer offer;
    offer.onStateChanged.add([&](StateMachine::State*, StateMachine::State* old) { tell(old ? "second" : "first"); });
    auto open = offer.toState<Offer::Open>();
    EXPECT_TRUE(open->exited());
    auto* closed = offer.state<Offer::Closed>();
    ASSERT_TRUE(closed);
    EXPECT_EQ(take(), "second first ");
    offer.dispose();
    offer.dispose();
    EXPECT_TRUE(closed->exited() && !closed->machine());  // whole until the next frame
    EXPECT_EQ(offer.state(), nullptr);
}

TEST_F(SmallParts, HooksAskInOrderOfPriority) {
    Hook hook;
    auto end = [this](bool agreed) { tell(agreed ? "yes" : "no"); };
    hook.run(end);
    Hook::Turn held;
    hook.add([&](Hook::Turn turn) { tell("10"), turn.resume(); }, 10);
    hook.add([&](Hook::Turn turn) { tell("0"), turn.resume(); });
    int doubtful = hook.add([&](Hook::Turn turn) { tell("5"), held = turn; }, 5);
    hook.run(end);
    EXPECT_EQ(take(), "yes 10 5 ");
    held.resume();
    held.resume();
    EXPECT_EQ(take(), "0 yes ");

    hook.run(end);
    Hook::Turn late = held;
    hook.run(end);
    late.resume();  // of a run that was replaced
    held.halt();
    EXPECT_EQ(take(), "10 5 10 5 no ");
    hook.remove(doubtful);
    hook.run(end);
    EXPECT_EQ(take(), "10 0 yes ");
}

TEST_F(SmallParts, AThreadersCompletionMayDropIt) {
    std::unique_ptr<Threader> threader;
    threader = std::make_unique<Threader>(1, [&, word = std::string(40, 'x')] {
        threader.reset();
        tell(word.substr(39));
    });
    threader->onThreadClear.add([this](Threader&) { tell("clear"); });
    EXPECT_TRUE(threader->release());
    EXPECT_EQ(take(), "x ");
}

TEST_F(SmallParts, ThreaderCompletesWithTheLastRelease) {
    Threader threader(2, [this] { tell("done"); });
    EXPECT_FALSE(threader.release());
    Connection again = threader.onThreadCountUpdate.add([&](unsigned count) {
        if (count == 0 && take().empty()) threader.claim();
    });
    EXPECT_FALSE(threader.release());  // claimed again meanwhile
    again.disconnect();
    EXPECT_TRUE(threader.release());
    EXPECT_FALSE(threader.release());
    EXPECT_EQ(take(), "done ");
}

TEST_F(SmallParts, KeysGoToTheImportant) {
    ResourceLock lock(1);
    auto low = lock.obtainImmediate(3);
    low->onInvalidated.add([this] { tell("lost"); });
    EXPECT_EQ(lock.obtainImmediate(2), nullptr);
    ResourceLock::KeyPtr key;
    auto take5 = [&](ResourceLock::KeyPtr got) { tell("got5"), key = got; };
    lock.obtain(take5, 5);
    EXPECT_EQ(take(), "lost got5 ");
    EXPECT_TRUE(lock.acceptsKey(key) && !lock.acceptsKey(low));

    // Each gives its key back at once, also to one who asked for less.
    for (int priority : {4, 4, 1, 3})
        lock.obtain([this, priority](ResourceLock::KeyPtr got) { tell(std::to_string(priority)), got->release(); },
                    static_cast<float>(priority));
    lock.stopWaiting(lock.obtain([this](auto) { tell("withdrawn"); }, 2));
    low->release();
    EXPECT_EQ(take(), "");
    key->release();
    EXPECT_EQ(take(), "4 4 3 1 ");
}

TEST_F(SmallParts, TimersTick) {
    struct Case {
        int repeats;
        TickingTimer::Start start;
        const char *atOnce, *afterOne, *afterFive;
    };
    using enum TickingTimer::Start;
    for (const Case& c : {Case{0, AtOnce, "tick ", "tick ", "tick tick tick tick "},
                          {0, Delayed, "", "tick ", "tick tick tick tick "},
                          {1, Delayed, "", "tick end ", ""},
                          {1, AtOnce, "tick end ", "", ""},
                          {3, AtOnce, "tick ", "tick ", "tick end "}}) {
        TickingTimer timer(nullptr, 1, [this] { tell("tick"); }, c.repeats, [this] { tell("end"); }, c.start);
        EXPECT_EQ(take(), c.atOnce);
        seconds(1.1);
        EXPECT_EQ(take(), c.afterOne);
        seconds(4.5);
        EXPECT_EQ(take(), c.afterFive);
        timer.dispose();
        seconds(2);
        EXPECT_EQ(take(), "");
    }
}

TEST_F(SmallParts, TimersPauseAndEndWithTheirOwner) {
    auto owner = std::make_unique<Offer>();
    TickingTimer timer(owner.get(), 1, [this] { tell("tick"); });
    timer.pause();
    seconds(5);
    timer.unpause();
    seconds(1.1);
    EXPECT_EQ(take(), "tick ");
    EXPECT_TRUE(timer.ticking());
    owner.reset();
    EXPECT_FALSE(timer.ticking());
    seconds(3);
    EXPECT_EQ(take(), "");
}
