#pragma once

#include "engine/layout/layout.hpp"

// How a reward says that it can be claimed: its frame swells and shrinks until it is stopped.
namespace ReadyPulse {
void start(Object* frame, float scale, double seconds);
void stop(Object* frame);  // all that moves it; it has its own size again
}  // namespace ReadyPulse

// Arranges the things of a reward on one tile: a single one fills it, two stand side by side, and of more the first
// stands above the others.
class PrizeTile : public LayoutControl {
    REGISTERED_CLASS
private:
    LayoutWish measure(Axis) override { return {}; }
    void arrange(Axis axis) override;
};
