#pragma once

#include "base/life/event.hpp"
#include "base/value/value.hpp"

class Tracked;

// The server keeps what the player had earned, but not claimed, when its day, season or letter ended.
namespace LeftBehind {
bool waits();  // as far as the device knows
// Shows it, and goes on when he has taken it; at once when there is nothing.
void handOver(const Tracked& owner, Action next);
// The same when something has only just ended, and the device may not know yet that it left anything.
void fetch(const Tracked& owner, Action next);
// For a claim that was refused. When its time was over, what it would have brought has been left behind; else the
// player reads that it did not come, unless he has it already: by an earlier tap, or by his other device.
void handOverOrApologize(bool hasIt = false);
// What was paid last time just as the game was killed, so that he has not seen it.
void tellUnseen(Action next);
// What was paid a while before he is shown it, as the chests of a round are: this device tells it in the next lobby,
// unless he has seen it by then.
void keepUntilSeen(const List& tokens);
void hasBeenSeen();
}  // namespace LeftBehind
