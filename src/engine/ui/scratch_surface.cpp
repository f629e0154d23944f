/*
 * Rubs holes into a working copy of an image's pixels and keeps count of the opacity that is left.
 * restore must have made the copy before anything can be rubbed; until then, and once nothing is
 * left, rub does nothing. A press or drag goes to rub, which turns points of the world into
 * pixels, lets erase lower the opacity there, and then reports. When enough is gone, uncover
 * clears the rest and lets taps through. Handlers may destroy the surface, so a Ref to itself is
 * checked after each event that is followed by more work.
 */
#include "engine/ui/scratch_surface.hpp"

#include <cmath>

#include "base/life/world.hpp"
#include "engine/draw/on_its_way.hpp"
#include "engine/scene/scene.hpp"

const ClassInfo ScratchSurface::info("ScratchSurface", &PointerHandler::info, makes<ScratchSurface>(),
                                     {field("_radius", &ScratchSurface::_radius),
                                      field("_enough", &ScratchSurface::_enough),
                                      field("_ragged", &ScratchSurface::_ragged)},
                                     {method("restore", &ScratchSurface::restore),
                                      method("uncover", &ScratchSurface::uncover)});

struct ScratchSurface::Cover {
    SpritePtr of;
    Picture picture;
};

// A card's covers are alike: only the first one reads its page.
std::shared_ptr<const ScratchSurface::Cover> ScratchSurface::coverOf(const SpritePtr& sprite) {
    constexpr int most = 512;  // pixels to a side: they go to the driver anew while somebody rubs
    // Held weakly: the pixels go when the last surface that uses them goes. Only one sprite is
    // remembered, so another sprite's cover takes its place.
    static const PerWorld<std::weak_ptr<const Cover>> last;
    if (auto cover = last->lock(); cover && cover->of == sprite) return cover;
    Picture picture = sprite->pixels();
    picture.premultiply();
    // Each side is capped by itself, so 1024 by 256 becomes 512 by 256. The changed proportions do
    // no harm, as the image is stretched and rub scales each axis separately.
    if (picture.width > most || picture.height > most)
        picture = picture.resized(std::min(picture.width, most), std::min(picture.height, most));
    auto cover = std::make_shared<const Cover>(Cover{sprite, std::move(picture)});
    *last = cover;
    return cover;
}

// Until its picture has come, a plain one hides what lies below.
void ScratchSurface::restore() {
    auto* image = object().get<Image>();
    if (!image) return;
    // A sprite with another texture than our own is the authored one. Without this test a second
    // restore would take the half rubbed copy for the cover.
    if (image->sprite() && image->sprite()->texture != _texture) _cover = image->sprite();
    if (!_cover) return;
    if (isOnItsWay(*_cover)) {
        image->setSprite(nullptr);
        return void(nextFrame([this] { restore(); }));
    }
    if (!_pixels || _pixels->of != _cover) _pixels = coverOf(_cover);
    // A copy, because the pixels in _pixels are shared with other surfaces and erase writes into
    // its picture.
    Picture picture = _pixels->picture;
    _whole = 0;
    // Every fourth byte, from the third on, is a pixel's opacity. Two opaque pixels make 510.
    for (size_t i = 3; i < picture.bytes.size(); i += 4) _whole += picture.bytes[i];
    _left = _whole;
    _texture = std::make_shared<Texture>(std::move(picture));
    image->setSprite(Sprite::of(_texture));
    image->setMode(Image::Mode::Stretched);
    image->setTakesTaps(true);
}

void ScratchSurface::uncover() {
    // With nothing left it returns, so that onComplete comes once for each restore.
    if (!_texture || _left <= 0) return;
    Picture& picture = _texture->edit();
    std::fill(picture.bytes.begin(), picture.bytes.end(), uint8_t{0});
    _left = 0;
    if (auto* image = object().get<Image>()) image->setTakesTaps(false);
    Ref<ScratchSurface> self(this);
    onProgress(1);
    if (self) onComplete();
}

void ScratchSurface::onPress(const PointerEvent& event) {
    _finger = event.position;
    rub(_finger, _finger);
}

void ScratchSurface::onDrag(const PointerEvent& event) {
    // Kept in a local variable: a handler of rub may destroy this surface, and the loop then goes
    // on without touching its members.
    Vec2 from = std::exchange(_finger, event.position);
    for (Ref<ScratchSurface> met : Scene::current().findComponents<ScratchSurface>())
        if (met && met->running()) met->rub(from, event.position);
}

void ScratchSurface::rub(Vec2 worldFrom, Vec2 worldTo) {
    Rect rect = object().rect();
    // A flat rect would divide by zero below, and without an inverse no point of the world can be
    // brought into the object.
    if (!_texture || _left <= 0 || rect.width <= 0 || rect.height <= 0 || !object().world().invertible()) return;
    // The picture counts from its upper left corner.
    Vec2 scale{static_cast<float>(_texture->width()) / rect.width,
               static_cast<float>(_texture->height()) / rect.height};
    // The rect's y grows upwards, the picture's downwards. With a rect 200 high and a texture 100
    // high, a point 20 below the upper edge falls on row 10.
    auto pixel = [&](Vec2 world) {
        Vec2 local = object().toLocal(world);
        return Vec2{(local.x - rect.x) * scale.x, (rect.endY() - local.y) * scale.y};
    };
    if (!erase(pixel(worldFrom), pixel(worldTo), scale * _radius)) return;
    Ref<ScratchSurface> self(this);
    onRub(worldTo);
    if (!self) return;
    // uncover reports a progress of 1 itself, so the share before it is not sent.
    if (gone() >= _enough) return uncover();
    onProgress(gone());
}

namespace {
// Hills and hollows from 0 to 1 that lie still: how far the wax breaks off at a pixel.
float crack(int x, int y) {
    constexpr int apart = 8;
    auto height = [](int column, int row) {
        auto hash = static_cast<uint32_t>(column * 73856093 ^ row * 19349663);
        hash = (hash ^ (hash >> 13)) * 0x5bd1e995;
        return static_cast<float>((hash >> 12) & 0xff) / 255;
    };
    // Heights belong to the corners of squares of 8 pixels and are blended between them. At x = 12
    // the column is 1 and across is 0.5, halfway to column 2.
    int column = x / apart, row = y / apart;
    float across = static_cast<float>(x % apart) / apart, down = static_cast<float>(y % apart) / apart;
    return std::lerp(std::lerp(height(column, row), height(column + 1, row), across),
                     std::lerp(height(column, row + 1), height(column + 1, row + 1), across), down);
}
}  // namespace

// Everything that lies nearer to the line than the radius, with a soft edge.
bool ScratchSurface::erase(Vec2 from, Vec2 to, Vec2 radius) {
    constexpr float firm = 0.8f;  // of the radius
    auto least = [&](float a, float b, float r) { return std::max(0, static_cast<int>(std::min(a, b) - r)); };
    auto most = [&](float a, float b, float r, int end) {
        return static_cast<int>(std::min(static_cast<float>(end), std::max(a, b) + r + 1));
    };
    int left = least(from.x, to.x, radius.x), right = most(from.x, to.x, radius.x, _texture->width());
    int top = least(from.y, to.y, radius.y), bottom = most(from.y, to.y, radius.y, _texture->height());
    if (left >= right || top >= bottom) return false;

    // Measured in radii, the trace's edge is at distance 1 on both axes, even where the picture is
    // stretched unevenly and the trace is an ellipse in pixels.
    Vec2 unit{1 / radius.x, 1 / radius.y};
    Vec2 start = from * unit, way = to * unit - start;
    float length = way.x * way.x + way.y * way.y;
    double before = _left;
    Picture& picture = _texture->edit();
    for (int y = top; y < bottom; ++y)
        for (int x = left; x < right; ++x) {
            uint8_t* colour = picture.at(x, y);
            if (colour[3] == 0) continue;
            Vec2 at = Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} * unit - start;
            // The nearest point of the line, held between its ends. length is the square of the
            // way's length; it is 0 for a press, which leaves a round dot.
            float along = length > 0 ? std::clamp((at.x * way.x + at.y * way.y) / length, 0.f, 1.f) : 0;
            float away = distance(at, way * along);
            // Nearer than firm - _ragged, even the deepest crack would not lift the distance above
            // firm, so those pixels are cleared without asking for it.
            if (_ragged > 0 && away > firm - _ragged && away < 1) away += _ragged * crack(x, y);
            if (away >= 1) continue;
            // From firm to the edge the opacity rises evenly: at 0.9 about half is kept, some 127
            // of 255.
            float keeps = away <= firm ? 0 : (away - firm) / (1 - firm);
            // Rubbing the same place again must not wear its edge away.
            uint8_t opacity = std::min(colour[3], static_cast<uint8_t>(keeps * 255));
            _left -= colour[3] - opacity;
            // The colours are premultiplied, so they shrink in the same proportion: 200 at opacity
            // 255 becomes 99 at 127. The division needs the old opacity, which is therefore
            // overwritten last.
            for (int i = 0; i < 3; ++i) colour[i] = static_cast<uint8_t>(colour[i] * opacity / colour[3]);
            colour[3] = opacity;
        }
    // False where the line met only bare places, so that rub sends no events for them.
    return _left < before;
}
