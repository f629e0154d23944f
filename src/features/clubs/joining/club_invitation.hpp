#pragma once

#include "base/value/text.hpp"

class ServerRequest;

// Follows an invitation that a club has sent to everybody: asks the player, lets him in, and opens his new club.
void followClubInvitation(int32_t clubId, const Text& clubName);

// Why the player did not get into a club that has invited him.
void explainLostInvitation(const ServerRequest& reply);
