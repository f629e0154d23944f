#pragma once

#include <vector>

#include "engine/draw/detail/draw_list.hpp"

// Leaves out what nobody sees, so that its pixels need not be filled: what lies behind something solid, such as the
// room and its blur under a dialog's paper, the clear parts of large pictures, and what masks cut off. Cutting is only
// worth it where much is saved, and not for what is seen blurred, since that is drawn small.
class Hidden {
public:
    // A piece of the list, or what is left of it.
    struct Shown : DrawPiece {
        size_t first;  // vertex, of the list or of those that cutting has made
        bool cut;
    };
    // Good until the next call, as long as the list is. A blur that still shows covers the whole screen.
    const std::vector<Shown>& cut(const DrawList& list, Vec2 screen);
    const DrawVertex* vertices(const Shown& piece) const {
        return (piece.cut ? _made.data() : _list->vertices.data()) + piece.first;
    }

private:
    struct Solid {
        Rect place;
        size_t piece;
    };
    void findSolid();
    void addSolid(const DrawPiece& piece, const DrawVertex* vertices);
    void join(Rect part);

    bool isHidden(const Rect& bounds) const;
    bool isLarge(const DrawPiece& piece) const;
    Rect openMask(const DrawPiece& piece);
    void addPiece(const DrawPiece& piece, size_t first);
    void addBlur(const DrawPiece& piece, size_t first);
    void addMade(DrawPiece piece, size_t first);
    bool addQuad(const DrawPiece& piece, const DrawVertex* four);
    bool addInked(const DrawPiece& piece, const DrawVertex* four);
    bool addRest(const DrawVertex* four, size_t solids);
    bool addWithin(const DrawVertex* four, const Rect& place, size_t solids);

    const DrawList* _list = nullptr;
    Rect _screen;
    float _least = 0;           // pixels that are worth it
    size_t _firstSharp = 0;     // piece that is not seen blurred
    std::vector<Solid> _solid;  // from the front to the back
    size_t _before = 0;         // how many of these lie before the current piece
    std::vector<Rect> _joined;  // of one piece
    std::vector<Rect> _masks;   // around those that are open, the innermost last
    Rect _open;                 // in which the current piece can show
    std::vector<Shown> _shown;
    std::vector<DrawVertex> _made;
};
