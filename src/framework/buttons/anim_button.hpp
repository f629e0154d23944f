#pragma once

#include "engine/ui/button.hpp"

// A button that can do more than be tapped: hold it for something else than its tap, or let it breathe while it waits
// for the player. Other objects can give way with it, and a MultiImageTarget beside it changes colour. What moves when
// it is pressed, and that a drag on it scrolls the list around it, is every button's.
class AnimButton : public Button {
    REGISTERED_CLASS
public:
    explicit AnimButton(bool breathes = false) : _animateScale(breathes) {}

    Event<> afterClick;  // behind everything that the tap does
    Event<> onHold;      // held down long enough; such a press is no tap any more

    void manualInteractableChange(bool interactable) { setInteractable(interactable); }
    void stopLooping();  // breathes no more

    void onPress(const PointerEvent& event) override;
    void onRelease(const PointerEvent& event) override;
    void onClick(const PointerEvent& event) override;

protected:
    void onCreated() override;
    void onEnabled() override;
    void onDisabled() override;
    void show(State state, bool instantly) override;
    Give give() const override { return {_scaleDownSize, _upDuration}; }

private:
    void breathe();
    void rest();
    void holdFor(const PointerEvent& event);
    void letGo(const PointerEvent& event);

    bool _animateScale;                               // breathes: for the one main button of a screen
    float _duration = 1.2f;                           // of a breath in, and of one out
    float _downDuration = 0.5f;                       // until a press counts as held
    bool _clearAfterHold = false;                     // holding ends the press
    float _scaleDownSize = 0.94f;                     // while it is pressed
    float _scaleUpSize = 1;                           // while nobody does
    float _upDuration = 0.18f;                        // until it has sprung back
    bool _flip = false;                               // mirrored: the arrow that points back
    std::vector<Ref<Object>> _affectedTransformList;  // give way as well
    Bindings _afterClick, _pointerDown, _pointerUp, _pointerHold;

    Tween _breath;
    Routine _hold;
    bool _holdFired = false;
};

// The same life for what is no button: it breathes, and gives way to a finger.
class ButtonController : public AnimButton {
    REGISTERED_CLASS
public:
    ButtonController() : AnimButton(true) {}
};
