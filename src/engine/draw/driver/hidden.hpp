#pragma once

#include <vector>

#include "engine/draw/detail/draw_list.hpp"

// Leaves out what lies behind something solid, so that its pixels need not be filled: a dialog's paper under its list,
// and the room under the dialog. Only what is large is worth it, and not what is seen blurred, since that is drawn
// small.
class Hidden {
public:
    // The list, or what is left of it; good until the next call.
    const DrawList& cut(const DrawList& list, Vec2 screen);

private:
    struct Solid {
        Rect place;
        size_t piece;
    };
    void measure(DrawPiece& piece, size_t first) const;
    bool canBeCut(const DrawPiece& piece) const;
    void findSolid(const DrawList& list);
    void addSolid(const Rect& place, size_t piece);
    bool addRest(const DrawVertex* four, size_t solids);

    Rect _screen;
    float _least = 0;           // pixels that are worth it
    size_t _firstSharp = 0;     // piece that is not seen blurred
    std::vector<Solid> _solid;  // from the front to the back
    DrawList _rest;
};
