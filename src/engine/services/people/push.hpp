#pragma once

#include "engine/services/outside.hpp"

// Notifications that reach players while they do not play.
namespace PushService {
inline constexpr OutsideService service{"push"};

// Where the device asks the player for leave. The answer has "allowed", or is none where nobody is asked.
inline void askLeave(Outside::Answer answer) {
    service.ask("askLeave", {}, std::move(answer));
}
inline Event<const Value&>& onLeaveChanged() {
    return service.event("leave");
}
inline bool allowed() {
    return service.fact("allowed").flag();
}
// What the game was opened by, or none: "title", "text", "data".
inline Value launch() {
    return service.fact("launch");
}
inline Event<const Value&>& onOpened() {
    return service.event("opened");
}
inline Event<const Value&>& onReceived() {
    return service.event("received");
}
// "token".
inline Event<const Value&>& onToken() {
    return service.event("token");
}
}  // namespace PushService
