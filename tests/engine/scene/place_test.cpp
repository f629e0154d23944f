#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "engine/scene/scene.hpp"

namespace {
class Placing : public testing::Test {
protected:
    World world;
    World::Enter entered{world};
    Object& parent = Object::make("parent");
    Object& child = Object::make("child", &parent);
    Placing() {
        parent.setAnchor({0, 0});
        parent.setPivot({0, 0});
        parent.setSize({200, 100});
    }
    void expectAt(Vec2 found, Vec2 wanted) {
        EXPECT_NEAR(found.x, wanted.x, 1e-3);
        EXPECT_NEAR(found.y, wanted.y, 1e-3);
    }
};
}  // namespace

TEST_F(Placing, AnchorsStretchAndWritingReadsBack) {
    child.stretch();
    expectAt(child.size(), {200, 100});
    parent.setWidth(300);
    expectAt(child.size(), {300, 100});
    child.setOffsetMin({10, 20});
    child.setOffsetMax({-30, -5});
    expectAt(child.size(), {260, 75});
    expectAt(child.toWorld(child.rect().position()), {10, 20});
    child.setSize({50, 60});
    expectAt(child.size(), {50, 60});
}

TEST_F(Placing, TurnedAndScaledParentsConvertBothWays) {
    parent.setRotation(90);
    parent.setScale(2);
    child.setAnchor({0, 0});
    child.setAnchoredPosition({10, 0});
    expectAt(child.worldPosition(), {0, 20});
    child.setWorldPosition({7, 9});
    expectAt(child.worldPosition(), {7, 9});
    expectAt(child.toLocal(child.toWorld({3, 4})), {3, 4});
}

TEST_F(Placing, ReparentingKeepsEitherPlace) {
    Object& other = Object::make("other");
    other.setAnchoredPosition({50, 60});
    other.setScale(0.5f);
    child.setRotation(30);
    Vec2 corner = child.toWorld({10, 10});
    child.setParent(&other, Placement::KeepWorld);
    expectAt(child.toWorld({10, 10}), corner);
    Vec2 local = child.anchoredPosition();
    child.setParent(&parent);
    expectAt(child.anchoredPosition(), local);
}

TEST_F(Placing, MovingThePivotInPlaceKeepsTheArt) {
    child.setRotation(45);
    child.setScale({2, 1});
    Vec2 corner = child.toWorld(child.rect().position());
    child.setPivotInPlace({0, 1});
    expectAt(child.toWorld(child.rect().position()), corner);
}
