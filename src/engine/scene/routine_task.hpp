#pragma once

#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/scene/component.hpp"

// One call that has been put off, as the scene keeps it.
struct Routine::Task {
    Ref<Component> owner;
    std::function<bool()> call;  // true: again in the next frame
    double seconds;              // still to wait
    int64_t since;               // the frame in which it was asked for
};
