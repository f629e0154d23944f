#pragma once

class Object;

namespace Helpers {
// Draws the object before all else of its layer, where it stands, until it is called with false: for tutorials.
void bringForward(Object& object, bool enable);
}  // namespace Helpers
