#include "framework/states/mono_state_machine.hpp"

#include "engine/template/template.hpp"
#include "framework/core/hook.hpp"
#include "framework/core/ticking_timer.hpp"
#include "tests/framework/game_test.hpp"

namespace {
std::string* told;
void tell(std::string_view what) {
    (*told += what) += ' ';
}

class Lamp : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateOff;
    class StateOn;
    class StateStarting;
    int switched = 0;
    Action lapsing, lasting;
};

class Lamp::StateOff : public StateOf<Lamp> {
    void enter() override { tell("off"); }
    void exit() override { tell("-off"); }
};
class Lamp::StateOn : public StateOf<Lamp> {
    void enter() override {
        tell("on");
        _m->lapsing = whileHere([] { tell("lapsing"); });
        _m->lasting = evenAfterExit([this] { tell("lasting" + std::to_string(++_m->switched)); });
    }
    void exit() override { tell(_m->switched ? "-on" : "-dark"); }
    void onFrame() override {
        tell("frame");
        toState<StateOff>();
        ++_after;  // it is still whole
    }
    int _after = 0;
};
class Lamp::StateStarting : public StateOf<Lamp> {
    void enter() override {
        tell("starting");
        toState<StateOn>();
        tell(exited() ? "left" : "here");
    }
};
const ClassInfo Lamp::info("Lamp", &MonoStateMachine::info, makes<Lamp>());
const ClassInfo lampOff("Lamp.StateOff", &MonoState::info, makes<Lamp::StateOff>());

class MonoStateMachineTest : public GameTest {
protected:
    MonoStateMachineTest() { ::told = &told; }

    Object& object = Template::read("lamp", R"({"name": "lamp", "Lamp": {"_stateObjects": ["StateOn", "StateOff"]},
        "children": [{"name": "StateOn"}, {"name": "StateOff"}]})")
                         ->copy();
    Object &on = *object.child("StateOn"), &off = *object.child("StateOff");
    Lamp& lamp = *object.get<Lamp>();
};
}  // namespace

TEST_F(MonoStateMachineTest, ShowsTheObjectOfItsStateAndGivesItFrames) {
    EXPECT_FALSE(on.activeSelf() || off.activeSelf());
    EXPECT_TRUE(lamp.toState<Lamp::StateOn>());
    EXPECT_TRUE(on.active() && !off.active());
    lamp.switched = 1;
    frames(2);
    EXPECT_TRUE(!on.active() && off.active());
    EXPECT_EQ(lamp.activeStateObject(), &off);
    lamp.object().destroy();
    frames();
    EXPECT_EQ(take(), "on frame -on off -off ");
}

TEST_F(MonoStateMachineTest, ChangesInsideEnterAreToldFirst) {
    lamp.toState<Lamp::StateOff>();
    take();
    lamp.onStateChanged.add([&](MonoState* now, MonoState* before) {
        EXPECT_TRUE(dynamic_cast<Lamp::StateOn*>(now));
        tell(dynamic_cast<Lamp::StateOff*>(before) ? "from-off" : "from-starting");
    });
    EXPECT_EQ(lamp.toState<Lamp::StateStarting>(), nullptr);  // it is no longer there
    EXPECT_TRUE(lamp.state<Lamp::StateOn>());
    EXPECT_EQ(take(), "-off starting on from-starting left from-off ");
}

TEST_F(MonoStateMachineTest, CallsOfALeftStateLapseUnlessTheyShallNot) {
    lamp.toState<Lamp::StateOn>();
    Action lapsing = std::exchange(lamp.lapsing, {}), lasting = std::exchange(lamp.lasting, {});
    lapsing();
    lasting();
    lamp.toState<Lamp::StateOff>();
    frames(2);
    take();
    lapsing();
    lasting();
    EXPECT_EQ(take(), "lasting2 ");
    lamp.object().destroy();
    lasting();
    EXPECT_EQ(take(), "");
}

TEST_F(MonoStateMachineTest, ItsTimersEndAsSoonAsTheMachineIsOnItsWayOut) {
    TickingTimer timer(lamp.toState<Lamp::StateOn>(), 1, [] {});
    EXPECT_TRUE(timer.ticking());
    lamp.object().destroy();
    EXPECT_FALSE(timer.ticking());
}

TEST_F(MonoStateMachineTest, TheHookPutsOffAndRefuses) {
    Hook::Turn turn;
    lamp.hookBeforeStateChange().add([&](Hook::Turn mine) { turn = mine; });
    EXPECT_EQ(lamp.toState<Lamp::StateOff>(), nullptr);
    EXPECT_EQ(lamp.state(), nullptr);
    turn.resume();
    EXPECT_TRUE(lamp.state<Lamp::StateOff>());
    lamp.toState<Lamp::StateOn>();
    turn.halt();
    turn.resume();
    EXPECT_TRUE(lamp.state<Lamp::StateOff>());
    lamp.toState<Lamp::StateOn>();
    lamp.object().destroy();
    turn.resume();
    EXPECT_EQ(take(), "off ");
}

TEST_F(MonoStateMachineTest, StatesAreFoundByName) {
    EXPECT_TRUE(lamp.toStateByName("StateOff"));
    EXPECT_TRUE(lamp.state<Lamp::StateOff>());
    EXPECT_FALSE(lamp.toStateByName("StateBroken"));
    EXPECT_FALSE(lamp.toStateByIndex(7));
    EXPECT_TRUE(lamp.toStateByIndex(1));
    EXPECT_THAT(logged, testing::HasSubstr("StateBroken"));
}
