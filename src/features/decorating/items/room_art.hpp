#pragma once

#include "engine/scene/component.hpp"
#include "features/decorating/tree/crafting_node.hpp"

// Where a decoration stands, from its row's "display_content". The table measures as the artist does, from the upper
// left of a room of 2400 x 1440; these are measured from the room's middle, upwards.
struct PiecePlace {
    explicit PiecePlace(const CraftingNode& piece);

    Vec2 middle, size;
    Vec2 tag;            // of what it pays
    int32_t order = 0;   // the lowest is drawn first
    bool hangs = false;  // on a wall or a branch
};

namespace RoomArt {
// The indices of a room's decorations, from the back to the front.
std::vector<size_t> drawingOrder(const CraftingNode& room);
// Fills an empty object with a room and its decorations in small. The decorations' objects come in the room's order.
std::vector<Ref<Object>> furnishMiniature(Object& into, const CraftingNode& room);
}  // namespace RoomArt
