#pragma once

#include "engine/ui/button.hpp"

class ServerRequest;

// Base of switches whose state the server keeps: a subclass says how to read and how to save it. It is saved when
// somebody asks for that, and once more when the switch goes.
class SharedToggle : public Toggle {
    REGISTERED_CLASS
public:
    std::function<void(bool)> actionToggleOn, actionToggleOff;

    bool isOn() const { return on(); }
    void tapToggle();  // as if it were tapped: with a sound
    virtual void toggleOn();
    virtual void toggleOff();
    void sendStateToServer(Action callback);  // calls once it is saved; never, when that fails

    void onClick(const PointerEvent&) override { tapToggle(); }

protected:
    virtual bool getServerState() = 0;
    virtual void saveToServer() = 0;
    void afterServerCall(const ServerRequest& request);  // for the reply to a save

    void onStarted() override;
    void onDestroyed() override;

private:
    Text _clipOn{"effects/toggle-on"}, _clipOff{"effects/toggle-off"};
    Action _callback;
    bool _started = false;
};
