#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/scene/scene.hpp"

// A world of its own, in which each frame takes a tenth of a second.
class GameTest : public testing::Test {
protected:
    GameTest() {
        Clock::current().useFake(1'800'000'000, 0.1);
        Log::setQuiet(true);
        Log::onLine().add([this](LogKind kind, std::string_view line) {
            if (kind != LogKind::Message) logged += std::string(line) + "\n";
        });
    }
    void frames(int count = 1) { FrameLoop::current().steps(count); }
    void seconds(double time) { frames(static_cast<int>(time * 10 + 0.5)); }
    void tell(std::string_view what) { (told += what) += ' '; }
    std::string take() { return std::exchange(told, {}); }

    std::string told, logged;  // above the world, whose end may still tell and log
    World world;
    World::Enter entered{world};
};
