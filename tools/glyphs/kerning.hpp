#pragma once

#include <vector>

struct stbtt_fontinfo;

// What pairs of glyphs add to the advance between them. Glyphs that lean on others in the same way share a row or a
// column, which leaves a small table instead of thousands of pairs.
struct Kerning {
    std::vector<int> rowOf;              // for each glyph as the left one
    std::vector<int> columnOf;           // as the right one
    std::vector<std::vector<int>> rows;  // in quarters of a pixel: finer steps show in no text

    Kerning(const stbtt_fontinfo& font, const std::vector<int>& glyphs, float scale);
};
