/*
 * Tests what happens on a screen while it opens and afterwards. A queue runs its steps one after
 * another, each going on when its continuation is called; once the queue is complete, states on
 * the same object become ready and interrupters get their turn. The test classes expose these
 * moments, and the tests hold back a continuation to look at the screen halfway.
 */
#include "framework/screens/context_interrupters.hpp"
#include "framework/screens/context_queue.hpp"
#include "framework/screens/context_state.hpp"
#include "tests/framework/game_test.hpp"

namespace {
// A queue whose steps come from the test. The function has to be set before the queue asks for its
// steps, which happens after add() has returned.
class Opening : public ContextQueue {
    REGISTERED_CLASS
public:
    std::function<void(Opening&)> fill;

private:
    void addSteps() override { fill(*this); }
};
const ClassInfo Opening::info("Opening", &ContextQueue::info, makes<Opening>());

class Greeting : public ContextState {
    REGISTERED_CLASS
public:
    bool greeted = false;

private:
    void ready() override { greeted = true; }
};
const ClassInfo Greeting::info("Greeting", &ContextState::info, makes<Greeting>());

class Screens : public GameTest {
protected:
    Opening& queue(std::function<void(Opening&)> fill) {
        Opening& made = screen.add<Opening>();
        made.fill = std::move(fill);
        made.onQueueStart.add([this] { tell("start"); });
        made.onQueueBeforeStep.add([this](const Text& step) { tell("before-" + step.string()); });
        made.onQueueAfterStep.add([this](const Text& step) { tell("after-" + step.string()); });
        // Tells whether completed() already holds while the listeners are being called.
        made.onQueueComplete.add([this, &made] { tell(made.completed() ? "complete" : "early"); });
        return made;
    }
    Object& screen = Object::make("screen");
};
}  // namespace

TEST_F(Screens, AQueueGoesStepByStep) {
    Action next;
    Opening& made = queue([&](Opening& self) {
        // The second call has no effect, or the queue would run ahead of the steps that follow.
        self.addStep("quick", [](Action go) { go(), go(); });
        self.addStep("skipped", [this](Action) { tell("wrong"); });
        self.addStep("broken", [](Action) { throw GameError("the next step comes all the same"); });
        self.addStep("slow", [&](Action go) { next = go; });
        // Halting the hook leaves out the whole step, with its before and after events.
        self.getHook("skipped").add([](Hook::Turn turn) { turn.halt(); });
    });
    Greeting& greeting = screen.add<Greeting>();
    frames();
    EXPECT_EQ(take(), "start before-quick after-quick before-broken after-broken before-slow ");
    EXPECT_EQ(made.currentStep().step, "slow");
    EXPECT_FALSE(greeting.greeted);
    next();
    EXPECT_EQ(take(), "after-slow complete ");
    EXPECT_TRUE(greeting.greeted);
    EXPECT_TRUE(screen.add<Greeting>().greeted);  // at once
}

TEST_F(Screens, AQueueEndsWithItsScreen) {
    Action next;
    queue([&](Opening& self) {
        self.addStep("one", [&](Action go) { next = go; });
        self.addStep("two", [](Action) {});
    });
    frames();
    take();
    screen.destroy();
    // The continuation outlives its queue. Called right after the destruction or a frame later, it
    // must neither tell anything nor start step two.
    next();
    frames();
    next();
    EXPECT_EQ(take(), "");
}

namespace {
// Asks for its turn through wants or knock(), and keeps the continuation that handle() receives.
// The next visitor has to wait until that is called. Dropping wants in handle() keeps it from
// being served again for the same wish.
struct Visitor : ContextInterrupters::Interuptor {
    explicit Visitor(char n) : name(n) {}
    bool shouldInterupt() override { return wants; }
    void handle(Action d) override {
        wants = false;
        done = d;
    }
    void on() override { watching = true; }
    void off() override { watching = false; }
    void knock() { interupt(); }

    char name;
    bool wants = false, watching = false;
    Action done;
};

class Hall : public ContextInterrupters {
    REGISTERED_CLASS
public:
    std::shared_ptr<Visitor> a = std::make_shared<Visitor>('a'), b = std::make_shared<Visitor>('b');

private:
    void registerInteruptors() override {
        addInteruptor(a);
        addInteruptor(b);
    }
};
const ClassInfo Hall::info("Hall", &ContextInterrupters::info, makes<Hall>());
}  // namespace

TEST_F(Screens, InterruptersComeOneAtATime) {
    Action next;
    queue([&](Opening& self) { self.addStep("step", [&](Action go) { next = go; }); });
    Hall& hall = screen.add<Hall>();
    frames();
    hall.b->knock();
    EXPECT_FALSE(hall.b->done);  // the screen is still opening
    hall.a->wants = hall.b->wants = true;
    next();
    ASSERT_TRUE(hall.a->done);
    EXPECT_FALSE(hall.b->done || hall.b->watching);
    // Emptied before the call, so that done shows below whether a has been served a second time.
    std::exchange(hall.a->done, {})();
    ASSERT_TRUE(hall.b->done);
    // A knock during another's turn is lost and not kept for later.
    hall.a->knock();
    EXPECT_FALSE(hall.a->done);
    hall.b->done();
    EXPECT_TRUE(hall.a->watching && hall.b->watching);
    hall.a->knock();
    EXPECT_TRUE(hall.a->done);
    // Serving one visitor switches the watching off for both.
    EXPECT_FALSE(hall.a->watching || hall.b->watching);
}
