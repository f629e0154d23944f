/*
 * Cuts a draw list down to what can be seen, so that fewer pixels are filled. `findSolid` first
 * goes from the front to the back and collects rectangles that hide what is behind them; `cut`
 * then goes through the pieces in drawing order and drops or splits their quads around those. A
 * piece that stays whole still refers to the list's vertices, while a split one refers to new ones
 * in `_made`. `_solid` runs from the front to the back, so its first `_before` entries are those
 * in front of the current piece.
 */
#include "engine/draw/driver/hidden.hpp"

#include <algorithm>
#include <cmath>

#include "engine/draw/detail/cut.hpp"
#include "engine/draw/driver/textures.hpp"
#include "engine/draw/sprite.hpp"

namespace {
float areaOf(const Rect& rect) {
    return rect.width * rect.height;
}

Rect boundsOf(const DrawVertex* four) {
    auto [left, right] = std::minmax({four[0].at.x, four[1].at.x, four[2].at.x, four[3].at.x});
    auto [bottom, top] = std::minmax({four[0].at.y, four[1].at.y, four[2].at.y, four[3].at.y});
    return Rect::around({left, bottom}, {right, top});
}

// Half the cross product of the diagonals, which also holds for tilted quads. For 4 by 3 pixels
// they are (4, 3) and (-4, 3): (12 + 12) / 2 = 12.
float areaOf(const DrawVertex* four) {
    Vec2 one = four[2].at - four[0].at, other = four[3].at - four[1].at;
    return std::abs(one.x * other.y - one.y * other.x) / 2;
}

// An estimate for tilted quads: their area is taken to leave the screen in the same share as their
// bounds do.
float pixelsOf(const DrawVertex* four, const Rect& screen) {
    Rect bounds = boundsOf(four), shown = bounds.common(screen);
    return shown.empty() ? 0 : areaOf(four) * areaOf(shown) / areaOf(bounds);
}

// As its picture is, or mirrored.
bool isUpright(const DrawVertex* four) {
    // The texture coordinates are compared too, so that a picture turned by a quarter is not taken
    // for an upright one.
    const DrawVertex &a = four[0], &b = four[1], &c = four[2], &d = four[3];
    return a.at.y == b.at.y && b.at.x == c.at.x && c.at.y == d.at.y && d.at.x == a.at.x && a.uv.y == b.uv.y &&
           b.uv.x == c.uv.x;
}

// Neither faint nor a light.
bool isFull(const DrawVertex* four) {
    // The colours are joined with "and", so the top byte is 255 only if it is so at all four
    // corners.
    constexpr uint32_t light = 0xff00;
    return (four[0].colour & four[1].colour & four[2].colour & four[3].colour) >> 24 == 255 &&
           !(four[0].effects & light);
}

// How an upright quad lays its texture on the screen.
struct Laid {
    Laid(const DrawVertex* four, const Texture& texture) : _at(four[0].at) {
        Vec2 size{static_cast<float>(texture.width()), static_cast<float>(texture.height())};
        _from = four[0].uv * size;
        Vec2 to = four[2].uv * size, reach = four[2].at - _at;
        // Screen pixels for each texture pixel, negative where the picture is mirrored. With 32
        // texture pixels over 64 on the screen it is 2, so a pixel 8 beyond `_from` lies 16 beyond
        // `_at`.
        _scale = {reach.x / (to.x - _from.x), reach.y / (to.y - _from.y)};
        shown = Rect::around(_from, to);
    }
    Rect placeOf(const Rect& part) const { return Rect::around(placeOf(part.position()), placeOf(part.end())); }
    Vec2 placeOf(Vec2 pixel) const { return _at + (pixel - _from) * _scale; }

    Rect shown;  // of the texture

private:
    Vec2 _at, _from, _scale;
};

// Whether both make one rectangle.
bool meet(const Rect& a, const Rect& b) {
    auto same = [](float one, float other) { return std::abs(one - other) < 0.02f; };
    if (same(a.x, b.x) && same(a.width, b.width)) return same(a.endY(), b.y) || same(b.endY(), a.y);
    if (same(a.y, b.y) && same(a.height, b.height)) return same(a.endX(), b.x) || same(b.endX(), a.x);
    return false;
}
}  // namespace

const std::vector<Hidden::Shown>& Hidden::cut(const DrawList& list, Vec2 screen) {
    _list = &list;
    _screen = Rect::at({}, screen);
    // Savings below this are not worth more quads. On a screen of 1280 by 720 it is 2304 pixels.
    _least = areaOf(_screen) / 400;
    findSolid();
    _before = _solid.size();
    _shown.clear();
    _made.clear();
    _masks.clear();
    size_t first = 0;
    for (size_t i = 0; i < list.pieces.size(); first += list.pieces[i++].vertices) {
        const DrawPiece& piece = list.pieces[i];
        while (_before > 0 && _solid[_before - 1].piece <= i) --_before;
        // What comes before the last blur passes uncut, as the blur reads it from all around.
        // Masks are followed for each piece after it, even if nothing of the piece is added, or
        // later ones would get the wrong opening.
        if (i + 1 < _firstSharp)
            _shown.push_back({piece, first, false});
        else if (i < _firstSharp)
            addBlur(piece, first);
        else if (_open = openMask(piece); piece.bounds.overlaps(_open) && !isHidden(piece.bounds))
            addPiece(piece, first);
    }
    return _shown;
}

// Pieces

bool Hidden::isHidden(const Rect& bounds) const {
    // Only a single solid place that covers all of it counts here; what several cover together is
    // left to `addRest`.
    Rect shown = bounds.common(_screen);
    for (size_t i = 0; i < _before; ++i) {
        const Rect& solid = _solid[i].place;
        if (solid.x <= shown.x && solid.y <= shown.y && solid.endX() >= shown.endX() && solid.endY() >= shown.endY())
            return true;
    }
    return false;
}

bool Hidden::isLarge(const DrawPiece& piece) const {
    return piece.pixels >= _least && piece.state.kind != DrawKind::Glyphs;
}

// Follows which masks are open: a piece shows nothing outside of them.
Rect Hidden::openMask(const DrawPiece& piece) {
    size_t depth = piece.state.masks;
    // Forgets the masks from this depth on. After a Lower at depth 0 none is left, so the next
    // Raise begins a new rectangle instead of being joined to the old one.
    if (piece.state.stencil == Stencil::Lower) _masks.resize(std::min(_masks.size(), depth));
    // A depth that was not followed, such as one raised before the last blur, counts as the whole
    // screen: that cuts too little, never too much.
    Rect open = depth > 0 && depth <= _masks.size() ? _masks[depth - 1] : _screen;
    if (piece.state.stencil != Stencil::Raise) return open;
    Rect bounds = piece.bounds.common(open);
    if (_masks.size() > depth) bounds = bounds.joined(_masks[depth]);  // a picture in several pieces
    _masks.resize(depth);
    _masks.push_back(bounds);
    return open;
}

// Where something is solid all is cut alike, also masks: they are taken away as they were made.
void Hidden::addPiece(const DrawPiece& piece, size_t first) {
    size_t made = _made.size();
    bool whole = true;
    const DrawVertex* vertices = &_list->vertices[first];
    // Every quad must be added even after one was cut, because the piece then takes all its
    // vertices from `_made`. A piece that is not large skips this and stays whole.
    for (uint32_t i = 0; isLarge(piece) && i < piece.vertices; i += 4) whole &= addQuad(piece, vertices + i);
    if (!whole) return addMade(piece, made);
    _made.resize(made);
    _shown.push_back({piece, first, false});
}

// Replaces the blur's quads by one over the whole screen, less the solid places in front. Nothing
// was made before it, so all of `_made` is its own.
void Hidden::addBlur(const DrawPiece& piece, size_t first) {
    const DrawVertex& any = _list->vertices[first];
    DrawVertex whole[4] = {any, any, any, any};
    whole[1].at = {_screen.width, 0}, whole[2].at = _screen.end(), whole[3].at = {0, _screen.height};
    whole[0].at = {};
    addRest(whole, _before);
    addMade(piece, 0);
    if (_made.empty()) _shown.clear();  // nothing shows through it
}

// Takes the vertices from there on.
void Hidden::addMade(DrawPiece piece, size_t first) {
    // Count, bounds and pixels are taken anew from the made quads, since `Batching` weighs and
    // places pieces by them. A piece with no quads left disappears.
    piece.vertices = static_cast<uint32_t>(_made.size() - first);
    piece.bounds = {};
    piece.pixels = 0;
    for (size_t i = first; i < _made.size(); i += 4) {
        piece.bounds = piece.bounds.joined(boundsOf(&_made[i]).common(_screen));
        piece.pixels += pixelsOf(&_made[i], _screen);
    }
    if (piece.vertices > 0) _shown.push_back({piece, first, true});
}

// Each of these says whether the quad is still whole.

bool Hidden::addQuad(const DrawPiece& piece, const DrawVertex* four) {
    Rect bounds = boundsOf(four).common(_screen), open = bounds.common(_open);
    if (open.empty()) return false;
    // If the mask takes away too little, the quad is not cut to it. Otherwise it is cut to the
    // opening, widened to whole pixels: 10.3 to 20.6 becomes 10 to 21. The piece keeps its state,
    // so the mask still decides at the edge.
    if (areaOf(bounds) - areaOf(open) < _least) return addInked(piece, four);
    addWithin(four,
              Rect::around({std::floor(open.x), std::floor(open.y)}, {std::ceil(open.endX()), std::ceil(open.endY())}),
              _before);
    return false;
}

// Keeps only those parts of the quad where the sprite is inked. This needs an upright quad, as the
// parts are rectangles in the texture and must be rectangles on the screen too.
bool Hidden::addInked(const DrawPiece& piece, const DrawVertex* four) {
    if (!piece.sprite || piece.sprite->inked.empty() || piece.needs & SmallCopies || areaOf(four) < _least ||
        !isUpright(four))
        return addRest(four, _before);
    Laid laid(four, *piece.state.texture);
    // A quad whose middle lies outside of the sprite's part of the texture cannot be judged by
    // that sprite's inked places.
    if (!piece.sprite->part.contains(laid.shown.centre())) return addRest(four, _before);
    for (const Rect& inked : piece.sprite->inked) {
        Rect shown = inked.common(laid.shown);
        if (shown.empty()) continue;
        // In whole pixels, so that neighbours meet without a gap; but not at the quad's own edges.
        Rect place = laid.placeOf(shown), bounds = boundsOf(four);
        // Two parts that share an edge at 30.6 both end at 31. At the quad's own edge the line
        // goes one pixel beyond, so that the cut leaves that edge where it is.
        auto line = [](float at, float edge, float beyond) {
            return std::abs(at - edge) < 0.02f ? edge + beyond : std::round(at);
        };
        addWithin(four,
                  Rect::around({line(place.x, bounds.x, -1), line(place.y, bounds.y, -1)},
                               {line(place.endX(), bounds.endX(), 1), line(place.endY(), bounds.endY(), 1)}),
                  _before);
    }
    return false;
}

// Up to four parts around each of the first of the solid places.
bool Hidden::addRest(const DrawVertex* four, size_t solids) {
    Rect bounds = boundsOf(four).common(_screen);
    if (areaOf(bounds) < _least) solids = 0;  // none of them can hide enough of it
    while (solids > 0 && areaOf(_solid[solids - 1].place.common(bounds)) < _least) --solids;
    if (solids == 0) {
        _made.insert(_made.end(), four, four + 4);
        return true;
    }
    Rect hidden = _solid[--solids].place.common(bounds);
    // Strips below and above take the full width, those at the sides only the height between, so
    // that none overlap. A hole from (20, 30) to (60, 70) in 100 by 100 leaves 3000 + 3000 + 800 +
    // 1600 = 8400 pixels. A quad that is hidden entirely leaves nothing.
    for (const Rect& side : {Rect::around(bounds.position(), {bounds.endX(), hidden.y}),
                             Rect::around({bounds.x, hidden.endY()}, bounds.end()),
                             Rect::around({bounds.x, hidden.y}, {hidden.x, hidden.endY()}),
                             Rect::around({hidden.endX(), hidden.y}, {bounds.endX(), hidden.endY()})})
        if (!side.empty()) addWithin(four, side, solids);
    return false;
}

bool Hidden::addWithin(const DrawVertex* four, const Rect& place, size_t solids) {
    DrawVertex made[16];
    size_t corners = 0;
    // A quad that lies within the place goes on with its own vertices and may still count as
    // whole.
    if (cutQuad(four, place, made, corners) == CutResult::Whole) return addRest(four, solids);
    for (size_t i = 0; i < corners; i += 4) addRest(made + i, solids);
    return false;
}

// What hides others

void Hidden::findSolid() {
    _solid.clear();
    _firstSharp = _list->pieces.size();
    const DrawVertex* vertices = _list->vertices.data() + _list->vertices.size();
    while (_firstSharp > 0 && _list->pieces[_firstSharp - 1].state.kind != DrawKind::Blur) {
        const DrawPiece& piece = _list->pieces[--_firstSharp];
        // Steps back along with the piece, before any `continue`, or the vertices of all further
        // pieces would be wrong.
        vertices -= piece.vertices;
        const DrawState& state = piece.state;
        // Bounds alone don't tell what masks, other stencil steps or materials leave of a piece,
        // so these hide nothing.
        if (!isLarge(piece) || state.stencil != Stencil::Test || state.masks > 0 || state.material) continue;
        if (state.texture && (!piece.sprite || piece.sprite->solid.empty())) continue;
        if (state.texture && Textures::stale(*state.texture)) continue;  // its pixels may still be on their way
        addSolid(piece, vertices);
    }
}

// In whole pixels, so that what is cut meets without a gap; less one in which a picture may mix with what is beside it.
void Hidden::addSolid(const DrawPiece& piece, const DrawVertex* vertices) {
    const Texture* texture = piece.state.texture;
    _joined.clear();
    for (const DrawVertex* four = vertices; four != vertices + piece.vertices; four += 4) {
        if (!isUpright(four) || !isFull(four)) continue;
        if (!texture) {
            join(boundsOf(four));
            continue;
        }
        Laid laid(four, *texture);
        if (Rect solid = piece.sprite->solid.common(laid.shown); !solid.empty()) join(laid.placeOf(solid));
    }
    // Shrinking waits until the quads are joined, so that only the outer edge loses a pixel and
    // small tiles can add up to `_least`. A colour from 10.3 to 50.7 gives 11 to 50, a picture
    // there 12 to 49.
    for (const Rect& joined : _joined) {
        Rect shown = joined.grown(texture ? -1 : 0).common(_screen);
        Vec2 low{std::ceil(shown.x), std::ceil(shown.y)}, high{std::floor(shown.endX()), std::floor(shown.endY())};
        Rect whole = Rect::at(low, high - low);
        // `_firstSharp` is still the number of the piece at hand here; by it `cut` tells which
        // places lie in front.
        if (!whole.empty() && areaOf(whole) >= _least) _solid.push_back({whole, _firstSharp});
    }
}

// The quads of a stretched or tiled picture come side by side and row by row.
void Hidden::join(Rect part) {
    // A joined part may meet the one before it in turn. Of four tiles, two by two, the first two
    // make a row; the third stands alone until the fourth completes its row, which then joins the
    // first. Only the last part is compared, so this relies on that order.
    for (; !_joined.empty() && meet(_joined.back(), part); _joined.pop_back()) part = part.joined(_joined.back());
    _joined.push_back(part);
}
