#include "framework/canvas/screen_use.hpp"

#include <gmock/gmock.h>

#include "base/value/json.hpp"
#include "engine/draw/image.hpp"
#include "engine/platform/profile.hpp"
#include "engine/puppet/puppet.hpp"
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

TEST_F(GameTest, FacesAreNotToBeCoveredButBodiesAndSpentBurstsMayBe) {
    PlatformProfile& screen = PlatformProfile::current();
    screen.width = 1920, screen.height = 1080, screen.unsafe = {};
    auto stand = [](const char* name, const char* joint) {
        PuppetKind::add(name,
                        Map{{"size", List{200, 400}},
                            {"joints", List{Map{{"name", joint}, {"parent", -1}, {"pivot", List{100, 240}}}}},
                            {"parts", List()}},
                        Map{{"clips", Map{{"idle", Map{{"length", 1}}}}}});
        Object& made = Object::make(name);
        made.setSize({200, 400});
        made.setWorldPosition({500, 500});
        made.add<Puppet>().setPuppet(name);
    };
    Object& toast = Object::make("toast");
    Rect face = Rect::at({400, 540}, {200, 160}), body = Rect::at({400, 300}, {200, 160});
    stand("burst", "sparks");
    frames(2);
    EXPECT_EQ(ScreenUse(toast).coverage(face), 0);
    stand("hedgehog", "head");
    frames(2);
    EXPECT_NEAR(ScreenUse(toast).coverage(face), 160.0 / 240, 0.01);
    EXPECT_EQ(ScreenUse(toast).coverage(body), 0);
}
