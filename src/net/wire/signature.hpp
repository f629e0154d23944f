#pragma once

#include <string>

#include "base/value/value.hpp"

// What proves to the game server that a posted form comes from the game and was not changed on its way. Both sides work
// it out; nothing here knows a player or a connection.
namespace Signature {
// Over all fields but "sig" and "raw", decoded; files are not signed.
std::string make(const Map& fields);

// The order in which the fields are signed: "_" before digits before letters; case counts only between equals, and
// then the small letter goes first.
bool goesBefore(std::string_view a, std::string_view b);
}  // namespace Signature
