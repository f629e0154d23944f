#pragma once

#include <cstdint>

struct CommandCall;

// Announced for each group that has changed something, so many times.
struct Converted {
    int32_t group, times;
};

// Changes all that the conversions of a group can take from the player, and says so in the reply's "item_conversions".
// A conversion gives its "payout", and as many drawn "supplies" as it names. False when there was nothing, or when the
// group has run in this command already.
bool convertItems(CommandCall& call, int32_t groupId);
