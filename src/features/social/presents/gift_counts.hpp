#pragma once

#include "base/life/event.hpp"
#include "base/life/world.hpp"

// How much there is to do on the social network: for the badges that count it. It is asked for as soon as the player is
// connected, and again whenever presents were sent or accepted.
namespace GiftCounts {
int32_t Ready();     // friends whom the player has not written to today
int32_t Received();  // presents that he may still accept today
inline const PerWorld<Event<>> OnChange;

void Follow();  // from now on, for the present player
}  // namespace GiftCounts
