#pragma once

#include <string_view>
#include <vector>

class Object;

// How tests find what a player would tap, in journeys as in a browser.
namespace Reach {
// All active objects at a path whose first name may stand anywhere, the topmost first.
std::vector<Object*> objectsAt(std::string_view path);
// Whether a finger on its middle presses it. A label answers through the button that it lies on.
bool answers(Object& object);
}  // namespace Reach
