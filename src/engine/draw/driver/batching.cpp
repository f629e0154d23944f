#include "engine/draw/driver/batching.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/draw/driver/textures.hpp"

namespace {
constexpr uint32_t leftOut = UINT32_MAX;
constexpr float worthACall = 256 * 256;  // pixels that may be filled at more cost than they need, to save one

bool inLayer(const DrawState& state) {
    return state.stencil >= Stencil::Hide;
}

bool usesStencil(const DrawState& state) {
    return state.masks > 0 || state.stencil != Stencil::Test;
}

// What remains of the screen behind something that reaches from one side to the other.
Rect without(const Rect& open, const Rect& hidden) {
    Rect reach = hidden.grown(0.25f);  // a pixel is filled when its middle is
    bool left = reach.x <= open.x, right = reach.endX() >= open.endX();
    bool bottom = reach.y <= open.y, top = reach.endY() >= open.endY();
    Vec2 low = open.position(), high = open.end();
    if (left && right && bottom) low.y = top ? high.y : std::clamp(hidden.endY(), low.y, high.y);
    if (left && right && top && !bottom) high.y = std::clamp(hidden.y, low.y, high.y);
    if (bottom && top && left && !right) low.x = std::clamp(hidden.endX(), low.x, high.x);
    if (bottom && top && right && !left) high.x = std::clamp(hidden.x, low.x, high.x);
    return Rect::at(low, high - low);
}

// Whether its quads fill their bounds without a gap, side by side and row by row, as those of a tiled picture do.
bool fillsInRows(const DrawVertex* four, const DrawPiece& piece) {
    auto same = [](float a, float b) { return std::abs(a - b) < 0.01f; };
    Rect last{piece.bounds.x, piece.bounds.y, 0, 0};
    for (const DrawVertex* end = four + piece.vertices; four != end; four += 4) {
        if (four[0].at.y != four[1].at.y || four[0].at.x != four[3].at.x) return false;  // tilted
        Rect quad = Rect::around(four[0].at, four[2].at);
        bool isNext = same(quad.x, last.endX()) && same(quad.y, last.y);
        bool beginsRow =
            same(quad.x, piece.bounds.x) && same(quad.y, last.endY()) && same(last.endX(), piece.bounds.endX());
        if (!isNext && !beginsRow) return false;
        if (isNext && last.width > 0 && !same(quad.height, last.height)) return false;
        last = quad;
    }
    return same(last.endX(), piece.bounds.endX()) && same(last.endY(), piece.bounds.endY());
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
    const Pieces& pieces = _hidden.cut(list, screen);
    _screen = Rect::at({}, screen);
    _batches.clear();
    _placed.clear();
    _blurs.clear();
    _newest.fill(-1);
    _batchOf.assign(pieces.size(), leftOut);
    _afterBlur = _afterLayers = 0;

    for (size_t i = findShown(pieces); i < pieces.size(); ++i) {
        const DrawPiece& piece = pieces[i];
        Rect bounds = piece.bounds.common(_shown[i]);
        if (bounds.empty()) continue;
        _batchOf[i] = place(piece, bounds);
        if (inLayer(piece.state)) _afterLayers = _batches.size();
        if (piece.state.kind != DrawKind::Blur) continue;
        _afterBlur = _batches.size();
        _blurs.push_back(_batchOf[i]);
    }
    gatherVertices(pieces);
}

// From the front to the back; gives the first piece of which anything shows. What a blur shows comes from all around,
// and masks must be taken away as they were made: whole, or not at all.
size_t Batching::findShown(const Pieces& pieces) {
    _shown.assign(pieces.size(), _screen);
    Rect open = _screen;
    for (size_t i = pieces.size(); i-- > 0;) {
        const Hidden::Shown& piece = pieces[i];
        if (piece.state.kind == DrawKind::Blur) open = _screen;
        if (!usesStencil(piece.state) || !piece.bounds.overlaps(open)) _shown[i] = open;
        if (usesStencil(piece.state)) continue;
        if (piece.state.kind == DrawKind::Blur || piece.needs & Blending) continue;
        if (piece.state.texture && Textures::stale(*piece.state.texture)) continue;  // it may be on its way
        Rect rest = without(open, piece.bounds);
        if (rest != open && (piece.fillsBounds || fillsInRows(_hidden.vertices(piece), piece))) open = rest;
        if (open.empty()) return i;
    }
    return 0;
}

uint32_t Batching::place(const DrawPiece& piece, const Rect& bounds) {
    Tiles tiles = tilesOf(bounds);
    float pixels = piece.pixels * (bounds.width / piece.bounds.width) * (bounds.height / piece.bounds.height);
    size_t batch = earliest(piece, bounds, tiles);
    while (batch < _batches.size() && !takeUp(_batches[batch], piece, pixels)) ++batch;
    if (batch == _batches.size()) _batches.push_back({piece.state, piece.needs, 0, piece.vertices, pixels, 0, {}});
    _batches[batch].shown = _batches[batch].shown.joined(bounds);
    _batches[batch].cut |= bounds != piece.bounds.common(_screen);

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

void Batching::gatherVertices(const Pieces& pieces) {
    uint32_t count = 0;
    for (Batch& batch : _batches) {
        batch.first = count;
        count += std::exchange(batch.vertices, 0);
    }
    _vertices.resize(count);
    for (size_t i = 0; i < pieces.size(); ++i) {
        if (_batchOf[i] == leftOut) continue;
        Batch& batch = _batches[_batchOf[i]];
        std::copy_n(_hidden.vertices(pieces[i]), pieces[i].vertices, _vertices.data() + batch.first + batch.vertices);
        batch.vertices += pieces[i].vertices;
    }
}
