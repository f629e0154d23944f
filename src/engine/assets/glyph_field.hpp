#pragma once

#include <cstdint>
#include <vector>

struct stbtt_fontinfo;

// Draws one glyph as a distance field: each pixel says how far it is from the outline. The build makes the common ones
// with it and the game the rest, so both look alike. Unlike the font library's own fields it knows the cubic curves of
// OpenType fonts, and it takes a fraction of a millisecond.
struct GlyphField {
    static constexpr int size = 48;   // pixels per em
    static constexpr int border = 8;  // around the outline
    static constexpr int edge = 128;  // the value on the outline, more is inside
    static constexpr int step = 16;   // for each pixel of distance

    int width = 0;  // 0 when there is nothing to draw
    int height = 0;
    int left = 0;  // from the pen on the baseline to the upper left corner, y down
    int top = 0;
    std::vector<uint8_t> bytes;

    static GlyphField make(const stbtt_fontinfo& font, int glyph);
};
