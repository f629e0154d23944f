#pragma once

#include <cstddef>

#include "engine/draw/detail/draw_list.hpp"

enum class CutResult { Whole, Gone, Cut };

// Cuts a quad to an upright rectangle. What remains of it comes as further quads: at most three.
CutResult cutQuad(const DrawVertex* quad, const Rect& clip, DrawVertex* result, size_t& count);
