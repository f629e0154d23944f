#pragma once

#include "engine/motion/tween.hpp"
#include "framework/states/mono_state_machine.hpp"

class Canvas;
class PolishingSequence;
class ServerRequest;

// Base of switches whose state the server keeps: a subclass says how to read and how to save it. It is saved when
// somebody asks for that, and once more when a switch goes that was touched. A button of its template calls
// `tapToggle`.
class SharedToggle : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateOn;
    class StateOff;

    std::function<void(bool)> actionToggleOn, actionToggleOff;

    bool isOn() const { return _isOn; }
    void tapToggle();  // with a sound
    virtual void toggleOn();
    virtual void toggleOff();
    void sendStateToServer(Action callback);  // calls once it is saved; never, when that fails

protected:
    virtual bool getServerState() = 0;
    virtual void saveToServer() = 0;
    void afterServerCall(const ServerRequest& request);  // for the reply to a save
    // Has the player's own row say at once what is being saved: the page may open again before the answer. That goes to
    // the result; a refusal takes the choice back.
    std::function<void(const ServerRequest&)> anticipate(const Text& column) const;
    bool touched() const { return _touched; }  // as it comes onto the screen it only shows what is so

    void onStarted() override;
    void onDestroyed() override;

    // For a switch that explains itself: what says so, for how long, and the canvas that lifts both above the rest.
    Ref<Object> _dimRaycaster;
    Ref<PolishingSequence> _dim;
    Ref<Canvas> _canvas;
    Action _callback;

private:
    Text _clipOn{"effects/toggle-on"}, _clipOff{"effects/toggle-off"};
    bool _isActive = false, _isOn = false, _touched = false;
};

// The knob of a switch that is a state machine: it slides to the right in "StateOn", and back in all other states.
class SwitchKnob : public Component {
    REGISTERED_CLASS
    void onCreated() override;

    Ref<MonoStateMachine> _switch;
    float _way = 0;  // from the middle to either end
    Tween _slide;
};
