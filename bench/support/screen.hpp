#pragma once

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/frame_loop.hpp"
#include "framework/canvas/canvas_manager.hpp"

// The game's layers on a screen of the design's size, sixty frames a second, without drawing.
struct Screen {
    World world;
    World::Enter entered{world};
    Screen() {
        Log::setQuiet(true);
        Clock::current().useFake(1'800'000'000, 1 / 60.0);
        PlatformProfile::current().width = 1920;
        PlatformProfile::current().height = 1080;
        Object::make("Game").add<CanvasManager>();
    }
    void useContent() { Files::useResources(std::make_unique<DesktopFolder>(CONTENT_FOLDER)); }
};
