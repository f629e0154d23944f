#pragma once

#include "base/life/link.hpp"
#include "base/value/value.hpp"

// What the launch parameters need of notifications.
class NotificationLink : public Link<NotificationLink> {
public:
    static constexpr const char* about = "notifications";
    virtual Map launchData() { return {}; }  // of the notification or the link by which the game was opened
};
