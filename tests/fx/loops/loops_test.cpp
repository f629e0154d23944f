#include "engine/draw/image.hpp"
#include "engine/template/template.hpp"
#include "fx/loops/animation_mediator.hpp"
#include "fx/loops/quick_animation.hpp"
#include "tests/framework/game_test.hpp"

class LoopsTest : public GameTest {
protected:
    static Object& loop(const std::string& kind, const std::string& more = "") {
        return Template::read("loop", R"({"Image": {}, "QuickAnimation": {"_anim": ")" + kind + "\"" + more + "}}")
            ->copy();
    }
};

TEST_F(LoopsTest, EachKindMovesAndNeverStops) {
    auto state = [](Object& object) {
        return std::tuple(object.rotation(), object.scale().x, object.anchoredPosition().y,
                          object.get<Image>()->alpha());
    };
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

TEST_F(LoopsTest, AGroupComesIntoStep) {
    const char* group = R"(, "_syncronizationGroup": "stars")";
    Object &first = loop("SmoothBob", group), &alone = loop("SmoothBob");
    seconds(0.7);
    Object& second = loop("SmoothBob", group);
    seconds(0.5);
    EXPECT_NE(first.rotation(), second.rotation());
    AnimationMediator::DispatchSyncronizeAnimations("stars");
    AnimationMediator::DispatchSyncronizeAnimations("stars");
    seconds(0.5);
    EXPECT_EQ(first.rotation(), second.rotation());
    EXPECT_NE(first.rotation(), alone.rotation());
}
