#pragma once

#include "base/life/event.hpp"

// What must be there before the first screen: the definition tables, the player, the player's record, the texts in his
// language, and the calendar; then the realtime connection opens. Each step waits for the one before; whatever finds no
// server asks the player when to try again.
namespace StartUp {
void run(Action ready);
}
