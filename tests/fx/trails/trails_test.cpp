#include "fx/trails/particle_trail.hpp"
#include "tests/framework/ui_test.hpp"

class TrailsTest : public UiTest {
protected:
    TrailsTest() {
        Files::resources().write("particles/dots.json", R"({"rate": 20, "loops": true, "life": 1})");
        prefab("shared/SharedParticleTrail", R"({"Particles": {"_effect": "dots", "_playsAtStart": false}})");
        start.setWorldPosition({200, 200});
        end.setWorldPosition({800, 700});
    }
    Object &start = Object::make("start", CanvasManager::GetLayer(CanvasManager::Layer::UI)),
           &end = Object::make("end", start.parent());
};

TEST_F(TrailsTest, EachKindEndsAtItsTargetAndGoes) {
    auto done = [this] { tell("there"); };
    AbstractParticleTrail* trails[] = {
        SharedParticleTrailBezier::Make(&start, &end, Colour::white, {0, 1}, {1, 1}, done),
        SharedParticleTrailBingoRoom::Make(&start, &end, Colour::white, true, done),
        SharedParticleTrailCustom::Make({{200, 200}, start.parent()}, &end, Colour::white, {{300, 600}}, true, done)};
    for (AbstractParticleTrail* trail : trails) {
        ASSERT_TRUE(trail);
        Ref<Object> object = &trail->object();
        trail->animateTrail(0.5);
        seconds(0.3);
        EXPECT_GT(object->get<Particles>()->count(), 0);
        seconds(0.4);
        EXPECT_EQ(take(), "there ");
        ASSERT_TRUE(object);
        EXPECT_LT(distance(object->worldPosition(), {800, 700}), 0.1f);
        seconds(0.6);
        EXPECT_FALSE(object);
    }
}
