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

bool Mask::contains(Vec2 worldPoint) const {
    if (Graphic* picture = this->picture()) return picture->hit(worldPoint);
    return object().world().invertible() && object().rect().contains(object().toLocal(worldPoint));
}

// A rounded rectangle as slices from the left to the right, so that no two overlap.
void Mask::draw(Painter& painter) const {
    Rect rect = object().rect();
    float radius = _shape == Shape::Rounded ? std::min({_radius, rect.width / 2, rect.height / 2}) : 0;
    if (radius <= 0) return painter.plain(rect, Colour::white);

    int steps = std::clamp(static_cast<int>(radius * painter.pixelsPerUnit() / 2), 4, 24);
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
