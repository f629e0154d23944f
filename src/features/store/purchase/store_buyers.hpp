#pragma once

#include "base/value/text.hpp"

// Who has begun to pay for which product at this device's store, which knows no players and may take the money late: by
// then another one may play here.
namespace StoreBuyers {
void begin(int32_t product);  // whoever plays now
void forget(int32_t product);
// The credential of him whose payment it is; empty when that is who plays, or when nobody knows.
Text otherThanWhoPlays(int32_t product);
}  // namespace StoreBuyers
