#pragma once

#include <array>
#include <vector>

#include "engine/draw/driver/hidden.hpp"

// What is drawn in one call.
struct Batch {
    DrawState state;
    uint8_t needs = 0;  // DrawNeed, of all its pieces
    uint32_t first = 0, vertices = 0;
    float pixels = 0;
    float wasted = 0;  // pixels that get more than they need
    Rect shown;        // around all that is seen of it
    bool cut = false;  // some of it is hidden
};

// Sorts a frame's pieces into few batches that give the same picture. A piece is drawn as early as it can be without
// coming before anything that it overlaps: a hundred cells with their numbers and marks make three batches. What lies
// off the screen is left out, and so is what lies under something opaque that reaches from one side to the other.
class Batching {
public:
    void sort(const DrawList& list, Vec2 screen);

    const std::vector<Batch>& batches() const { return _batches; }
    const std::vector<DrawVertex>& vertices() const { return _vertices; }
    // Leaves those out that the test names, until the next list.
    template <class Test>
    void leaveOut(Test test) {
        for (Batch& batch : _batches)
            if (test(batch)) batch = {};
    }
    // Which of them only say that all before them is seen blurred.
    const std::vector<uint32_t>& blurs() const { return _blurs; }

private:
    static constexpr int side = 16;  // of the grid over the screen, in which neighbours are found
    struct Tiles {
        int left, right, bottom, top;
    };
    struct Placed {
        Rect bounds;
        uint32_t batch;
        int32_t next;  // in the same tile
    };

    using Pieces = std::vector<Hidden::Shown>;
    size_t findShown(const Pieces& pieces);
    uint32_t place(const DrawPiece& piece, const Rect& bounds);
    size_t earliest(const DrawPiece& piece, const Rect& bounds, const Tiles& tiles) const;
    Tiles tilesOf(const Rect& bounds) const;
    void gatherVertices(const Pieces& pieces);

    Hidden _hidden;
    Rect _screen;
    std::vector<Batch> _batches;
    std::vector<DrawVertex> _vertices;
    std::vector<uint32_t> _batchOf;  // each piece's
    std::vector<Rect> _shown;        // the part of the screen in which nothing hides it
    std::vector<uint32_t> _blurs;
    std::array<int32_t, side * side> _newest;
    std::vector<Placed> _placed;
    size_t _afterBlur = 0, _afterLayers = 0;
};
