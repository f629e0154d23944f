#pragma once

#include <cstdint>
#include <vector>

#include "base/geometry/vec2.hpp"

class Material;
class Texture;

// What the painter hands to the renderer.

// One corner as the vertex shader takes it.
struct DrawVertex {
    Vec2 at;           // screen pixels, y up
    Vec2 uv;           // 0 to 1 in its texture
    uint32_t colour;   // Colour::packed, like the next
    uint32_t overlay;  // alpha: its amount
    uint32_t effects;  // bytes: grey, light, contrast, 255 for glyphs and plain shapes
    float slope;       // glyphs: coverage = field * slope + edge
    float edge;
};

enum DrawKind : uint8_t { Pictures = 1, Fields = 2 };  // glyphs and plain shapes are fields
// Draw inside the masks; begin a mask; end it; and for texts that fade: keep a place free, paint a place once, paint
// around what is painted.
enum class Stencil : uint8_t { Test, Raise, Lower, Hide, Once, Around };

// Vertices of one object with one state.
struct DrawPiece {
    const Texture* picture = nullptr;
    const Texture* field = nullptr;
    const Material* material = nullptr;  // only when it needs a shader of its own
    uint32_t vertices = 0;
    uint16_t masks = 0;  // how many it lies in
    Stencil stencil = Stencil::Test;
    uint8_t kinds = 0;  // DrawKind

    // Whether both can be drawn in one batch; then this one takes the other up.
    bool join(const DrawPiece& next);
};

struct DrawList {
    std::vector<DrawVertex> vertices;
    std::vector<DrawPiece> pieces;
};

// Where an object's last drawing lies in the list of the last frame, and what it was made for.
struct Drawn {
    uint32_t frame = 0;
    uint32_t moves = 0, changes = 0, above = 0;
    uint32_t vertex = 0, vertices = 0, piece = 0, pieces = 0;
};
