/*
 * Checks that the back key reaches a single receiver, the newest active one on the topmost layer
 * that has any, and that pauses hold the key back. A second test covers when losing the focus
 * counts as leaving the game. Page passes the key on to a callback that tells its name, so take()
 * shows who got it.
 */
#include "framework/input/event_mediator.hpp"

#include "engine/run/app_events.hpp"
#include "framework/input/back_receiver.hpp"
#include "framework/input/input_manager.hpp"
#include "tests/framework/game_test.hpp"
#include "tests/support/robot.hpp"

namespace {
class Page : public Component, public IBackReceiver {
    REGISTERED_CLASS
public:
    // Called unchecked, so it must be set before a key arrives; page() does so right after adding
    // the component.
    Action onBack;

private:
    void processBackInput() override { onBack(); }
};
const ClassInfo Page::info("Page", &Component::info, makes<Page>());
}  // namespace

using BackKey = GameTest;

TEST_F(BackKey, ReachesOnlyWhatLiesOnTop) {
    Object &above = Object::make("above"), &below = Object::make("below");
    // The layers are given from top to bottom, so above is asked before below.
    EventMediator::setLayers([&] { return std::vector{&above, &below}; });
    Object& keys = Object::make("keys");
    keys.add<InputManager>();
    keys.add<EventMediator>();
    auto page = [&](const char* name, Object& layer) -> Object& {
        Object& made = Object::make(name, &layer);
        made.add<Page>().onBack = [this, name] { tell(name); };
        return made;
    };
    Robot robot;
    auto press = [&] {
        robot.press(Key::Back);
        return take();
    };
    EXPECT_EQ(press(), "");
    page("first", below);
    page("second", below);
    EXPECT_EQ(press(), "second ");
    Object& third = page("third", above);
    EXPECT_EQ(press(), "third ");
    third.setActive(false);
    EXPECT_EQ(press(), "second ");
    // Three reports of the key going down and the press that follows tell second only once
    // together; the press after that is a new one.
    for (int repeated = 0; repeated < 3; ++repeated) {
        InputAct held;
        held.kind = InputAct::Kind::Key;
        held.key = Key::Back;
        Input::current().report(held);
        robot.run(0.1);
    }
    EXPECT_EQ(press(), "second ") << "a held key is pressed once";
    EXPECT_EQ(press(), "second ");

    // Two pauses are open. Calling resume twice takes back only the first, so the key stays silent
    // until EscapeEventResume ends the other. One resume too many must do no harm.
    Action resume = EventMediator::EscapeEventPause();
    EventMediator::EscapeEventPause();
    resume();
    resume();
    EXPECT_EQ(press(), "");
    EventMediator::EscapeEventResume();
    EXPECT_EQ(press(), "second ");
    EventMediator::EscapeEventResume();
    EXPECT_EQ(press(), "second ");
}

TEST_F(BackKey, LeavingTheGameIsMoreThanLosingTheFocus) {
    Object::make("keys").add<InputManager>();
    InputManager::InputApplicationPause->add([&] { tell("pause"); });
    InputManager::InputApplicationFocus->add([&] { tell("focus"); });
    AppEvents& app = AppEvents::current();
    app.onFocus(true);
    app.onFocus(false);
    app.onFocus(true);
    EXPECT_EQ(take(), "") << "a system dialog came and went";
    // This time a pause lies between losing and regaining the focus, so both events are told, once
    // each.
    app.onFocus(false);
    app.onPause(true);
    app.onFocus(true);
    app.onPause(false);
    EXPECT_EQ(take(), "pause focus ");
}
