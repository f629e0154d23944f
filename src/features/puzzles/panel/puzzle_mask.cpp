#include "features/puzzles/panel/puzzle_mask.hpp"

#include <map>

#include "base/life/world.hpp"
#include "engine/draw/on_its_way.hpp"
#include "engine/draw/sprite.hpp"

namespace {
struct Outline {
    int width = 0, height = 0;
    struct Run {
        size_t first, count;
    };
    std::vector<Run> runs;
};

Outline read(const Picture& picture) {
    constexpr uint8_t half = 128;  // on an edge each pixel then goes to one neighbour at least
    Outline outline{picture.width, picture.height, {}};
    size_t pixels = picture.bytes.size() / 4;
    for (size_t i = 0; i < pixels; ++i) {
        if (picture.bytes[i * 4 + 3] < half) continue;
        size_t first = i;
        while (i < pixels && picture.bytes[i * 4 + 3] >= half) ++i;
        outline.runs.push_back({first, i - first});
    }
    return outline;
}

const PerWorld<std::map<int32_t, Outline>> outlines;

SpritePtr artOf(PuzzlePieces::Cell piece) {
    return Sprite::find("puzzleMask/puzzle_" + piece.key());
}

const Outline& outlineOf(PuzzlePieces::Cell piece) {
    auto [known, isNew] = outlines->try_emplace(piece.code());
    if (isNew) known->second = read(artOf(piece)->pixels());
    return known->second;
}
}  // namespace

bool PuzzleMask::comes() {
    return isOnItsWay(*artOf({}));
}

std::shared_ptr<Texture> PuzzleMask::make(const PuzzlePieces& found) {
    const Outline& any = outlineOf({});
    auto mask = std::make_shared<Texture>(Picture(any.width, any.height));
    for (PuzzlePieces::Cell piece : PuzzlePieces::cells())
        if (found.has(piece)) add(*mask, piece);
    return mask;
}

bool PuzzleMask::prepareNext() {
    for (PuzzlePieces::Cell piece : PuzzlePieces::cells()) {
        if (outlines->contains(piece.code())) continue;
        outlineOf(piece);
        return true;
    }
    return false;
}

void PuzzleMask::add(Texture& mask, PuzzlePieces::Cell piece) {
    const Outline& outline = outlineOf(piece);
    if (outline.width != mask.width() || outline.height != mask.height()) return;  // lost art
    uint8_t* pixels = mask.edit().bytes.data();
    for (const Outline::Run& run : outline.runs) std::fill_n(pixels + run.first * 4, run.count * 4, uint8_t{255});
}
