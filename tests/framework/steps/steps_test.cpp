/*
 * Tests the two ways of running steps in order: a queue filled from code and a sequence that a
 * template describes by name. A queue step receives a continuation and the queue waits until it is
 * called, so a test can stop it halfway by keeping that continuation. The sequence runs steps
 * found among the children of its object, and its effects are read from the label and button
 * beside them.
 */
#include "../game_test.hpp"
#include "engine/draw/image.hpp"
#include "engine/template/template.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "framework/steps/action_queue.hpp"
#include "framework/steps/action_sequence.hpp"

namespace {
using testing::HasSubstr;

class StepsTest : public GameTest {
protected:
    void follow(ActionQueue& queue) {
        queue.onQueueStart.add([this] { tell("start"); });
        queue.afterStepCompleted.add([this](const Text& step) { tell("after " + step.string()); });
        queue.onQueueComplete.add([this] { tell("complete"); });
    }
    // Makes a step that ends at once, so a row of them runs within a single call. The text is
    // captured as a pointer and has to outlive the step, as a literal does.
    std::function<void(Action)> saying(const char* what) {
        return [this, what](const Action& next) {
            tell(what);
            next();
        };
    }
    Object& make(std::string_view json) { return Template::read("test", json)->copy(); }
};

TEST_F(StepsTest, QueueRunsItsStepsInOrderAndGoesOnWhenTheySaySo) {
    Action later;
    ActionQueue queue({{"one", saying("one")}, {"two", [&](Action next) { later = std::move(next); }}});
    queue.addStep("three", saying("three"));
    follow(queue);
    queue.start();
    // Step two has begun but not gone on, so its "after" is missing until later() is called; step
    // three then runs within that call.
    EXPECT_EQ(take(), "start one after one ");
    later();
    later();  // counts once
    EXPECT_EQ(take(), "after two three after three complete ");
    EXPECT_TRUE(queue.completed());

    // A completed queue does not run again.
    queue.start();
    EXPECT_EQ(take(), "");
}

TEST_F(StepsTest, ClearedQueueEndsWithItsRunningStep) {
    ActionQueue queue;
    follow(queue);
    queue.clear();
    EXPECT_EQ(take(), "");
    Action later;
    queue.addStep("one", [&](Action next) { later = std::move(next); });
    queue.addStep("two", saying("two"));
    queue.start();
    // Clearing drops step two and tells "complete" at once, but the running step still counts:
    // completed() stays false until it goes on, and then "complete" is told a second time.
    queue.clear();
    EXPECT_FALSE(queue.completed());
    later();
    EXPECT_EQ(take(), "start complete after one complete ");
    EXPECT_TRUE(queue.completed());
}

TEST_F(StepsTest, QueueMayEndWithinItsOwnStep) {
    auto queue = std::make_unique<ActionQueue>();
    queue->addStep("last", [&](const Action& next) {
        // The step destroys the queue that is calling it. The continuation must still be callable
        // afterwards and must not reach for the queue.
        queue.reset();
        next();
    });
    queue->start();
    EXPECT_FALSE(queue);
}

// Steps of all kinds change what the template shows; names that are not there stop nothing but setting a value.
TEST_F(StepsTest, SequenceOfATemplateCallsByName) {
    // The unknown class is logged and passed over. "call" takes the choice at index 1, setAlpha,
    // and "off" turns the text "false" into a boolean. "lost" names a property that does not
    // exist, which ends the sequence before "never" can hide the label.
    Object& made = make(R"({"name": "page",
        "ActionSequence": {"_playOnStart": true, "sequence": ["show", "write", "wrong", "call", "off", "lost", "never"]},
        "children": [
            {"name": "show", "SetObjectValue": {"_target": "label", "active": true}},
            {"name": "write", "SetComponentValue": {"component": "label", "propertyName": "_text", "_value": "Read"}},
            {"name": "wrong", "CallStaticMethod": {"_className": "Nobody", "_choices": ["run"]}},
            {"name": "call", "CallComponentMethod": {"_component": "label", "_choices": ["one", "setAlpha"],
                                                     "_choiceIndex": 1, "args": [0.5]}},
            {"name": "off", "SetComponentValue": {"component": "button", "propertyName": "interactable",
                                                  "_value": "false"}},
            {"name": "lost", "SetComponentValue": {"component": "label", "propertyName": "taste", "_value": "1"}},
            {"name": "never", "SetObjectValue": {"_target": "label", "active": false}},
            {"name": "label", "active": false, "Label": {}},
            {"name": "button", "Image": {}, "Button": {}}]})");
    frames(1);
    auto& label = *made.child("label")->get<Label>();
    // Shown by the first step and not hidden by the last, so the sequence did stop at "lost".
    EXPECT_TRUE(label.object().active());
    EXPECT_EQ(label.text(), "Read");
    EXPECT_FLOAT_EQ(label.colour().a, 0.5f);
    EXPECT_FALSE(made.child("button")->get<Button>()->interactable());
    EXPECT_THAT(logged, HasSubstr("Nobody.run"));
}
}  // namespace
