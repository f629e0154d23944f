#include "engine/draw/canvas_group.hpp"

#include "base/registry/convert_geometry.hpp"

const ClassInfo CanvasGroup::info(
    "CanvasGroup", &DrawGroup::info, makes<CanvasGroup>(),
    {field("_colour", &CanvasGroup::_colour), field("_overlay", &CanvasGroup::_overlay),
     field("_grey", &CanvasGroup::_grey), field("_interactable", &CanvasGroup::_interactable),
     field("_takesTaps", &CanvasGroup::_takesTaps), field("_alone", &CanvasGroup::_alone)},
    {method("setAlpha", &CanvasGroup::setAlpha), method("setInteractable", &CanvasGroup::setInteractable)});

void CanvasGroup::apply(Inherited& inherited) const {
    Look own{_colour, _overlay, _grey, 0};
    if (_alone) {
        inherited.look = own;
        inherited.interactable = _interactable;
        inherited.takesTaps = _takesTaps;
        return;
    }
    inherited.look = own.under(inherited.look);
    inherited.interactable &= _interactable;
    inherited.takesTaps &= _takesTaps;
}
