#pragma once

#include <cstdint>
#include <vector>

#include "base/geometry/vec2.hpp"

class Material;
class Sprite;
class Texture;

// What the painter hands to the renderer.

// One corner as the vertex shader takes it.
struct DrawVertex {
    Vec2 at;           // screen pixels, y up
    Vec2 uv;           // 0 to 1 in its texture
    uint32_t colour;   // Colour::packed, like the next
    uint32_t overlay;  // alpha: its amount
    uint32_t effects;  // bytes: grey, light, contrast
    float slope;       // glyphs: coverage = field * slope + edge
    float edge;
};

enum class DrawKind : uint8_t { Plain, Picture, Glyphs, Blur };
// Draw inside the masks; begin a mask; end it; and for texts that fade: keep a place free, paint a place once, paint
// around what is painted.
enum class Stencil : uint8_t { Test, Raise, Lower, Hide, Once, Around };

// What must be the same within a batch.
struct DrawState {
    const Texture* texture = nullptr;
    const Material* material = nullptr;  // only when it needs a shader of its own
    uint16_t masks = 0;                  // how many it lies in
    Stencil stencil = Stencil::Test;
    DrawKind kind = DrawKind::Plain;

    friend bool operator==(const DrawState&, const DrawState&) = default;
};

// What makes pixels dearer. It changes nothing in those that could do without.
enum DrawNeed : uint8_t {
    Blending = 1,
    SmallCopies = 2,  // of a picture that is shown at less than half its size
    Recolouring = 4,  // grey, or an overlay
};

// Vertices of one object with one state.
struct DrawPiece {
    DrawState state;
    Rect bounds;
    float pixels = 0;  // that its quads fill
    uint32_t vertices = 0;
    uint8_t needs = 0;               // DrawNeed
    bool fillsBounds = false;        // it is one upright rectangle
    const Sprite* sprite = nullptr;  // that it shows; of several, one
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
