#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "base/geometry/vec2.hpp"
#include "engine/draw/look.hpp"

class Material;
class Sprite;
class Texture;

// One glyph of a text, ready to be drawn: laid out once, drawn many times. Measures are in the object's units, y up.
// Corners go lower left, lower right, upper right, upper left; each has a colour of its own, for gradients.
struct Glyph {
    Vec2 corners[4];
    Rect part;                                   // in the field's pixels, from its upper left corner
    float size;                                  // of its font, in the object's units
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
};

// Collects what is drawn into as few batches as the driver can take: one batch holds pictures of one atlas page and
// texts of one glyph field, in any order and colouring. Coordinates are units of the object that is being drawn; the
// draw pass sets its place, its look and what it is cut to.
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
    // A whole sprite with its lower left corner at the origin, one unit of the picture as one unit of `to`: for parts
    // of puppets, particles, and whatever else draws many pictures in one object.
    void sprite(const Sprite& sprite, const Affine& to, const Colour& colour = {});
    // Four corners in turn; two may be the same.
    void quad(const Texture& texture, const Corner (&corners)[4]);
    void plain(const Rect& where, const Colour& colour);
    void plain(const Vec2 (&corners)[4], const Colour& colour);
    // The field's texture has one channel: 128 is the letter's edge, 16 a pixel of it, 48 pixels the font's size.
    void glyphs(const Texture& field, const Glyph* glyphs, size_t count, const Ink& ink = {});

    // Of the object that is being drawn.
    const Affine& world() const { return _world; }
    float pixelsPerUnit() const { return _scale; }
    const Look& look() const { return _look; }

    // Changes the look for what follows in this object.
    void setLook(const Look& look);

private:
    friend class DrawPass;
    friend class Renderer;

    // 40 bytes, as the vertex shader takes them.
    struct Vertex {
        Vec2 at;  // screen pixels
        Vec2 uv;  // 0..1 in the texture
        uint32_t colour;
        uint32_t overlay;        // alpha: its amount
        uint8_t grey, light;     // 0..255
        uint8_t contrast;        // of light letters
        uint8_t field;           // 255: from the glyph field, else from the picture
        float slope, edge, tap;  // glyphs: coverage = field * slope + edge, from four taps around
    };

    // Vertices that are drawn with the same state.
    struct Run {
        const Texture* picture;
        const Texture* field;
        const Material* material;
        uint32_t first, count;
    };

    Vertex* add(const Texture* picture, const Texture* field);  // four of them
    void cut(size_t first);

    Affine _world;
    float _scale = 1;
    Look _look;
    uint32_t _colour = ~0u, _overlay = 0xffffff;
    uint8_t _grey = 0, _light = 0;
    const Material* _material = nullptr;
    Rect _clip;
    std::vector<Vertex> _vertices;
    std::vector<Run> _runs;
};
