#include "framework/input/event_mediator.hpp"

#include "framework/input/back_receiver.hpp"
#include "tests/framework/game_test.hpp"
#include "tests/support/robot.hpp"

namespace {
class Page : public Component, public IBackReceiver {
    REGISTERED_CLASS
public:
    Action onBack;

private:
    void processBackInput() override { onBack(); }
};
const ClassInfo Page::info("Page", &Component::info, makes<Page>());
}  // namespace

using BackKey = GameTest;

TEST_F(BackKey, ReachesOnlyWhatLiesOnTop) {
    Object &above = Object::make("above"), &below = Object::make("below");
    EventMediator::setLayers([&] { return std::vector{&above, &below}; });
    Object::make("mediator").add<EventMediator>();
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
