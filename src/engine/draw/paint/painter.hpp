#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "base/geometry/vec2.hpp"
#include "engine/draw/detail/draw_list.hpp"
#include "engine/draw/paint/look.hpp"

class Graphic;
class Mask;
class Object;
class Sprite;
struct Inherited;

// One glyph of a text, ready to be drawn: laid out once, drawn many times. Measures are in the object's units, y up.
// Corners go lower left, lower right, upper right, upper left; each has a colour of its own, for gradients.
struct Glyph {
    Vec2 corners[4];
    Rect part;                                   // in the field's pixels, from its upper left corner
    float size;                                  // of its font, in the object's units
    float border = 0;                            // pixels of `part` that lie around the letter, on each side
    uint32_t colours[4] = {~0u, ~0u, ~0u, ~0u};  // Colour::packed
};

// One pass over a text's glyphs: its shadow, an outline, the letters themselves. Draw the passes in that order for the
// whole text, or neighbours cut into each other. Measures are parts of the font's size.
struct Ink {
    Vec2 offset;                     // shadows: y up
    float grow = 0;                  // outlines: how far beyond the letter's edge, at most 0.16
    float soft = 0;                  // shadows: how far the edge is blurred, at most 0.16 less `grow`
    const Colour* colour = nullptr;  // in place of the glyphs' own colours, whose alpha still counts
    bool lightOnDark = false;        // makes thin light letters as strong as dark ones look

    // A text that is seen through must not show where its letters' outlines overlap, nor these behind the letters. Its
    // layers are then drawn in parts: first what hides them (nothing is painted), then all that is solid, once, and
    // last the soft edges around that. Inside a mask that is no plain rectangle they are drawn as always.
    enum class Part : uint8_t { All, Hides, Solid, Edges } part = Part::All;
};

// Collects what is drawn, as quads on the screen. Coordinates are units of the object that is being drawn; the draw
// pass sets its place, its look and what it is cut to.
class Painter {
public:
    // A corner of a free shape.
    struct Corner {
        Vec2 at;
        Vec2 texel;  // in the texture's pixels, from its upper left corner
        Colour colour;
    };

    // Part of a texture (pixels, from its upper left corner), stretched over a rectangle.
    void picture(const Texture& texture, const Rect& where, const Rect& part, const Colour& colour = {});
    void picture(const Sprite& sprite, const Rect& where, const Rect& part, const Colour& colour = {});
    // A whole sprite with its lower left corner at the origin, one unit of the picture as one unit of `to`: for parts
    // of puppets, particles, and whatever else draws many pictures in one object.
    void sprite(const Sprite& sprite, const Affine& to, const Colour& colour = {});
    // Four corners in turn; two may be the same.
    void quad(const Texture& texture, const Corner (&corners)[4]);
    void plain(const Rect& where, const Colour& colour);
    void plain(const Vec2 (&corners)[4], const Colour& colour);
    // What was drawn before, blurred.
    void blur(const Rect& where);
    // The field's texture has one channel: 128 is the letter's edge, 16 a pixel of it, 48 pixels the font's size.
    void glyphs(const Texture& field, const Glyph* glyphs, size_t count, const Ink& ink = {});

    // Of the object that is being drawn.
    const Affine& world() const { return _world; }
    float pixelsPerUnit() const { return _scale; }
    const Look& look() const { return _look; }

    // Changes the look for what follows in this object.
    void setLook(const Look& look);

private:
    friend class Renderer;
    Painter();

    // A frame's drawing: `begin`, then everything from back to front, then `end`, which says whether anything differs
    // from the last frame. What has not changed is taken over from there.
    void begin();
    void draw(Graphic& graphic, const Inherited& above);
    void mask(Mask& mask, const Inherited& above, Stencil step);
    bool end();
    const DrawList& list() const { return _before; }

    template <class Draw>
    void record(Drawn& drawn, Drawn wanted, const Object& object, const Inherited& above, Draw draw);
    bool reuse(Drawn& drawn, const Drawn& wanted);
    void breakAway();

    DrawVertex* add(DrawKind kind, const Texture* texture);  // the four of a quad, to be filled in
    void place(DrawVertex& vertex, Vec2 at) const;
    void finish(bool opaque);  // cuts them to the clip, and notes where they lie and what they need
    void addPicture(const Texture& texture, const Rect& where, const Rect& part, const Colour& colour);
    void shape(DrawKind kind, const Vec2 (&corners)[4], const Colour& colour);
    uint32_t tinted(uint32_t colour) const;

    Affine _world;
    float _scale = 1;
    Rect _rect;
    Look _look;
    uint32_t _colour = 0, _overlay = 0, _effects = 0;
    uint8_t _needs = 0;  // of the look
    Rect _clip;
    bool _clips = false;
    DrawState _state;
    size_t _firstPiece = 0;  // of the object being drawn

    DrawList _now, _before;
    std::vector<Drawn*> _items;         // taken over so far
    static inline uint32_t _frame = 0;  // of `_before`
    uint32_t _vertices = 0, _pieces = 0;
    bool _same = true;  // all so far is as it was in the last frame
};
