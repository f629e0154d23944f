#pragma once

#include "engine/scene/component.hpp"

// On screens: says that the server has ended the session. Then nothing goes on any more; otherwise it goes on at once.
class SessionExpirer : public Component {
    REGISTERED_CLASS
public:
    void onSessionExpire(const Action& callback);

private:
    void onCreated() override;
    void onStarted() override;

    bool _said = false;
};

// On screens: shows that the server is being looked after.
class MaintenanceObserver : public Component {
    REGISTERED_CLASS
private:
    void onCreated() override;
};
