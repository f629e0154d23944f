#include "framework/canvas/safe_areas.hpp"

#include <algorithm>

#include "engine/ui/canvas.hpp"

namespace {
using AlignTo = ScreenAlignment::AlignTo;
const EnumNames<AlignTo> sides("ScreenAlignment.AlignTo", {{"TopLeft", AlignTo::TopLeft},
                                                           {"TopMiddle", AlignTo::TopMiddle},
                                                           {"TopRight", AlignTo::TopRight},
                                                           {"MiddleLeft", AlignTo::MiddleLeft},
                                                           {"MiddleRight", AlignTo::MiddleRight},
                                                           {"BottomLeft", AlignTo::BottomLeft},
                                                           {"BottomMiddle", AlignTo::BottomMiddle},
                                                           {"BottomRight", AlignTo::BottomRight}});
}  // namespace

const ClassInfo IgnoreSafeArea::info("IgnoreSafeArea", &Component::info, makes<IgnoreSafeArea>(),
                                     {field("_setWithDimensions", &IgnoreSafeArea::_setWithDimensions),
                                      field("_anchored", &IgnoreSafeArea::_anchored),
                                      field("_safeAreaDirection", &IgnoreSafeArea::_safeAreaDirection)});
const ClassInfo ConformParentSafeArea::info("ConformParentSafeArea", &Component::info, makes<ConformParentSafeArea>(),
                                            {field("_fixHorizontal", &ConformParentSafeArea::_fixHorizontal)});
const ClassInfo ScreenAlignment::info("ScreenAlignment", &Component::info, makes<ScreenAlignment>(),
                                      {field("_alignTo", &ScreenAlignment::_alignTo)});

void IgnoreSafeArea::fixPadding() {
    auto* layer = object().getAbove<CanvasLayer>();
    if (!layer) return;
    if (_setWithDimensions) {
        object().setAnchor({0.5f, 0.5f});
        object().setPivot({0.5f, 0.5f});
        object().setSize(layer->object().size());
    } else
        reachOut(layer->padding());
    _fixedSettings = true;
    afterFix();
}

void IgnoreSafeArea::reachOut(const Padding& margins) {
    Vec2 low = object().anchorMin(), high = object().anchorMax();
    Vec2 lower = object().offsetMin(), upper = object().offsetMax();
    auto reaches = [this](int side) { return (_safeAreaDirection & side) != 0; };
    if (low.x == 0 && high.x == 1) {
        if (reaches(Left)) lower.x = -margins.left;
        if (reaches(Right)) upper.x = margins.right;
    }
    if (low.y == 0 && high.y == 1) {
        if (reaches(Top)) upper.y = margins.top;
        if (reaches(Bottom)) lower.y = -margins.bottom;
    }
    object().setOffsetMin(lower);
    object().setOffsetMax(upper);
    if (!_anchored || low.y != high.y) return;
    Vec2 place = object().anchoredPosition();
    if (low.y == 0) object().setAnchoredPosition({place.x, -margins.bottom});
    if (low.y == 1) object().setAnchoredPosition({place.x, margins.top});
}

void ConformParentSafeArea::conformToSafeArea() {
    auto* layer = object().getAbove<CanvasLayer>();
    if (layer && _fixHorizontal) object().setLocalPosition(object().localPosition() + Vec2{layer->padding().left, 0});
}

void ScreenAlignment::onStarted() {
    endOfFrame([this] { pin(); });
}

void ScreenAlignment::pin() {
    auto* canvas = object().getAbove<Canvas>();
    if (!canvas || !object().parent()) return;
    const Padding& margins = CanvasManager::Padding();
    auto is = [this](std::initializer_list<AlignTo> some) {
        return std::find(some.begin(), some.end(), _alignTo) != some.end();
    };
    Vec2 out;
    if (is({AlignTo::TopLeft, AlignTo::MiddleLeft, AlignTo::BottomLeft})) out.x = -margins.left;
    if (is({AlignTo::TopRight, AlignTo::MiddleRight, AlignTo::BottomRight})) out.x = margins.right;
    if (is({AlignTo::TopLeft, AlignTo::TopMiddle, AlignTo::TopRight})) out.y = margins.top;
    if (is({AlignTo::BottomLeft, AlignTo::BottomMiddle, AlignTo::BottomRight})) out.y = -margins.bottom;
    const Object &screen = canvas->object(), &parent = *object().parent();
    object().setAnchoredPosition(parent.toLocal(screen.toWorld(out)) - parent.toLocal(screen.toWorld({})));
}
