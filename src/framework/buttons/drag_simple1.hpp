#pragma once

#include "engine/input/pointer_handler.hpp"
#include "engine/template/binding.hpp"

// Tells of quick swipes to one side that begin on its object: to turn the pages of a dialog. Slow or slanting drags are
// none.
class DragSimple1 : public PointerHandler {
    REGISTERED_CLASS
public:
    DragSimple1() : PointerHandler(Drag) {}

    Event<bool> OnDrag;  // true: to the left

    void onDragBegin(const PointerEvent& event) override;
    void onDragEnd(const PointerEvent& event) override;

private:
    Bindings _toLeft, _toRight;
    double _began = 0;
};
