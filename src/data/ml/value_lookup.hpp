#pragma once

#include "base/value/value.hpp"

// A map with "lookup_type" in the game's data says how the real value is found at the moment it is read: in the
// player's language, from another table, by what the player can afford. All other values stay as they are, so that any
// read can go through here.
namespace ValueLookup {
Value Lookup(const Value& data);
}
