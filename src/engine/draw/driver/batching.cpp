#include "engine/draw/driver/batching.hpp"

#include <algorithm>

namespace {
constexpr uint32_t leftOut = UINT32_MAX;
constexpr float worthACall = 256 * 256;  // pixels that may be filled at more cost than they need, to save one

bool inLayer(const DrawState& state) {
    return state.stencil >= Stencil::Hide;
}

bool usesStencil(const DrawState& state) {
    return state.masks > 0 || state.stencil != Stencil::Test;
}

bool takeUp(Batch& batch, const DrawPiece& piece, float pixels) {
    if (batch.state != piece.state) return false;
    uint8_t needs = batch.needs | piece.needs;
    float wasted = (needs == batch.needs ? batch.wasted : batch.pixels) + (needs == piece.needs ? 0 : pixels);
    if (wasted > worthACall) return false;
    batch.needs = needs;
    batch.wasted = wasted;
    batch.pixels += pixels;
    batch.vertices += piece.vertices;
    return true;
}
}  // namespace

void Batching::sort(const DrawList& list, Vec2 screen) {
    _screen = Rect::at({}, screen);
    _batches.clear();
    _placed.clear();
    _newest.fill(-1);
    _batchOf.assign(list.pieces.size(), leftOut);
    _afterBlur = _afterLayers = _firstSharp = 0;

    size_t first = 0;
    for (size_t i = 0; i < list.pieces.size(); ++i)
        if (list.pieces[i].state.kind != DrawKind::Blur && coversScreen(list.pieces[i])) first = i;
    for (size_t i = first; i < list.pieces.size(); ++i) {
        const DrawPiece& piece = list.pieces[i];
        Rect bounds = piece.bounds.common(_screen);
        if (bounds.empty()) continue;
        _batchOf[i] = place(piece, bounds);
        if (inLayer(piece.state)) _afterLayers = _batches.size();
        if (piece.state.kind != DrawKind::Blur) continue;
        _afterBlur = _batches.size();
        if (coversScreen(piece)) _firstSharp = _batchOf[i];
    }
    gatherVertices(list);
}

bool Batching::coversScreen(const DrawPiece& piece) const {
    if (!piece.fillsBounds || (piece.needs & Blending) || usesStencil(piece.state)) return false;
    Rect reach = piece.bounds.grown(0.25f);  // a pixel is filled when its middle is
    return reach.x <= 0 && reach.y <= 0 && reach.endX() >= _screen.width && reach.endY() >= _screen.height;
}

uint32_t Batching::place(const DrawPiece& piece, const Rect& bounds) {
    Tiles tiles = tilesOf(bounds);
    float pixels = piece.pixels * (bounds.width / piece.bounds.width) * (bounds.height / piece.bounds.height);
    size_t batch = earliest(piece, bounds, tiles);
    while (batch < _batches.size() && !takeUp(_batches[batch], piece, pixels)) ++batch;
    if (batch == _batches.size()) _batches.push_back({piece.state, piece.needs, 0, piece.vertices, pixels});

    auto number = static_cast<uint32_t>(batch);
    if (batch == _afterBlur) return number;  // nothing can come before it anyway
    for (int y = tiles.bottom; y <= tiles.top; ++y)
        for (int x = tiles.left; x <= tiles.right; ++x) {
            int32_t next = std::exchange(_newest[y * side + x], static_cast<int32_t>(_placed.size()));
            _placed.push_back({bounds, number, next});
        }
    return number;
}

// Masks work pixel by pixel, like colours. But a blur reads all that came before it, and the layers of fading texts
// take the whole stencil.
size_t Batching::earliest(const DrawPiece& piece, const Rect& bounds, const Tiles& tiles) const {
    if (piece.state.kind == DrawKind::Blur || _batches.empty()) return _batches.size();
    if (inLayer(piece.state)) return _batches.size() - 1;
    size_t batch = usesStencil(piece.state) ? std::max(_afterBlur, _afterLayers) : _afterBlur;
    for (int y = tiles.bottom; y <= tiles.top; ++y)
        for (int x = tiles.left; x <= tiles.right; ++x)
            for (int32_t at = _newest[y * side + x]; at >= 0; at = _placed[at].next)
                if (const Placed& other = _placed[at]; other.batch > batch && other.bounds.overlaps(bounds))
                    batch = other.batch;
    return batch;
}

Batching::Tiles Batching::tilesOf(const Rect& bounds) const {
    float across = side / _screen.width, up = side / _screen.height;
    auto tile = [](float at) { return std::clamp(static_cast<int>(at), 0, side - 1); };
    return {tile(bounds.x * across), tile(bounds.endX() * across), tile(bounds.y * up), tile(bounds.endY() * up)};
}

void Batching::gatherVertices(const DrawList& list) {
    uint32_t count = 0;
    for (Batch& batch : _batches) {
        batch.first = count;
        count += std::exchange(batch.vertices, 0);
    }
    _vertices.resize(count);
    const DrawVertex* from = list.vertices.data();
    for (size_t i = 0; i < list.pieces.size(); from += list.pieces[i++].vertices) {
        if (_batchOf[i] == leftOut) continue;
        Batch& batch = _batches[_batchOf[i]];
        std::copy_n(from, list.pieces[i].vertices, _vertices.data() + batch.first + batch.vertices);
        batch.vertices += list.pieces[i].vertices;
    }
}
