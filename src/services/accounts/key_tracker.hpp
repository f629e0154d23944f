#pragma once

#include "base/life/event.hpp"

// Tells the game's server how it reaches the player elsewhere: in the social network, by notifications, and on the
// platform of accounts and offers.
namespace PublishingEngineKeyTracker {
void send(Action callback = {});  // which runs after the reply
}
