#pragma once

#include "base/value/text.hpp"

class ServerRequest;

// Changing one's name, from wherever the player may do it.
namespace OwnName {
inline constexpr int32_t typed = 2;  // the "method" of what he has written himself

void edit();                  // the first time he gets some help
void save(const Text& name);  // tells the player when the server doesn't take it
void explain(const ServerRequest& refusal);
}  // namespace OwnName
