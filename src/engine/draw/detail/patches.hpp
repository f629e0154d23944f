#pragma once

#include <vector>

#include "engine/draw/paint/painter.hpp"

class Sprite;

// The rectangles that make up a picture: where each lies, and which part of the texture it shows.
struct Patch {
    Rect where;
    Rect part;
};
using Patches = std::vector<Patch>;

void stretch(const Sprite& sprite, const Rect& area, Patches& patches);
// Corners keep their form; when the area is smaller than they are, they shrink together.
void slice(const Sprite& sprite, const Rect& area, float scale, Patches& patches);
void tile(const Sprite& sprite, const Rect& area, Patches& patches);

// What lies within a turn about a point, from one angle to another (radians, the smaller first, at most a full turn).
void paintSector(Painter& painter, const Texture& texture, const Patch& patch, Vec2 centre, float from, float to);
