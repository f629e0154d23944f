#include "framework/canvas/screen_use.hpp"

#include <gmock/gmock.h>

#include "engine/draw/image.hpp"
#include "engine/platform/profile.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "tests/framework/ui_test.hpp"

TEST_F(GameTest, WhatPopsUpMakesWayForButtonsAndIsToldWhichItCovers) {
    PlatformProfile& screen = PlatformProfile::current();
    screen.width = 1920, screen.height = 1080, screen.unsafe = {};
    auto make = [](const char* name, Vec2 middle, Vec2 size) -> Object& {
        Object& made = Object::make(name);
        made.setSize(size);
        made.setWorldPosition(middle);
        made.add<Image>();
        return made;
    };
    Object& play = make("play", {960, 200}, {400, 160});
    play.add<Button>();
    make("ground", {960, 540}, {1920, 1080}).toBack();
    Object& toast = make("toast", {1000, 220}, {600, 120});
    toast.add<Button>();
    frames(2);

    ScreenUse use(toast);
    Rect wish = toast.worldRect(), free = use.freePlace(wish);
    EXPECT_THAT(use.buttonsUnder(wish), testing::ElementsAre(&play));
    EXPECT_THAT(use.buttonsUnder(free), testing::IsEmpty());
    EXPECT_FALSE(free.overlaps(play.worldRect()));
    EXPECT_LT(distance(wish.position(), free.position()), 200) << "and it stays near";

    Object& ribbon = make("ribbon", {960, 700}, {280, 80});
    Object& title = Object::make("title");
    title.setSize({300, 80});
    title.setWorldPosition({960, 700});
    title.add<Label>().setText("Play Again");
    frames(1);
    Rect over = ScreenUse(toast).freePlace(Rect::at({900, 740}, wish.size()));
    EXPECT_FALSE(over.overlaps(ribbon.worldRect())) << "which belongs to its words";

    make("shelf", {960, 250}, {1920, 500}).add<Button>();
    make("bar", {960, 850}, {1920, 460}).add<Button>();
    frames(1);
    Rect high = Rect::at({600, 480}, {600, 200});
    EXPECT_EQ(ScreenUse(toast).freePlace(high).size(), high.size());
    EXPECT_LT(ScreenUse(toast).freePlace(high, 0.7f).height, high.height) << "so it fits between them";
}
