#pragma once

#include "base/value/value.hpp"

struct CommandCall;
struct RoundOver;

// So many supplies, a token for each: every other one is something that his first unfinished room lacks, the rest come
// by rarity. They are not paid. Boxes that are opened together hold what each would hold alone.
List drawSupplies(CommandCall& call, int32_t count, int32_t boxes = 1);

// Pays so many for a round, and puts them into the capsules that come after its end.
void dealCapsuleSupplies(CommandCall& call, const RoundOver& round, int32_t count);
