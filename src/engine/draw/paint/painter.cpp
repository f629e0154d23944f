#include "engine/draw/paint/painter.hpp"

#include <cmath>

#include "engine/draw/detail/cut.hpp"
#include "engine/draw/graphic.hpp"
#include "engine/draw/mask.hpp"
#include "engine/draw/material.hpp"
#include "engine/draw/sprite.hpp"
#include "engine/draw/texture.hpp"
#include "engine/scene/object.hpp"

namespace {
constexpr uint32_t hasContrast = 0xff0000;

constexpr uint32_t byte(float part) {
    return part > 0 ? part < 1 ? static_cast<uint32_t>(part * 255 + 0.5f) : 255 : 0;
}

constexpr float squared(Vec2 way) {
    return way.x * way.x + way.y * way.y;
}

// Whether more than two of the texture's pixels fall on one of the screen, along either side of the quad.
bool shrinks(const DrawVertex* four, const Texture& texture) {
    constexpr float most = 2.01f;
    Vec2 size{static_cast<float>(texture.width()), static_cast<float>(texture.height())};
    for (int corner : {1, 3})
        if (squared((four[corner].uv - four[0].uv) * size) > most * most * squared(four[corner].at - four[0].at))
            return true;
    return false;
}

// The glyph without so many of its field's pixels on each side.
Glyph trimmed(const Glyph& glyph, float by) {
    if (!(by > 0) || 2 * by >= std::min(glyph.part.width, glyph.part.height)) return glyph;
    Glyph made = glyph;
    made.part = glyph.part.grown(-by);
    float across = by / glyph.part.width, up = by / glyph.part.height;
    auto inwards = [&](const auto& from, int i) {
        return mix(mix(from[i], from[i ^ 1], across), mix(from[3 - i], from[(3 - i) ^ 1], across), up);
    };
    for (int i = 0; i < 4; ++i) made.corners[i] = inwards(glyph.corners, i);
    if (std::count(glyph.colours, glyph.colours + 4, glyph.colours[0]) == 4) return made;
    Colour colours[4];
    std::transform(glyph.colours, glyph.colours + 4, colours, Colour::unpack);
    for (int i = 0; i < 4; ++i) made.colours[i] = inwards(colours, i).packed();
    return made;
}
}  // namespace

// Frames

// No drawing that another painter has left with a graphic may pass for this one's.
Painter::Painter() {
    ++_frame;
}

void Painter::begin() {
    _items.clear();
    _now.vertices.clear();
    _now.pieces.clear();
    _vertices = _pieces = 0;
    _same = true;
}

bool Painter::end() {
    if (_same && _vertices == _before.vertices.size() && _pieces == _before.pieces.size()) return false;
    breakAway();
    std::swap(_now, _before);
    ++_frame;
    return true;
}

// From here on this frame differs from the last one: copies what was the same.
void Painter::breakAway() {
    if (!std::exchange(_same, false)) return;
    _now.vertices.assign(_before.vertices.begin(), _before.vertices.begin() + _vertices);
    _now.pieces.assign(_before.pieces.begin(), _before.pieces.begin() + _pieces);
    for (Drawn* item : _items) item->frame = _frame + 1;
}

bool Painter::reuse(Drawn& drawn, const Drawn& wanted) {
    if (drawn.frame != _frame || drawn.moves != wanted.moves || drawn.changes != wanted.changes ||
        drawn.above != wanted.above)
        return false;
    if (_same && drawn.vertex == _vertices && drawn.piece == _pieces) {
        _vertices += drawn.vertices;
        _pieces += drawn.pieces;
        _items.push_back(&drawn);
        return true;
    }
    breakAway();
    auto vertices = _before.vertices.begin() + drawn.vertex;
    auto pieces = _before.pieces.begin() + drawn.piece;
    drawn.vertex = static_cast<uint32_t>(_now.vertices.size());
    drawn.piece = static_cast<uint32_t>(_now.pieces.size());
    drawn.frame = _frame + 1;
    _now.vertices.insert(_now.vertices.end(), vertices, vertices + drawn.vertices);
    _now.pieces.insert(_now.pieces.end(), pieces, pieces + drawn.pieces);
    return true;
}

template <class Draw>
void Painter::record(Drawn& drawn, Drawn wanted, const Object& object, const Inherited& above, Draw draw) {
    breakAway();
    _firstPiece = _now.pieces.size();
    size_t first = _now.vertices.size();
    _world = object.world();
    _scale = std::sqrt(std::abs(_world.determinant()));
    _rect = object.rect();
    _clip = above.clip;
    _clips = _clip != Inherited::everywhere;
    guard("drawing", draw);

    drawn = wanted;
    drawn.frame = _frame + 1;
    drawn.vertex = static_cast<uint32_t>(first);
    drawn.vertices = static_cast<uint32_t>(_now.vertices.size() - first);
    drawn.piece = static_cast<uint32_t>(_firstPiece);
    drawn.pieces = static_cast<uint32_t>(_now.pieces.size() - _firstPiece);
}

void Painter::draw(Graphic& graphic, const Inherited& above) {
    const Material* material = graphic._material.get();
    Drawn wanted;
    wanted.moves = graphic.object().moves();
    // Far apart: what the one counts must never make up for the other, as when a new material comes with a new colour.
    constexpr uint32_t apart = 0x9e3779b9;
    wanted.changes = graphic._changes + (material ? material->changes() * apart : 0);
    wanted.above = above.stamp;
    if (reuse(graphic._drawn, wanted)) return;

    record(graphic._drawn, wanted, graphic.object(), above, [&] {
        Look look = graphic.drawnLook();
        if (material) look = look.under(material->look());
        look = look.under(above.look);
        if (look.tint.a <= 0) return;
        setLook(look);
        _state = {};
        _state.material = material && material->needsShader() ? material : nullptr;
        _state.masks = above.masks;
        graphic.draw(*this);
    });
}

void Painter::mask(Mask& mask, const Inherited& above, Stencil step) {
    Graphic* picture = mask.picture();
    Drawn wanted;
    wanted.moves = mask.object().moves();
    wanted.changes = mask._changes + (picture ? picture->_changes : 0);
    wanted.above = above.stamp;
    Drawn& drawn = step == Stencil::Raise ? mask._on : mask._off;
    if (reuse(drawn, wanted)) return;

    record(drawn, wanted, mask.object(), above, [&] {
        setLook({});
        _state = {};
        _state.masks = above.masks;
        _state.stencil = step;
        if (picture)
            picture->draw(*this);
        else
            mask.draw(*this);
    });
}

// Quads

void Painter::setLook(const Look& look) {
    _look = look;
    _colour = look.tint.packed();
    _overlay = look.overlay.packed();
    _effects = byte(look.grey) | byte(look.light) << 8;
    _needs = (look.light > 0 ? Blending : 0) | (look.grey > 0 || look.overlay.a > 0 ? Recolouring : 0);
}

uint32_t Painter::tinted(uint32_t colour) const {
    if (colour == ~0u) return _colour;
    if (_colour == ~0u) return colour;
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8)
        result |= ((colour >> shift & 255) * (_colour >> shift & 255) + 127) / 255 << shift;
    return result;
}

DrawVertex* Painter::add(DrawKind kind, const Texture* texture) {
    DrawState state = _state;
    state.kind = kind;
    state.texture = texture;
    if (kind != DrawKind::Picture) state.material = nullptr;
    if (_now.pieces.size() == _firstPiece || _now.pieces.back().state != state)
        _now.pieces.emplace_back().state = state;
    size_t first = _now.vertices.size();
    _now.vertices.resize(first + 4);
    return &_now.vertices[first];
}

void Painter::place(DrawVertex& vertex, Vec2 at) const {
    vertex.at = _world.apply(at);
    vertex.overlay = _overlay;
    vertex.effects = _effects;
    if (!_state.material) return;
    // Its texture lies over the whole object.
    vertex.slope = (at.x - _rect.x) / std::max(_rect.width, 1e-6f);
    vertex.edge = (at.y - _rect.y) / std::max(_rect.height, 1e-6f);
}

void Painter::finish(bool opaque) {
    DrawPiece& piece = _now.pieces.back();
    size_t first = _now.vertices.size() - 4;
    const DrawVertex* four = &_now.vertices[first];
    opaque = opaque && !piece.state.material &&
             (four[0].colour & four[1].colour & four[2].colour & four[3].colour) >> 24 == 255;
    piece.needs |= _needs | (opaque ? 0 : Blending);
    if (piece.state.kind == DrawKind::Picture && shrinks(four, *piece.state.texture)) piece.needs |= SmallCopies;

    Vec2 a = four[0].at, b = four[1].at, c = four[2].at, d = four[3].at;
    piece.fillsBounds = piece.vertices == 0 && a.y == b.y && b.x == c.x && c.y == d.y && d.x == a.x;
    Rect bounds = Rect::around({std::min({a.x, b.x, c.x, d.x}), std::min({a.y, b.y, c.y, d.y})},
                               {std::max({a.x, b.x, c.x, d.x}), std::max({a.y, b.y, c.y, d.y})});
    float pixels = std::abs((c.x - a.x) * (d.y - b.y) - (c.y - a.y) * (d.x - b.x)) / 2;
    if (_clips) {
        bounds = bounds.common(_clip);
        pixels = std::min(pixels, bounds.width * bounds.height);
        DrawVertex quads[16];
        size_t count = 0;
        if (cutQuad(four, _clip, quads, count) != CutResult::Whole) {
            _now.vertices.resize(first);
            _now.vertices.insert(_now.vertices.end(), quads, quads + count);
        }
    }
    if (_now.vertices.size() == first) return void(piece.fillsBounds = false);
    piece.vertices += static_cast<uint32_t>(_now.vertices.size() - first);
    piece.pixels += pixels;
    piece.bounds = piece.bounds.joined(bounds);
}

void Painter::picture(const Texture& texture, const Rect& where, const Rect& part, const Colour& colour) {
    addPicture(texture, where, part, colour);
    finish(false);
}

void Painter::picture(const Sprite& sprite, const Rect& where, const Rect& part, const Colour& colour) {
    addPicture(*sprite.texture, where, part, colour);
    _now.pieces.back().sprite = &sprite;
    finish(sprite.opaque);
}

void Painter::addPicture(const Texture& texture, const Rect& where, const Rect& part, const Colour& colour) {
    float u = 1 / static_cast<float>(texture.width()), v = 1 / static_cast<float>(texture.height());
    float left = part.x * u, right = part.endX() * u, top = part.y * v, bottom = part.endY() * v;
    DrawVertex* four = add(DrawKind::Picture, &texture);
    place(four[0], where.position());
    place(four[1], {where.endX(), where.y});
    place(four[2], where.end());
    place(four[3], {where.x, where.endY()});
    four[0].uv = {left, bottom};
    four[1].uv = {right, bottom};
    four[2].uv = {right, top};
    four[3].uv = {left, top};
    uint32_t packed = tinted(colour.packed());
    for (int i = 0; i < 4; ++i) four[i].colour = packed;
}

void Painter::sprite(const Sprite& sprite, const Affine& to, const Colour& colour) {
    Affine world = _world;
    _world = world * to;
    picture(sprite, sprite.drawn, sprite.part, colour);
    _world = world;
}

void Painter::quad(const Texture& texture, const Corner (&corners)[4]) {
    float u = 1 / static_cast<float>(texture.width()), v = 1 / static_cast<float>(texture.height());
    DrawVertex* four = add(DrawKind::Picture, &texture);
    for (int i = 0; i < 4; ++i) {
        place(four[i], corners[i].at);
        four[i].uv = {corners[i].texel.x * u, corners[i].texel.y * v};
        four[i].colour = tinted(corners[i].colour.packed());
    }
    finish(false);
}

void Painter::plain(const Rect& where, const Colour& colour) {
    plain({where.position(), {where.endX(), where.y}, where.end(), {where.x, where.endY()}}, colour);
}

void Painter::plain(const Vec2 (&corners)[4], const Colour& colour) {
    shape(DrawKind::Plain, corners, colour);
}

void Painter::blur(const Rect& where) {
    shape(DrawKind::Blur, {where.position(), {where.endX(), where.y}, where.end(), {where.x, where.endY()}}, {});
}

void Painter::shape(DrawKind kind, const Vec2 (&corners)[4], const Colour& colour) {
    DrawVertex* four = add(kind, nullptr);
    uint32_t packed = tinted(colour.packed());
    for (int i = 0; i < 4; ++i) {
        place(four[i], corners[i]);
        four[i].colour = packed;
    }
    finish(true);
}

// A glyph field holds the distance from the letter's edge: how it becomes ink depends only on the size on the screen,
// so each corner carries that as a line, coverage = field * slope + edge. Its blank border is filled only as far as
// the ink reaches.
void Painter::glyphs(const Texture& field, const Glyph* glyphs, size_t count, const Ink& ink) {
    constexpr float fontSize = 48, step = 255 / 16.f, edgeValue = 128 / 255.f;
    constexpr float farthest = edgeValue * step / fontSize;  // of the size: there the field ends
    float u = 1 / static_cast<float>(field.width()), v = 1 / static_cast<float>(field.height());
    uint32_t colour = ink.colour ? ink.colour->packed() : 0;
    uint32_t effects = ink.lightOnDark ? hasContrast : 0;
    const Stencil before = _state.stencil;
    if (ink.part != Ink::Part::All) {
        constexpr Stencil steps[] = {Stencil::Test, Stencil::Hide, Stencil::Once, Stencil::Around};
        if (_state.masks == 0 && before == Stencil::Test)
            _state.stencil = steps[static_cast<size_t>(ink.part)];
        else if (ink.part != Ink::Part::Solid)
            return;
    }
    for (const Glyph* whole = glyphs; whole != glyphs + count; ++whole) {
        float size = whole->size * _scale;
        if (!(size > 0)) continue;
        // Pixels to either side of the edge, in which the ink runs out.
        float fading = std::min(std::max(ink.soft * size, 0.5f), std::max(farthest - ink.grow, 0.001f) * size);
        float slope = step * size / fontSize * 0.5f / fading;
        float edge = 0.5f - edgeValue * slope + ink.grow * size * 0.5f / fading;
        Glyph glyph = trimmed(*whole, whole->border - 0.5f - (ink.grow + fading / size) * fontSize);
        Vec2 offset = ink.offset * glyph.size;
        float left = glyph.part.x * u, right = glyph.part.endX() * u;
        float top = glyph.part.y * v, bottom = glyph.part.endY() * v;
        const Vec2 uv[4] = {{left, bottom}, {right, bottom}, {right, top}, {left, top}};

        DrawVertex* four = add(DrawKind::Glyphs, &field);
        for (int i = 0; i < 4; ++i) {
            place(four[i], glyph.corners[i] + offset);
            four[i].uv = uv[i];
            uint32_t own = glyph.colours[i];
            if (ink.colour) own = (colour & 0xffffff) | ((colour >> 24) * (own >> 24) + 127) / 255 << 24;
            four[i].colour = tinted(own);
            four[i].effects |= effects;
            four[i].slope = slope;
            four[i].edge = edge;
        }
        finish(false);
    }
    _state.stencil = before;
}
