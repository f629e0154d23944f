#pragma once

#include "base/value/value.hpp"

struct CommandCall;

// So many supplies, a token for each: every other one is something that his first unfinished room lacks, the rest come
// by rarity. They are not paid.
List drawSupplies(CommandCall& call, int32_t count);

// Pays so many, and puts them into the capsules of the round that has just ended.
void dealCapsuleSupplies(CommandCall& call, int32_t count);
