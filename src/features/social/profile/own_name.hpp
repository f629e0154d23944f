#pragma once

#include "base/value/text.hpp"

// Changing one's name, from wherever the player may do it.
namespace OwnName {
void edit();
void save(const Text& name);  // tells the player when the server doesn't take it
}  // namespace OwnName
