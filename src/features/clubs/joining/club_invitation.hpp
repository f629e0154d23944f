#pragma once

#include "base/value/text.hpp"

class Alliance;
class ServerRequest;
class StringLocalized;

// Follows an invitation that a club has sent to everybody: asks the player, lets him in, and opens his new club.
void followClubInvitation(int32_t clubId, const Text& clubName);

// Whether strangers may come into the player's club without an invitation.
bool isOpenToAll(Alliance& club);
// Whether anybody can be invited there. Regulars would get up for him.
bool takesGuests(Alliance& club);

// Adds to the question whether he leaves his club what he cannot simply take back: the club closes when nobody else is
// left there, may not let him in again, and forgets his rank.
void warnOfLeaving(StringLocalized& question);

// Why the player did not get into a club that has invited him.
void explainLostInvitation(const ServerRequest& reply);
