#include "engine/draw/image.hpp"

#include <numbers>

#include "engine/draw/detail/patches.hpp"
#include "engine/scene/object.hpp"

const EnumNames<Image::Mode> modeNames("Image.Mode", {{"Whole", Image::Mode::Whole},
                                                      {"Stretched", Image::Mode::Stretched},
                                                      {"Tiled", Image::Mode::Tiled}});
const EnumNames<Image::Fill> fillNames("Image.Fill", {{"Full", Image::Fill::Full},
                                                      {"Horizontal", Image::Fill::Horizontal},
                                                      {"Vertical", Image::Fill::Vertical},
                                                      {"Quarter", Image::Fill::Quarter},
                                                      {"Half", Image::Fill::Half},
                                                      {"Around", Image::Fill::Around}});
const EnumNames<Image::Origin> originNames("Image.Origin", {{"Left", Image::Origin::Left},
                                                            {"Bottom", Image::Origin::Bottom},
                                                            {"Right", Image::Origin::Right},
                                                            {"Top", Image::Origin::Top},
                                                            {"BottomLeft", Image::Origin::BottomLeft},
                                                            {"BottomRight", Image::Origin::BottomRight},
                                                            {"TopRight", Image::Origin::TopRight},
                                                            {"TopLeft", Image::Origin::TopLeft}});

const ClassInfo Image::info("Image", &Graphic::info, makes<Image>(),
                            {field("_sprite", &Image::_sprite), field("_mode", &Image::_mode),
                             field("_rim", &Image::_rim), field("_sliceScale", &Image::_sliceScale),
                             field("_keepsAspect", &Image::_keepsAspect), field("_fill", &Image::_fill),
                             field("_origin", &Image::_origin), field("_clockwise", &Image::_clockwise),
                             field("_fillAmount", &Image::_fillAmount)},
                            {method("setPicture", &Image::setPicture), method("setNativeSize", &Image::setNativeSize),
                             method("setFillAmount", &Image::setFillAmount)});

void Image::setNativeSize() {
    if (_sprite) object().setSize(_sprite->size);
}

// Without a size of its own, on each axis on which the object does not stretch with its parent.
void Image::onAuthored(const Map& node) {
    constexpr Vec2 untouched{100, 100};
    if (!_sprite || node.has("size") || node.has("inset")) return;
    Vec2 size = object().sizeDelta(), spread = object().anchorMax() - object().anchorMin();
    if (spread.x == 0 && size.x == untouched.x) size.x = _sprite->size.x;
    if (spread.y == 0 && size.y == untouched.y) size.y = _sprite->size.y;
    object().setSizeDelta(size);
}

void Image::setFillAmount(float amount) {
    if (amount == amount) change(_fillAmount, std::clamp(amount, 0.f, 1.f));
}

void Image::setFill(Fill fill, Origin origin, bool clockwise) {
    change(_fill, fill);
    change(_origin, origin);
    change(_clockwise, clockwise);
}

Rect Image::area() const {
    Rect rect = object().rect();
    if (!_keepsAspect || _sprite->size.x <= 0 || _sprite->size.y <= 0) return rect;
    float scale = std::min(rect.width / _sprite->size.x, rect.height / _sprite->size.y);
    Vec2 size = _sprite->size * scale;
    return Rect::at(rect.position() + (rect.size() - size) * object().pivot(), size);
}

namespace {
struct Turn {
    Vec2 centre;     // in the area, 0 to 1
    float start;     // quarter turns, anticlockwise from the right
    float quarters;  // of a full amount
};

Turn turnOf(Image::Fill fill, Image::Origin origin) {
    auto at = static_cast<int>(origin);
    if (fill == Image::Fill::Quarter) {
        constexpr Vec2 corners[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
        at %= 4;
        return {corners[at], static_cast<float>(at), 1};
    }
    constexpr Vec2 sides[] = {{0, .5f}, {.5f, 0}, {1, .5f}, {.5f, 1}};
    at %= 4;
    if (fill == Image::Fill::Half) return {sides[at], static_cast<float>(at) - 1, 2};
    return {{.5f, .5f}, static_cast<float>(at) + 2, 4};
}

// The part of the area that shows when it fills along a line.
Rect filled(const Rect& area, bool across, bool fromFarEnd, float amount) {
    Rect rect = area;
    (across ? rect.width : rect.height) *= amount;
    if (fromFarEnd) (across ? rect.x : rect.y) += (across ? area.width : area.height) * (1 - amount);
    return rect;
}

Patch cut(const Patch& patch, const Rect& to) {
    Rect where = patch.where.common(to);
    Vec2 texels{patch.part.width / patch.where.width, patch.part.height / patch.where.height};
    return {where,
            {patch.part.x + (where.x - patch.where.x) * texels.x,
             patch.part.y + (patch.where.endY() - where.endY()) * texels.y, where.width * texels.x,
             where.height * texels.y}};
}
}  // namespace

void Image::draw(Painter& painter) {
    Rect place = _sprite ? area() : object().rect();
    if (place.empty()) return;
    if (!_sprite) return painter.plain(place, Colour::white);

    static Patches patches;  // kept for its room
    patches.clear();
    if (_mode == Mode::Tiled)
        tile(*_sprite, place, patches);
    else if (_mode == Mode::Whole && _sprite->slice.any())
        slice(*_sprite, place, _sliceScale, patches);
    else
        stretch(*_sprite, place, patches);

    if (Rect inner = place.grown(-_rim); _rim > 0 && !inner.empty()) {
        for (const Rect& side :
             {Rect{place.x, place.y, place.width, _rim}, Rect{place.x, inner.endY(), place.width, _rim},
              Rect{place.x, inner.y, _rim, inner.height}, Rect{inner.endX(), inner.y, _rim, inner.height}})
            for (const Patch& patch : patches)
                if (Patch rest = cut(patch, side); !rest.where.empty())
                    painter.picture(*_sprite, rest.where, rest.part);
    } else if (_fill == Fill::Full || _fillAmount >= 1) {
        for (const Patch& patch : patches) painter.picture(*_sprite, patch.where, patch.part);
    } else if (_fill == Fill::Horizontal || _fill == Fill::Vertical) {
        bool across = _fill == Fill::Horizontal;
        Rect shown = filled(place, across, _origin == (across ? Origin::Right : Origin::Top), _fillAmount);
        for (const Patch& patch : patches)
            if (Patch rest = cut(patch, shown); !rest.where.empty()) painter.picture(*_sprite, rest.where, rest.part);
    } else {
        constexpr float quarter = std::numbers::pi_v<float> / 2;
        Turn turn = turnOf(_fill, _origin);
        float amount = turn.quarters * _fillAmount;
        float from = _clockwise ? turn.start + turn.quarters - amount : turn.start;
        Vec2 centre = place.position() + place.size() * turn.centre;
        for (const Patch& patch : patches)
            paintSector(painter, *_sprite->texture, patch, centre, from * quarter, (from + amount) * quarter);
    }
}
