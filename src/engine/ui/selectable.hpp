#pragma once

#include "engine/input/pointer_handler.hpp"
#include "engine/motion/tween.hpp"

class CanvasGroup;

// Base of what can be pressed and switched off. Pressed is a motion, not another picture: it gives way and springs
// back; switched off it turns grey. Subclasses may show their states in their own way.
//
// What keeps one from answering, and how that looks:
//   setInteractable(false)                 it cannot be had: grey at once
//   setResting(true), restWhileAsked(…)    it is busy: grey only when that takes longer than a moment
//   setEnabled(false)                      it is on its way in or out: in its colours
//   CanvasGroup::setInteractable(false)    the same for all that lies below it
class Selectable : public PointerHandler {
    REGISTERED_CLASS
public:
    enum class State : uint8_t { Normal, Highlighted, Pressed, Selected, Disabled };

    bool interactable() const { return _interactable && !_resting; }
    void setInteractable(bool interactable);
    // Off for a while, whatever else switches it on meanwhile. When that is only a moment, nobody sees it.
    void setResting(bool resting);
    State state() const { return _state; }
    bool selected() const { return _selected; }
    void setSelected(bool selected);
    void setMoving(Object* moving) { _moving = moving; }  // what gives way when it is pressed

    // With the groups above it.
    bool answers() const override;

    void onPress(const PointerEvent&) override { setPressed(true); }
    void onRelease(const PointerEvent&) override { setPressed(false); }

protected:
    explicit Selectable(int wants = Press, bool givesWay = true) : PointerHandler(wants), _givesWay(givesWay) {}
    void onEnabled() override { refresh(true); }
    void onDisabled() override;

    virtual void show(State state, bool instantly);
    Object& moving() const { return _moving ? *_moving : object(); }  // gives way when pressed

    // How far it gives way, and in how many seconds it is back.
    struct Give {
        float scale = 0.94f, seconds = 0.18f;
    };
    virtual Give give() const { return {}; }
    void giveWay(float share);  // now: 1 is its size at rest

private:
    void setPressed(bool pressed);
    void refresh(bool instantly);
    void turnGrey(CanvasGroup& group, float grey, double seconds);

    bool _interactable = true, _resting = false, _looksResting = false;
    Routine _restDue;
    bool _givesWay;       // moves when pressed
    Ref<Object> _moving;  // what moves; the object itself when none is named
    State _state = State::Normal;
    bool _pressed = false, _selected = false;
    Vec2 _rest{1, 1}, _shown{1, 1};  // its scale when nobody presses it, and as it was left
    float _given = 1;                // of that scale
    Tween _motion, _greying;
};
