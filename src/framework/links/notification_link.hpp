#pragma once

#include <functional>

#include "base/life/link.hpp"
#include "base/value/value.hpp"

// What links need of notifications.
class NotificationLink : public Link<NotificationLink> {
public:
    static constexpr const char* about = "notifications";
    virtual void promptForPush(std::function<void(bool allowed)> response) { response(false); }
    virtual Map launchData() { return {}; }  // of the notification or the link by which the game was opened
};
