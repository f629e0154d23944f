#include "engine/draw/mask.hpp"

#include <numbers>

#include "engine/draw/graphic.hpp"
#include "engine/scene/object.hpp"

const EnumNames<Mask::Shape> shapeNames("Mask.Shape", {{"Rectangle", Mask::Shape::Rectangle},
                                                       {"Rounded", Mask::Shape::Rounded},
                                                       {"Picture", Mask::Shape::Picture}});
const ClassInfo Mask::info("Mask", &Component::info, makes<Mask>(),
                           {field("_shape", &Mask::_shape), field("_radius", &Mask::_radius),
                            field("_showsPicture", &Mask::_showsPicture)});

Mask::Mask() : Component(Steps::None) {
    play(Masks);
}

void Mask::setRadius(float radius) {
    _radius = radius;
    ++_changes;
}

bool Mask::plain() const {
    const Affine& world = object().world();
    return _shape == Shape::Rectangle && ((world.xy == 0 && world.yx == 0) || (world.xx == 0 && world.yy == 0));
}

Graphic* Mask::picture() const {
    return _shape == Shape::Picture ? object().get<Graphic>() : nullptr;
}

float Mask::cornerRadius() const {
    Vec2 size = object().size();
    return _shape == Shape::Rounded ? std::max(0.f, std::min({_radius, size.x / 2, size.y / 2})) : 0;
}

bool Mask::contains(Vec2 worldPoint) const {
    if (Graphic* picture = this->picture()) return picture->hit(worldPoint);
    Rect rect = object().rect();
    Vec2 point = object().toLocal(worldPoint);
    if (!object().world().invertible() || !rect.contains(point)) return false;
    float radius = cornerRadius();
    Rect inner = rect.grown(-radius);  // the corners' centres are its corners
    Vec2 nearest{std::max(inner.x, std::min(point.x, inner.endX())),
                 std::max(inner.y, std::min(point.y, inner.endY()))};
    return distance(point, nearest) <= radius;
}

// A rounded rectangle as slices from the left to the right, so that no two overlap.
void Mask::draw(Painter& painter) const {
    Rect rect = object().rect();
    float radius = cornerRadius();
    if (radius <= 0) return painter.plain(rect, Colour::white);

    int steps = static_cast<int>(std::max(4.f, std::min(24.f, radius * painter.pixelsPerUnit() / 2)));
    float x = 0, cut = radius;  // from the side; from the top and bottom
    for (int i = 1; i <= steps; ++i) {
        float angle = std::numbers::pi_v<float> / 2 * static_cast<float>(i) / static_cast<float>(steps);
        float nextX = radius * (1 - std::cos(angle)), nextCut = radius * (1 - std::sin(angle));
        painter.plain({{rect.x + x, rect.y + cut},
                       {rect.x + nextX, rect.y + nextCut},
                       {rect.x + nextX, rect.endY() - nextCut},
                       {rect.x + x, rect.endY() - cut}},
                      Colour::white);
        painter.plain({{rect.endX() - nextX, rect.y + nextCut},
                       {rect.endX() - x, rect.y + cut},
                       {rect.endX() - x, rect.endY() - cut},
                       {rect.endX() - nextX, rect.endY() - nextCut}},
                      Colour::white);
        x = nextX;
        cut = nextCut;
    }
    painter.plain({rect.x + radius, rect.y, rect.width - 2 * radius, rect.height}, Colour::white);
}
