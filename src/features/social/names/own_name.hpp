#pragma once

#include <functional>

#include "base/value/text.hpp"

class ServerRequest;
class Tracked;

// Changing one's name, from wherever the player may do it.
namespace OwnName {
inline constexpr int32_t typed = 2;  // the "method" of what he has written himself

using Edit = std::function<void(const Text& written)>;

void edit(const Tracked& screen);  // the first time he gets some help
// Tells the player when the server doesn't take it. He goes on with what he has written, unless he has to wait.
void save(const Text& name, const Edit& again);
void explain(const ServerRequest& refusal);
}  // namespace OwnName
