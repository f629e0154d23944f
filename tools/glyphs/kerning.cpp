/*
 * Builds a table with the kerning of each pair of glyphs, then merges its equal rows, turns it on
 * its side to merge equal columns with the same routine, and turns it back. The pair i, j is then
 * found at rows[rowOf[i]][columnOf[j]].
 */
#include "tools/glyphs/kerning.hpp"

#include <stb/stb_truetype.h>

#include <cmath>
#include <map>

namespace {
// Gives equal lists equal numbers and keeps one of each.
std::vector<int> number(std::vector<std::vector<int>>& lists) {
    std::map<std::vector<int>, int> known;
    std::vector<int> numbers;
    std::vector<std::vector<int>> kept;
    for (std::vector<int>& list : lists) {
        // The size is read before the insertion, so numbers start at 0 and equal the list's
        // position in kept.
        auto [at, fresh] = known.emplace(list, static_cast<int>(known.size()));
        numbers.push_back(at->second);
        if (fresh) kept.push_back(std::move(list));
    }
    lists = std::move(kept);
    return numbers;
}

std::vector<std::vector<int>> turned(const std::vector<std::vector<int>>& rows) {
    // The first row gives the width: there must be one, and no other may be longer.
    std::vector<std::vector<int>> columns(rows[0].size());
    for (const std::vector<int>& row : rows)
        for (size_t i = 0; i < row.size(); ++i) columns[i].push_back(row[i]);
    return columns;
}
}  // namespace

Kerning::Kerning(const stbtt_fontinfo& font, const std::vector<int>& glyphs, float scale) {
    for (int left : glyphs) {
        std::vector<int>& row = rows.emplace_back();
        for (int right : glyphs) {
            auto units = static_cast<float>(stbtt_GetGlyphKernAdvance(&font, left, right));
            // At a scale of 0.032, -100 units are -3.2 pixels or -12.8 quarters, kept as -13.
            row.push_back(static_cast<int>(std::lround(units * scale * 4)));
        }
    }
    rowOf = number(rows);
    std::vector<std::vector<int>> columns = turned(rows);
    columnOf = number(columns);
    rows = turned(columns);
}
