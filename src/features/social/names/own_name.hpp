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
// For a field that opens now. What he leaves as it is stays as it is, also when his other device has changed it since.
// When the server doesn't take it he is told, and goes on with what he has written, unless he has to wait.
Edit saving(const Edit& again);
void explain(const ServerRequest& refusal);
}  // namespace OwnName
