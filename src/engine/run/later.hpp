#pragma once

#include <functional>

// Runs the call at the beginning of a frame, never inside this one, once the seconds of real time have passed. It
// belongs to the world and outlives screens; what should end with an object is a routine of that object.
void later(std::function<void()> call, double seconds = 0);
