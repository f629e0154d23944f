#pragma once

#include "engine/ui/button.hpp"

// A switch of the game's screens: sounds when the player flips it, tells with itself, so that one handler can serve
// many, and can be set without telling anybody.
class ToggleStateButton : public Toggle {
    REGISTERED_CLASS
public:
    Event<bool, ToggleStateButton&> onToggleStateChanged;

    bool toggleState() const { return on(); }
    void setToggleState(bool on);  // tells, also when it was so before
    void toggleStateOn() { setToggleState(true); }
    void toggleStateOff() { setToggleState(false); }
    void toggleStateSilent(bool on) { setOn(on, Notice::Silent); }
    void toggle();  // as if it were tapped
    void setInteractiveState(bool interactable) { setInteractable(interactable); }

    void onClick(const PointerEvent&) override { toggle(); }

private:
    Text _toggleOnSfx{"effects/toggle-on"}, _toggleOffSfx{"effects/toggle-off"};
};

// Of the switches below its object, exactly one is on.
class ToggleStateGroup : public Component {
    REGISTERED_CLASS
public:
    Event<ToggleStateButton&> onToggleChanged;

    void setToggle(ToggleStateButton* button);  // none: all are off, and nobody is told
    void setToggle(const Text& name);           // a child of the group
    ToggleStateButton* current() const { return _current.get(); }
    std::vector<ToggleStateButton*> buttons() const { return object().getAllBelow<ToggleStateButton>(); }

private:
    void onStarted() override;
    void changed(bool on, ToggleStateButton& button);

    Ref<ToggleStateButton> _defaultToggle, _current;
    bool _wasSet = false;
};
