#include "framework/states/mono_anim_state_machine.hpp"

#include "engine/files/files.hpp"
#include "engine/template/template.hpp"
#include "tests/framework/game_test.hpp"

namespace {
class StateParty : public MonoState {};
class StateQuiet : public MonoState {};
}  // namespace

using Clips = GameTest;

TEST_F(Clips, CallBackWhenTheyEndOrAtOnce) {
    Files::resources().write("puppets/doll.rig.json",
                             R"({"size": [9, 9], "joints": [{"name": "a", "pivot": [0, 0]}]})");
    Files::resources().write("puppets/doll.json", R"({"clips": {"wave": {"length": 0.45}, "idle": {"length": 0.2}}})");
    Object& object = Template::read("host", R"({"name": "host", "MonoAnimStateMachine": {
        "_stateObjects": ["StateParty"], "_stateAnimClips": [{"_stateName": "stateparty", "_anims": {"intro": "wave"}}]},
        "children": [{"name": "StateParty", "children": [{"name": "doll", "Puppet": {"_puppet": "doll"}}]}]})")
                         ->copy();
    auto& host = *object.get<MonoAnimStateMachine>();
    auto telling = [this](const char* what) { return [this, what] { tell(what); }; };

    EXPECT_FALSE(host.runStateAnim("intro", telling("stateless")));
    host.toState<StateParty>();
    EXPECT_FALSE(host.runStateAnim("exit", telling("unknown")));
    EXPECT_EQ(take(), "stateless unknown ");

    EXPECT_TRUE(host.runStateAnim("intro", telling("replaced")));
    EXPECT_TRUE(host.runStateAnim("intro", telling("intro")));
    frames(4);
    EXPECT_EQ(take(), "");
    frames(2);
    EXPECT_EQ(take(), "intro ");

    EXPECT_TRUE(host.runStateAnim("idle", telling("idle")));
    frames(9);
    EXPECT_EQ(take(), "");
    host.InvokeCallback();
    EXPECT_EQ(take(), "idle ");

    host.runStateAnim("intro", telling("left"));
    host.toState<StateQuiet>();
    host.toState<StateParty>();
    frames(9);
    EXPECT_EQ(take(), "");
}
