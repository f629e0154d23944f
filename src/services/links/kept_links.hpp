#pragma once

#include "base/value/value.hpp"

// Links that bring the player something, such as a bonus code. Who closes the game before he has reached the lobby
// finds them there the next time: they wait on the device from their first moment until the server has heard of them.
namespace KeptLinks {
void keep(const Text& name, const Value& value);
void settled(const Text& name, const Value& value);
List all();  // each a list of name and value
}  // namespace KeptLinks
