/*
 * Runs endless looping animations and checks that they keep moving, stay around their place and
 * can be brought into step. loop() builds an image with one kind of animation, and the tests
 * compare its state at chosen moments.
 */
#include "engine/draw/image.hpp"
#include "engine/template/template.hpp"
#include "fx/loops/animation_mediator.hpp"
#include "fx/loops/quick_animation.hpp"
#include "tests/framework/game_test.hpp"

class LoopsTest : public GameTest {
protected:
    // The extra fields are pasted in right behind the kind, so they must begin with a comma.
    static Object& loop(const std::string& kind, const std::string& more = "") {
        return Template::read("loop", R"({"Image": {}, "QuickAnimation": {"_anim": ")" + kind + "\"" + more + "}}")
            ->copy();
    }
};

TEST_F(LoopsTest, EachKindMovesAndNeverStops) {
    // Kinds move different things, so rotation, scale, height and alpha are compared together.
    auto state = [](Object& object) {
        return std::tuple(object.rotation(), object.scale().x, object.anchoredPosition().y,
                          object.get<Image>()->alpha());
    };
    // Goes through the enum itself, so a kind added later is tested as well.
    for (auto& [name, value] : EnumInfo::of<QuickAnimation::AnimType>()->members()) {
        SCOPED_TRACE(name);
        Object& made = loop(std::string(name));
        seconds(30.3);
        auto before = state(made);
        seconds(0.3);
        EXPECT_NE(state(made), before);
        made.destroy();
    }
    EXPECT_EQ(logged, "");
}

TEST_F(LoopsTest, WhatFloatsOrBouncesStaysAboveItsPlaceAlsoWhenThatMoves) {
    for (const char* kind : {"Float", "Bounce"}) {
        SCOPED_TRACE(kind);
        Object& made = loop(kind);
        made.setAnchoredPosition({300, 100});
        seconds(0.3);
        made.setAnchoredPosition({500, -200});
        // Steps of 0.37 s sample many phases of the loop; the height stays within 20 above the new
        // place.
        for (int i = 0; i < 20; ++i) {
            seconds(0.37);
            EXPECT_EQ(made.anchoredPosition().x, 500);
            EXPECT_GE(made.anchoredPosition().y, -200);
            EXPECT_LE(made.anchoredPosition().y, -180);
        }
        made.destroy();
    }
}

TEST_F(LoopsTest, AGroupComesIntoStep) {
    const char* group = R"(, "_syncronizationGroup": "stars")";
    Object &first = loop("SmoothBob", group), &alone = loop("SmoothBob");
    seconds(0.7);
    Object& second = loop("SmoothBob", group);
    seconds(0.5);
    EXPECT_NE(first.rotation(), second.rotation());
    AnimationMediator::DispatchSyncronizeAnimations("stars");
    // Asking twice in a row must leave the group in step as well.
    AnimationMediator::DispatchSyncronizeAnimations("stars");
    seconds(0.5);
    EXPECT_EQ(first.rotation(), second.rotation());
    EXPECT_NE(first.rotation(), alone.rotation());
}
