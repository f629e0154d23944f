#pragma once

#include "engine/template/binding.hpp"
#include "framework/touch/base_touch_manager.hpp"

// Tells of quick swipes to one side that begin on its object, also on the buttons and lists there: to turn the pages of
// a dialog. Slow or slanting drags are none, nor are those that something there can use itself, such as a row that
// scrolls sideways.
class DragSimple1 : public BaseTouchManager {
    REGISTERED_CLASS
public:
    Event<bool> OnDrag;  // true: to the left

protected:
    void onFrame() override;
    virtual void swiped(bool left);

private:
    bool beginsHere(Vec2 point) const;
    bool isSwipe(const Touch& touch) const;

    Bindings _toLeft, _toRight;
    TouchPtr _cachedTouch;    // watched until it ends
    bool _beganHere = false;  // … which it may do for nothing
    bool _takenOver = false;  // no button answers to it any more
};
