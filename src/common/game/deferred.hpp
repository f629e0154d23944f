#pragma once

#include "base/life/callback.hpp"

// Calls that are put off. Each runs exactly once, whatever has ended meanwhile, and outlives screens. One that only
// touches its own object is wrapped: Game::WaitOneFrame(whileAlive(this, [this] { … })).
namespace Game {
// With the next frame steps, before all others. What such a call puts off in turn waits for the frame after.
void WaitOneFrame(Action call);
// In the first frame that lies so many seconds of game time ahead.
void DelayedCallback(Action call, double seconds);
// Runs what WaitOneFrame has put off until now. Frames do it by themselves; the practice server has none.
void runNextFrameCalls();
}  // namespace Game
