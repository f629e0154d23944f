#include "engine/draw/detail/cut.hpp"

namespace {
uint32_t mixBytes(uint32_t from, uint32_t to, float amount) {
    if (from == to) return from;
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        float a = static_cast<float>(from >> shift & 255), b = static_cast<float>(to >> shift & 255);
        result |= static_cast<uint32_t>(a + (b - a) * amount + 0.5f) << shift;
    }
    return result;
}

DrawVertex between(const DrawVertex& a, const DrawVertex& b, float amount) {
    DrawVertex v = a;
    v.at = mix(a.at, b.at, amount);
    v.uv = mix(a.uv, b.uv, amount);
    v.colour = mixBytes(a.colour, b.colour, amount);
    v.slope += (b.slope - a.slope) * amount;
    v.edge += (b.edge - a.edge) * amount;
    return v;
}

// Keeps what lies where `inside` is not negative; each edge adds one corner at most.
template <class Distance>
size_t cutEdge(const DrawVertex* from, size_t count, DrawVertex* to, Distance inside) {
    size_t made = 0;
    for (size_t i = 0; i < count; ++i) {
        const DrawVertex &a = from[i], &b = from[(i + 1) % count];
        float da = inside(a.at), db = inside(b.at);
        if (da >= 0) to[made++] = a;
        if ((da >= 0) != (db >= 0)) to[made++] = between(a, b, da / (da - db));
    }
    return made;
}
}  // namespace

CutResult cutQuad(const DrawVertex* quad, const Rect& clip, DrawVertex* result, size_t& count) {
    Vec2 low = quad[0].at, high = low;
    for (int i = 1; i < 4; ++i) {
        low = {std::min(low.x, quad[i].at.x), std::min(low.y, quad[i].at.y)};
        high = {std::max(high.x, quad[i].at.x), std::max(high.y, quad[i].at.y)};
    }
    if (low.x >= clip.x && low.y >= clip.y && high.x <= clip.endX() && high.y <= clip.endY()) return CutResult::Whole;
    if (low.x >= clip.endX() || low.y >= clip.endY() || high.x <= clip.x || high.y <= clip.y) return CutResult::Gone;

    DrawVertex one[10], other[10];
    size_t corners = cutEdge(quad, 4, one, [&](Vec2 p) { return p.x - clip.x; });
    corners = cutEdge(one, corners, other, [&](Vec2 p) { return clip.endX() - p.x; });
    corners = cutEdge(other, corners, one, [&](Vec2 p) { return p.y - clip.y; });
    corners = cutEdge(one, corners, other, [&](Vec2 p) { return clip.endY() - p.y; });
    if (corners < 3) return CutResult::Gone;

    count = 0;
    for (size_t i = 1; i + 1 < corners; i += 2)
        for (size_t corner : {size_t{0}, i, i + 1, std::min(i + 2, corners - 1)}) result[count++] = other[corner];
    return CutResult::Cut;
}
