#pragma once

namespace Helpers {
// Whether the player's Lantern Pass has ended, or ends within four days.
bool IsEnchantedPassReadyToRenew();
}  // namespace Helpers
