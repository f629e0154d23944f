#pragma once

#include <vector>

#include "base/geometry/vec2.hpp"

class Texture;

// Which parts of an atlas page hide whatever lies behind them, in its pixels: the paper of a dialog, the cover of a
// book. The renderer leaves out what nobody can see there.
struct SolidParts {
    static void add(const Texture& texture, const Rect& part);
    static const std::vector<Rect>& of(const Texture& texture);
    static void forget(const Texture& texture);
};
