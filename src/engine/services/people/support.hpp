#pragma once

#include "engine/services/outside.hpp"

// The help desk: its own screens for a conversation and for common questions.
namespace SupportService {
inline constexpr OutsideService service{"support"};

inline bool available() {
    return service.fact("available").flag();
}
inline void start(std::string_view key, std::string_view domain) {
    service.ask("start", {{"key", key}, {"domain", domain}});
}
inline void logIn(const Map& player) {
    service.ask("logIn", player);
}
// Whether what somebody has asked before he was known goes when he logs in.
inline void clearAnonymous(bool clear) {
    service.ask("clearAnonymous", {{"clear", clear}});
}
inline void logOut() {
    service.ask("logOut");
}
// All that the player has written, for good.
inline void forget() {
    service.ask("forget");
}
inline void showConversation(const Map& details) {
    service.ask("showConversation", details);
}
inline void showQuestions() {
    service.ask("showQuestions");
}
// The count arrives as an event.
inline void countUnread() {
    service.ask("countUnread");
}
// "name" and "data", a map.
inline Event<const Value&>& onEvent() {
    return service.event("event");
}
}  // namespace SupportService
