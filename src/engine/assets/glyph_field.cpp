#include "engine/assets/glyph_field.hpp"

#include <stb/stb_truetype.h>

#include <algorithm>
#include <cmath>

namespace {
struct Point {
    float x;
    float y;
};

struct Line {
    Point from;
    Point to;
};

// The outline as straight lines in the field's pixels. Eight for a curve are off by less than a fifth of a pixel.
std::vector<Line> outline(const stbtt_fontinfo& font, int glyph, float scale, int left, int top) {
    constexpr int steps = 8;
    stbtt_vertex* vertices = nullptr;
    int count = stbtt_GetGlyphShape(&font, glyph, &vertices);
    auto point = [&](float x, float y) {
        return Point{x * scale - static_cast<float>(left), -y * scale - static_cast<float>(top)};
    };
    std::vector<Line> lines;
    Point pen{};
    auto lineTo = [&](Point to) {
        lines.push_back({pen, to});
        pen = to;
    };
    for (int i = 0; i < count; ++i) {
        const stbtt_vertex& v = vertices[i];
        Point to = point(v.x, v.y), a = point(v.cx, v.cy), b = point(v.cx1, v.cy1), from = pen;
        if (v.type == STBTT_vmove) pen = to;
        if (v.type == STBTT_vline) lineTo(to);
        if (v.type != STBTT_vcurve && v.type != STBTT_vcubic) continue;
        for (int s = 1; s <= steps; ++s) {
            float t = static_cast<float>(s) / steps, u = 1 - t;
            if (v.type == STBTT_vcurve)
                lineTo(
                    {u * u * from.x + 2 * u * t * a.x + t * t * to.x, u * u * from.y + 2 * u * t * a.y + t * t * to.y});
            else
                lineTo({u * u * u * from.x + 3 * u * u * t * a.x + 3 * u * t * t * b.x + t * t * t * to.x,
                        u * u * u * from.y + 3 * u * u * t * a.y + 3 * u * t * t * b.y + t * t * t * to.y});
        }
    }
    stbtt_FreeShape(&font, vertices);
    return lines;
}

float squaredDistance(const Line& line, float x, float y) {
    float dx = line.to.x - line.from.x, dy = line.to.y - line.from.y, length = dx * dx + dy * dy;
    float t = length > 0 ? std::clamp(((x - line.from.x) * dx + (y - line.from.y) * dy) / length, 0.f, 1.f) : 0;
    float px = line.from.x + t * dx - x, py = line.from.y + t * dy - y;
    return px * px + py * py;
}

// How often the outline runs around each pixel of a row.
void windings(const std::vector<Line>& lines, float y, std::vector<int>& row) {
    std::fill(row.begin(), row.end(), 0);
    for (const Line& line : lines) {
        bool down = line.from.y <= y && line.to.y > y, up = line.to.y <= y && line.from.y > y;
        if (!down && !up) continue;
        float x = line.from.x + (y - line.from.y) * (line.to.x - line.from.x) / (line.to.y - line.from.y);
        int first = std::clamp(static_cast<int>(std::ceil(x - .5f)), 0, static_cast<int>(row.size()));
        for (size_t i = static_cast<size_t>(first); i < row.size(); ++i) row[i] += down ? 1 : -1;
    }
}
}  // namespace

GlyphField GlyphField::make(const stbtt_fontinfo& font, int glyph) {
    GlyphField field;
    float scale = stbtt_ScaleForMappingEmToPixels(&font, size);
    int right, bottom;
    stbtt_GetGlyphBitmapBox(&font, glyph, scale, scale, &field.left, &field.top, &right, &bottom);
    if (right <= field.left || bottom <= field.top) return field;
    field.left -= border;
    field.top -= border;
    field.width = right + border - field.left;
    field.height = bottom + border - field.top;
    std::vector<Line> lines = outline(font, glyph, scale, field.left, field.top);

    // Each line only matters to the pixels around it.
    std::vector<float> squared(static_cast<size_t>(field.width) * field.height, border * border);
    for (const Line& line : lines) {
        auto [x0, x1] = std::minmax(line.from.x, line.to.x);
        auto [y0, y1] = std::minmax(line.from.y, line.to.y);
        int endX = std::min(field.width, static_cast<int>(x1) + border + 1);
        int endY = std::min(field.height, static_cast<int>(y1) + border + 1);
        for (int y = std::max(0, static_cast<int>(y0) - border); y < endY; ++y)
            for (int x = std::max(0, static_cast<int>(x0) - border); x < endX; ++x) {
                float& nearest = squared[static_cast<size_t>(y) * field.width + x];
                nearest =
                    std::min(nearest, squaredDistance(line, static_cast<float>(x) + .5f, static_cast<float>(y) + .5f));
            }
    }

    field.bytes.resize(squared.size());
    std::vector<int> inside(field.width);
    for (int y = 0; y < field.height; ++y) {
        windings(lines, static_cast<float>(y) + .5f, inside);
        for (int x = 0; x < field.width; ++x) {
            size_t at = static_cast<size_t>(y) * field.width + x;
            float distance = std::sqrt(squared[at]) * (inside[x] != 0 ? step : -step);
            field.bytes[at] = static_cast<uint8_t>(std::clamp(std::lround(edge + distance), 0L, 255L));
        }
    }
    return field;
}
