/*
 * Scene objects are measured, looked up by path and given sparks for a limited time. The objects
 * are built in the scene, and the helpers find them there by name or get them directly.
 */
#include "common/scene_helpers/effects.hpp"
#include "common/scene_helpers/geometry.hpp"
#include "common/scene_helpers/paths.hpp"
#include "engine/draw/image.hpp"
#include "tests/framework/ui_test.hpp"

class SceneHelpers : public UiTest {};

TEST_F(SceneHelpers, BoundsLieAroundWhatIsDrawn) {
    EXPECT_TRUE(Helpers::Bounds(std::vector<Ref<Object>>()).empty());
    Object& group = Object::make("group");
    group.setScale(2);
    EXPECT_TRUE(Helpers::Bounds(group).empty());
    // The pictures are 20 wide around -50 and 100, so together they reach from -60 to 110, which
    // is 170. The group's scale of 2 makes that 340 by 20 outside.
    for (float x : {-50.f, 100.f}) {
        Object& picture = Object::make("picture", &group);
        picture.add<Image>();
        picture.setSize({20, 10});
        picture.setLocalPosition({x, 0});
    }
    Rect around = Helpers::Bounds(group), own = Helpers::InverseTransformBounds(group, around);
    EXPECT_EQ(around.size(), (Vec2{340, 20}));
    EXPECT_EQ(own, (Rect{-60, -5, 170, 10}));
    // The group has images but no meshes, so this method finds nothing to measure.
    EXPECT_TRUE(Helpers::Bounds(group, Helpers::BoundingMethod::Mesh, false).empty());
    EXPECT_EQ(Helpers::Corners(own)[1], (Vec2{110, -5}));
}

TEST_F(SceneHelpers, ParticlesComeUntilTheLastCallIsOver) {
    auto& system = Object::make("sparks").add<Particles>();
    system.setEmits(false);
    Helpers::EmitFor(system, 3);
    // The shorter call must not cut the longer one short: sparks still come after 2 seconds and
    // have ended after 3.2.
    Helpers::EmitFor(system, 1);
    seconds(2);
    EXPECT_TRUE(system.emits());
    seconds(1.2);
    EXPECT_FALSE(system.emits());
    Helpers::EmitFor(system, 1);
    // The system goes away before its second is over, and the pending end has to cope with that.
    system.object().destroy();
    seconds(2);
}

TEST_F(SceneHelpers, FindObjectsByPath) {
    Object& lobby = Object::make("lobby");
    Object::make("tile", &lobby);
    // Only the second tile has the label, so a path by name must look past the first.
    Object& second = Object::make("tile", &lobby);
    Object& label = Object::make("label", &second);
    // After "@lobby" the numbers count children from 0, so 1 is the second tile.
    for (const char* path : {"label", "tile/label", "?/lobby/tile/label", "@lobby/1/label"})
        EXPECT_EQ(Helpers::findByPath(path), &label) << path;
    for (const char* path : {"", "@", "@lobby/2", "@lobby/-1", "@lobby/0/label"})
        EXPECT_EQ(Helpers::findByPath(path), nullptr) << path;
    // A JSON list is tried name by name; there is no "bingo", so "lobby" is found.
    EXPECT_EQ(Helpers::FindByName(R"(["bingo", "lobby"])"), &lobby);
    EXPECT_EQ(Helpers::FindByName("[lobby"), nullptr);
}
