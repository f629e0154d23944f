#pragma once

#include <memory>

#include "data/user/puzzle_pieces.hpp"
#include "engine/draw/texture.hpp"

// What shows of a puzzle's picture: a texture that is opaque where a found piece lies. Pieces are added to it in place.
// The outlines are read from the art once, and kept as the runs of pixels that belong to each piece.
namespace PuzzleMask {
bool comes();  // the art has yet to come to this device: make none before
std::shared_ptr<Texture> make(const PuzzlePieces& found);
void add(Texture& mask, PuzzlePieces::Cell piece);
// Reads one more outline ahead, so that adding a piece takes no time; false when all are known.
bool prepareNext();
}  // namespace PuzzleMask
