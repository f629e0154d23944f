/*
 * Checks which counter on the screen answers when a flight asks for a receiver by name. Counters
 * are made from JSON with a list of names and a priority, and found() turns the answer into an
 * object name. The tests add rivals step by step, so each expectation depends on the counters made
 * before it.
 */
#include "fx/flight/receivers.hpp"

#include "engine/template/template.hpp"
#include "tests/framework/game_test.hpp"

class ReceiversTest : public GameTest {
protected:
    static AtoBReceiverAnimator& receiver(const std::string& name, const std::string& receivers, int priority) {
        std::string json = R"({"AtoBReceiverAnimator": {"_icon": "icon", "_priority": )" + std::to_string(priority) +
                           R"(, "_receivers": )" + receivers + R"(}, "children": [{"name": "icon", "Image": {}}]})";
        Object& made = Template::read(name, json)->copy();
        made.setName(name);
        return *made.get<AtoBReceiverAnimator>();
    }
    static std::string found(const char* name) {
        auto* receiver = AtoBReceiverAnimator::findReceiver(name);
        return receiver ? receiver->object().name().string() : "none";
    }
};

TEST_F(ReceiversTest, TheForemostCounterAnswers) {
    EXPECT_EQ(found("coins"), "none");
    receiver("screen", R"(["coins", "tickets"])", 1);
    receiver("second", R"(["coins"])", 1);
    receiver("hidden", R"(["stars"])", 0);
    EXPECT_EQ(found("coins"), "screen") << "of equals the oldest";
    // Priority 0 keeps a counter from answering to its list, though not to its own object name.
    EXPECT_EQ(found("stars"), "none");
    EXPECT_EQ(found("hidden"), "hidden") << "by the object's name";

    receiver("any", R"(["default"])", 1);
    auto& dialog = receiver("dialog", R"(["coins"])", 2);
    EXPECT_EQ(found("coins"), "dialog");
    // A name may itself be a JSON list. No counter lists pearls, but tickets has one, and that
    // goes before the default.
    EXPECT_EQ(found(R"(["pearls", "tickets"])"), "screen");
    EXPECT_EQ(found("pearls"), "any");
    dialog.object().destroy();
    EXPECT_EQ(found("coins"), "screen") << "at once, not at the end of the frame";
}
