#include "engine/draw/graphic.hpp"

#include "base/registry/convert_geometry.hpp"
#include "engine/draw/blur_behind.hpp"
#include "engine/draw/tap_area.hpp"
#include "engine/scene/object.hpp"

const ClassInfo Graphic::info("Graphic", &Component::info, nullptr,
                              {field("_colour", &Graphic::_colour), field("_overlay", &Graphic::_overlay),
                               field("_grey", &Graphic::_grey), field("_light", &Graphic::_light),
                               field("_material", &Graphic::_material), field("_takesTaps", &Graphic::_takesTaps)},
                              {method("setAlpha", &Graphic::setAlpha), method("setGrey", &Graphic::setGrey)});

Material& Graphic::ownMaterial() {
    if (!_own || _own != _material) {
        _own = _material ? _material->copy() : std::make_shared<Material>();
        setMaterial(_own);
    }
    return *_own;
}

bool Graphic::hit(Vec2 worldPoint) const {
    return object().world().invertible() && object().rect().contains(object().toLocal(worldPoint));
}

const ClassInfo TapArea::info("TapArea", &Graphic::info, makes<TapArea>());
const ClassInfo BlurBehind::info("BlurBehind", &Graphic::info, makes<BlurBehind>());

void BlurBehind::draw(Painter& painter) {
    painter.blur(object().rect());
}
