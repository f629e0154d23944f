#pragma once

#include "base/life/event.hpp"

namespace Game {
// Enters maintenance. Whatever it has held up is called once, when the player tries again.
void waitOutMaintenance(Action again);
}  // namespace Game
