#pragma once

#include <cstdint>

struct CommandCall;

// Clocks are put back an hour now and then. Nobody gains by that, and nobody waits long.
constexpr int64_t slightlyAhead = 3600;

// A clock that ran ahead leaves moments behind that are still to come, and whoever waits for them waits long. Once it
// is put right, this goes through the rows of the player and his club: what is said to have happened later than now has
// happened now, and what was to come again later than it ever does comes now. What is paid for keeps its end.
void comeBackFromTheFuture(CommandCall& call);
