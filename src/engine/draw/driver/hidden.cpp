#include "engine/draw/driver/hidden.hpp"

#include <algorithm>
#include <cmath>

#include "engine/draw/detail/cut.hpp"
#include "engine/draw/driver/textures.hpp"
#include "engine/draw/texture.hpp"

namespace {
float areaOf(const Rect& rect) {
    return rect.width * rect.height;
}

Rect boundsOf(const DrawVertex* four) {
    auto [left, right] = std::minmax({four[0].at.x, four[1].at.x, four[2].at.x, four[3].at.x});
    auto [bottom, top] = std::minmax({four[0].at.y, four[1].at.y, four[2].at.y, four[3].at.y});
    return Rect::around({left, bottom}, {right, top});
}

float areaOf(const DrawVertex* four) {
    Vec2 one = four[2].at - four[0].at, other = four[3].at - four[1].at;
    return std::abs(one.x * other.y - one.y * other.x) / 2;
}

float pixelsOf(const DrawVertex* four, const Rect& screen) {
    Rect bounds = boundsOf(four), shown = bounds.common(screen);
    return shown.empty() ? 0 : areaOf(four) * areaOf(shown) / areaOf(bounds);
}

// Upright, as its picture is, and neither faint nor a light.
bool isPlain(const DrawVertex* four) {
    constexpr uint32_t light = 0xff00;
    const DrawVertex &a = four[0], &b = four[1], &c = four[2], &d = four[3];
    return a.at.y == b.at.y && b.at.x == c.at.x && c.at.y == d.at.y && d.at.x == a.at.x && a.uv.y == b.uv.y &&
           b.uv.x == c.uv.x && (a.colour & b.colour & c.colour & d.colour) >> 24 == 255 && !(a.effects & light);
}

Vec2 sizeOf(const Texture& texture) {
    return {static_cast<float>(texture.width()), static_cast<float>(texture.height())};
}

// Where a part of the texture lies on the screen, less a pixel in which it may mix with what is beside it.
Rect placeOf(const Rect& part, const DrawVertex* four, Vec2 texels) {
    Vec2 from = four[0].uv * texels, shown = four[2].uv * texels - from, size = four[2].at - four[0].at;
    Vec2 scale{size.x / shown.x, size.y / shown.y};
    return Rect::around(four[0].at + (part.position() - from) * scale, four[0].at + (part.end() - from) * scale)
        .grown(-1);
}
}  // namespace

const DrawList& Hidden::cut(const DrawList& list, Vec2 screen) {
    _screen = Rect::at({}, screen);
    _least = areaOf(_screen) / 50;
    findSolid(list);
    if (_solid.empty()) return list;

    _rest.vertices.clear();
    _rest.pieces.clear();
    size_t solids = _solid.size();
    const DrawVertex* from = list.vertices.data();
    for (size_t i = 0; i < list.pieces.size(); from += list.pieces[i++].vertices) {
        DrawPiece piece = list.pieces[i];
        while (solids > 0 && _solid[solids - 1].piece <= i) --solids;
        if (i < _firstSharp || !canBeCut(piece)) {
            _rest.vertices.insert(_rest.vertices.end(), from, from + piece.vertices);
        } else {
            size_t first = _rest.vertices.size();
            bool whole = true;
            for (uint32_t four = 0; four < piece.vertices; four += 4) whole &= addRest(from + four, solids);
            if (!whole) measure(piece, first);
            if (piece.vertices == 0) continue;
        }
        _rest.pieces.push_back(piece);
    }
    return _rest;
}

void Hidden::measure(DrawPiece& piece, size_t first) const {
    piece.vertices = static_cast<uint32_t>(_rest.vertices.size() - first);
    piece.bounds = piece.bounds.common(_screen);
    piece.pixels = 0;
    for (; first < _rest.vertices.size(); first += 4) piece.pixels += pixelsOf(&_rest.vertices[first], _screen);
}

bool Hidden::canBeCut(const DrawPiece& piece) const {
    return piece.pixels >= _least && piece.state.stencil == Stencil::Test && piece.state.kind <= DrawKind::Picture;
}

void Hidden::findSolid(const DrawList& list) {
    _solid.clear();
    _firstSharp = list.pieces.size();
    const DrawVertex* four = list.vertices.data() + list.vertices.size();
    while (_firstSharp > 0 && list.pieces[_firstSharp - 1].state.kind != DrawKind::Blur) {
        const DrawPiece& piece = list.pieces[--_firstSharp];
        four -= piece.vertices;
        const Texture* texture = piece.state.texture;
        if (!canBeCut(piece) || piece.state.masks > 0 || piece.state.material) continue;
        if (texture && Textures::stale(*texture)) continue;  // its pixels may still be on their way
        for (uint32_t i = 0; i < piece.vertices; i += 4) {
            if (!isPlain(four + i) || areaOf(four + i) < _least) continue;
            if (!texture) {
                addSolid(boundsOf(four + i), _firstSharp);
                continue;
            }
            Vec2 texels = sizeOf(*texture);
            Rect shown = Rect::around(four[i].uv * texels, four[i + 2].uv * texels);
            for (const Rect& solid : texture->solidParts())
                if (Rect part = solid.common(shown); !part.empty())
                    addSolid(placeOf(part, four + i, texels), _firstSharp);
        }
    }
}

// In whole pixels, so that what is cut meets without a gap.
void Hidden::addSolid(const Rect& place, size_t piece) {
    Rect shown = place.common(_screen);
    Vec2 low{std::ceil(shown.x), std::ceil(shown.y)}, high{std::floor(shown.endX()), std::floor(shown.endY())};
    Rect whole = Rect::at(low, high - low);
    if (!whole.empty() && areaOf(whole) >= _least) _solid.push_back({whole, piece});
}

// What the first of the solid places leave of a quad, as up to four parts around each. Says whether that is all of it.
bool Hidden::addRest(const DrawVertex* four, size_t solids) {
    Rect bounds = boundsOf(four).common(_screen);
    while (solids > 0 && areaOf(_solid[solids - 1].place.common(bounds)) < _least) --solids;
    if (solids == 0) {
        _rest.vertices.insert(_rest.vertices.end(), four, four + 4);
        return true;
    }
    Rect hidden = _solid[--solids].place.common(bounds);
    for (const Rect& side : {Rect::around(bounds.position(), {bounds.endX(), hidden.y}),
                             Rect::around({bounds.x, hidden.endY()}, bounds.end()),
                             Rect::around({bounds.x, hidden.y}, {hidden.x, hidden.endY()}),
                             Rect::around({hidden.endX(), hidden.y}, {bounds.endX(), hidden.endY()})}) {
        DrawVertex made[16];
        size_t corners = 0;
        if (!side.empty()) cutQuad(four, side, made, corners);
        for (size_t i = 0; i < corners; i += 4) addRest(made + i, solids);
    }
    return false;
}
