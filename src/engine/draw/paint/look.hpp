#pragma once

#include "base/geometry/colour.hpp"

// How a picture or a text is coloured beyond its own colours. Groups hand theirs down to all below them. A look breaks
// a batch only where that costs less, or where a text with a rim is seen through.
struct Look {
    Colour tint;                 // multiplied; its alpha is the opacity
    Colour overlay{1, 1, 1, 0};  // covers the picture's colours by its alpha: a white flash, a fade to dusk
    float grey = 0;              // 1: no colour left
    float light = 0;             // 1: adds to what lies behind instead of covering it

    // This one seen through what lies above it.
    Look under(const Look& above) const;

    friend constexpr bool operator==(const Look&, const Look&) = default;
};
