#pragma once

#include "base/life/event.hpp"

// What must be there before the first screen: the definition tables, the player, the player's record, and the texts in
// his language. Each step waits for the one before; without a network the requests themselves ask the player what to
// do.
namespace StartUp {
void run(Action ready);
}
