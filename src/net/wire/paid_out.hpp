#pragma once

#include "base/value/value.hpp"

// What the server's reply to a post has added to the player's things, as tokens of an expression. A reply calls it
// "payout" or "paid"; one to several commands says it in its parts.
List paidOut(const Value& reply);
