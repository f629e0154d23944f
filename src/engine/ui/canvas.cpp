#include "engine/ui/canvas.hpp"

#include <cmath>

#include "base/registry/convert_geometry.hpp"
#include "engine/platform/profile.hpp"
#include "engine/scene/object.hpp"

const ClassInfo Canvas::info("Canvas", &DrawGroup::info, makes<Canvas>(),
                             {field("_overridesSorting", &Canvas::_overridesSorting),
                              field("_order", &Canvas::_order)});
const ClassInfo CanvasScaler::info("CanvasScaler", &Component::info, makes<CanvasScaler>(),
                                   {field("_reference", &CanvasScaler::_reference),
                                    field("_match", &CanvasScaler::_match)});
const ClassInfo SafeArea::info("SafeArea", &Component::info, makes<SafeArea>(),
                               {field("_left", &SafeArea::_left), field("_right", &SafeArea::_right),
                                field("_top", &SafeArea::_top), field("_bottom", &SafeArea::_bottom)});

void CanvasScaler::fit() {
    const PlatformProfile& screen = PlatformProfile::current();
    Vec2 ratio = Vec2{screen.width, screen.height} * Vec2{1 / _reference.x, 1 / _reference.y};
    if (ratio.x <= 0 || ratio.y <= 0) return;
    float scale =
        _match < 0 ? std::min(ratio.x, ratio.y) : std::exp2(std::lerp(std::log2(ratio.x), std::log2(ratio.y), _match));
    object().setAnchor({0, 0});
    object().setPivot({0.5f, 0.5f});
    object().setScale(scale);
    object().setSize(Vec2{screen.width, screen.height} / scale);
    object().setAnchoredPosition({screen.width / 2, screen.height / 2});
}

void SafeArea::fit() {
    const PlatformProfile& screen = PlatformProfile::current();
    const Object* parent = object().parent();
    if (!parent || screen.width <= 0 || screen.height <= 0) return;
    Vec2 unit = parent->size() * Vec2{1 / screen.width, 1 / screen.height};
    const auto& unsafe = screen.unsafe;
    object().setAnchors({0, 0}, {1, 1});
    object().setOffsetMin({_left ? unsafe.left * unit.x : 0, _bottom ? unsafe.bottom * unit.y : 0});
    object().setOffsetMax({_right ? -unsafe.right * unit.x : 0, _top ? -unsafe.top * unit.y : 0});
}
