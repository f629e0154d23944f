#pragma once

class Object;

namespace Helpers {
// Draws the object before all else of its layer, where it stands, until it is called with false: for tutorials.
void bringForward(Object& object, bool enable);
// Draws it above all layers, also above what keeps taps from them: for dialogs without whose answer nothing goes on.
void showAboveAll(Object& object);
}  // namespace Helpers
