#pragma once

#include <ctime>

#include "engine/run/frame_loop.hpp"

// The processor's time for the action and the frame that follows, in milliseconds. Nothing is drawn without a renderer.
template <class Act>
double frameAfter(const Act& action) {
    std::clock_t start = std::clock();
    action();
    FrameLoop::current().step();
    return 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}
