#pragma once

#include <cstdint>

struct CommandCall;

// Changes all that the conversions of a group can take from the player, and says so in the reply's "item_conversions".
// A conversion gives its "payout", and as many drawn "supplies" as it names. False when there was nothing, or when the
// group has run in this command already.
bool convertItems(CommandCall& call, int32_t groupId);
