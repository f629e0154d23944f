/*
 * Turns a disc in steps of 7 degrees a frame for twenty frames, then checks that the pointer
 * following it was pushed aside and settles back to 0.
 */
#include "features/wheel/trim/wheel_pointer.hpp"
#include "engine/scene/object.hpp"
#include "tests/framework/game_test.hpp"

using WheelPointerTest = GameTest;

TEST_F(WheelPointerTest, ComesToRestOnASlowDeviceToo) {
    Object& disc = Object::make("disc");
    Object& nib = Object::make("nib");
    nib.add<WheelPointer>().follow(disc);
    float farthest = 0;
    for (int i = 0; i < 20; ++i) {
        disc.setRotation(disc.rotation() - 7);
        frames();
        farthest = std::max(farthest, std::abs(nib.rotation()));
    }
    // Without this, a pointer that never moved would pass.
    EXPECT_GT(farthest, 5);
    seconds(5);
    EXPECT_NEAR(nib.rotation(), 0, 0.1);
}
