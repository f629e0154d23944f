#include "framework/canvas/grow_on_tall_screens.hpp"

#include <algorithm>

const ClassInfo GrowOnTallScreens::info("GrowOnTallScreens", &LayoutControl::info, makes<GrowOnTallScreens>(),
                                        {field("_drawnFor", &GrowOnTallScreens::_drawnFor),
                                         field("_ownScale", &GrowOnTallScreens::_ownScale),
                                         field("_greatestScale", &GrowOnTallScreens::_greatestScale),
                                         field("_beside", &GrowOnTallScreens::_beside),
                                         field("_height", &GrowOnTallScreens::_height)});

void GrowOnTallScreens::arrange(Axis axis) {
    if (axis == Axis::Up || !object().parent()) return;
    Vec2 room = object().parent()->size();
    float scale = std::clamp(_ownScale * room.y / _drawnFor, _ownScale, _greatestScale);
    object().setScale(scale);
    object().setSize({(room.x - _beside) / scale, _height});
}
