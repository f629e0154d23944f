/*
 * Plays sequences of tween steps described in JSON and a pop effect set up in code. The sequences
 * have a manual trigger, so nothing moves until a test calls play() or PlayTag(). The tests then
 * stop at chosen moments to compare scales, positions and alpha with the timeline, and use told
 * words to check that callbacks come once and in order.
 */
#include "fx/sequence/polishing_sequence.hpp"

#include "engine/draw/image.hpp"
#include "engine/template/template.hpp"
#include "fx/sequence/polishing_pop_object.hpp"
#include "tests/framework/game_test.hpp"

namespace {
class Sequences : public GameTest {
protected:
    Object& show(const std::string& json) { return Template::read("shown", json)->copy(); }
    Object& sequence(const std::string& fields) {
        return show(R"({"name": "shown", "Image": {}, "PolishingSequence": {"_trigger": "Manual", )" + fields + "}}");
    }
    Action telling(const char* what) {
        return [this, what] { tell(what); };
    }
    static PolishingSequence& of(Object& object) { return *object.get<PolishingSequence>(); }
};
}  // namespace

TEST_F(Sequences, StepsFollowOrJoinEachOther) {
    // The scale runs from 0 to 1 s and the move from 1 to 2 s. The joined step starts together
    // with the move and ends at 1.5 s, when the move is halfway, at 50.
    Object& object = sequence(R"("_steps": [
        {"_tweenType": "Scale", "_vector3_1": [2, 2], "_duration": 1},
        {"_tweenType": "LocalMove", "_vector3_1": [100, 0], "_duration": 1},
        {"_tweenType": "Scale", "_vector3_1": [4, 4], "_duration": 0.5, "_attachMethod": "Join"}])");
    object.setLocalPosition({});
    of(object).play(telling("done"));
    seconds(1);
    EXPECT_NEAR(object.scale().x, 2, 0.01);
    EXPECT_NEAR(object.localPosition().x, 0, 0.01);
    seconds(0.5);
    EXPECT_NEAR(object.scale().x, 4, 0.01);
    EXPECT_NEAR(object.localPosition().x, 50, 0.01);
    EXPECT_EQ(take(), "");
    seconds(0.6);
    EXPECT_EQ(object.localPosition().x, 100);
    EXPECT_EQ(take(), "done ");
}

// The delay is its length as well.
TEST_F(Sequences, AFadeTakesAsLongAsItWaits) {
    // The fade waits until 0.5 s and is over by 1 s; the _duration of 2 has no effect on it.
    Object& object = sequence(R"("_steps": [{"_tweenType": "Fade", "_float_1": 0, "_delay": 0.5, "_duration": 2}])");
    of(object).play();
    seconds(0.5);
    EXPECT_EQ(object.get<Image>()->alpha(), 1);
    seconds(0.3);
    EXPECT_NEAR(object.get<Image>()->alpha(), 0.5f, 0.21f);
    seconds(0.3);
    EXPECT_EQ(object.get<Image>()->alpha(), 0);
}

TEST_F(Sequences, ChildrenComeOneAfterTheOtherAndEndInTheirPlaces) {
    // With the reversed index c starts at once, b after 0.3 s and a after 0.6 s, each taking 0.2
    // s. They come from 50 above and end in their own places.
    Object& object = show(R"({"name": "shown",
        "PolishingSequence": {"_trigger": "Manual", "_target": "Children", "_steps": [
            {"_tweenType": "LocalMove", "_moveType": "From", "_bool_1": true, "_vector3_1": [0, 50], "_duration": 0.2,
             "_delayType": "SiblingIndexReverse", "_delayFactor": 0.3}]},
        "children": [{"name": "a", "at": [7, 0]}, {"name": "b"}, {"name": "c"}]})");
    // Gives one character for each child: 0 when it is at its own height, x when it is not.
    auto heights = [&] {
        std::string text;
        for (Object* child : object.children()) text += child->localPosition().y == 0 ? '0' : 'x';
        return text;
    };
    of(object).play();
    EXPECT_EQ(heights(), "xxx");
    seconds(0.3);
    EXPECT_EQ(heights(), "xx0");
    // Starting over puts the children back first. Otherwise a height reached on the way could be
    // taken for the place to end in. After another 0.6 s b and c have arrived and a is only about
    // to start.
    of(object).play();  // in the middle: nobody loses his place
    seconds(0.6);
    EXPECT_EQ(heights(), "x00");
    seconds(0.4);
    EXPECT_EQ(heights(), "000");
    EXPECT_EQ(object.childAt(0)->localPosition().x, 7);

    of(object).play(telling("back"), PolishingSequence::PlayDirection::Backward);
    // Backward the run ends where it would have begun, with all three away from their places.
    seconds(1.1);
    EXPECT_EQ(heights(), "xxx");
    EXPECT_EQ(take(), "back ");
}

TEST_F(Sequences, OnlyWhatIsKeptAlivePlaysAgainWithoutBeingBuiltAnew) {
    for (const char* mode : {"Kill", "KeepAlive"}) {
        Object& object = sequence(R"("_resetOption": "No", "_steps": [{"_tweenType": "Scale", "_vector3_1": [2, 2],
            "_duration": 0.3, "_autoKillMode": ")" +
                                  std::string(mode) + R"("}])");
        of(object).play();
        seconds(0.5);
        // Moves the scale off its end value, to show whether the second play does anything. The
        // killed step does not run again and leaves 5; the one kept alive brings it back to 2.
        object.setScale(5);
        of(object).play();
        seconds(0.5);
        EXPECT_EQ(object.scale().x, mode == std::string("Kill") ? 5 : 2) << mode;
    }
}

// Whoever waits for a group is called once, also when half of it is gone.
TEST_F(Sequences, ATagPlaysAGroup) {
    auto tagged = [&](double duration) -> Object& {
        return sequence(
            R"("_tags": "all,some", "_steps": [{"_tweenType": "Scale", "_vector3_1": [2, 2], "_duration": )" +
            std::to_string(duration) + "}]");
    };
    Object& quick = tagged(0.3);
    Object& slow = tagged(1);
    // Nobody carries this tag, and the callback is not called at all.
    PolishingSequence::PlayTag("nobody", telling("never"));
    PolishingSequence::PlayTag("some", telling("all"));
    // The group is done when its slowest member is: the quick one ends at 0.3 s, the slow one at 1
    // s.
    seconds(0.8);
    EXPECT_EQ(take(), "");
    seconds(0.4);
    EXPECT_EQ(take(), "all ");
    EXPECT_EQ(quick.scale(), slow.scale());

    PolishingSequence::PlayTag("all", telling("survivors"));
    // A destroyed member no longer holds up the group, and the callback still comes once.
    slow.destroy();
    seconds(2);
    EXPECT_EQ(take(), "survivors ");
    PolishingSequence::PlayTag("all", telling("cut"));
    // Completing the group early tells the waiting callback, and the second that follows brings no
    // further call.
    PolishingSequence::CompleteTag("all", true);
    seconds(1);
    EXPECT_EQ(take(), "cut ");
}

TEST_F(Sequences, AnObjectPopsAndTellsOfIt) {
    Object& badge = Object::make("badge");
    auto pops = [&] {
        PolishingPopObject::Make()
            ->setTargetObj(&badge)
            ->setAmount(2)
            ->setDuration(0.2)
            ->setOnStepBeginCallback(telling("pop"))
            ->setOnStepDoneCallback(telling("popped"))
            ->setAllDoneCallback(telling("all"))
            ->play();
    };
    pops();
    seconds(1.5);
    EXPECT_EQ(take(), "pop popped pop popped all ");
    // The badge comes to rest at 0.98, not at the scale of 1 it had before.
    EXPECT_EQ(badge.scale().x, 0.98f);
    pops();
    // Without its target the step neither finishes nor repeats, but the final callback is still
    // told.
    badge.destroy();
    seconds(1);
    EXPECT_EQ(take(), "pop all ");
}
