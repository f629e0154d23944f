#pragma once

#include "data/types/type_row.hpp"

struct CommandCall;

namespace Receipts {
inline constexpr int notTrue = -1, paidAlready = -2;

// Refuses the command unless its "payload" is a true receipt for this row of "iaps" that nobody has been paid for, and
// notes that this player now is. A developer's own receipt counts for developers only.
void redeem(CommandCall& call, const TypeRow& product);
}  // namespace Receipts
