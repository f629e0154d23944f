#pragma once

#include "engine/draw/renderer.hpp"
#include "engine/platform/profile.hpp"

// A screen that nobody sees, as large as the device's. From then on each frame is drawn, which takes its time.
inline std::unique_ptr<Renderer> openOffscreen() {
    const PlatformProfile& screen = PlatformProfile::current();
    Renderer::Options options;
    options.target = Renderer::Target::Offscreen;
    options.width = static_cast<int>(screen.width);
    options.height = static_cast<int>(screen.height);
    return Renderer::open(options);
}
