#pragma once

#include "engine/services/outside.hpp"

// Tells which advertisement or link a player came by.
namespace AttributionService {
inline constexpr OutsideService service{"attribution"};

// `options`: "token", "production", "log", "opensLinks".
inline void start(const Map& options) {
    service.ask("start", options);
}
inline void enable(bool on) {
    service.ask("enable", {{"on", on}});
}
inline bool enabled() {
    return service.fact("enabled").flag();
}

// Whether a session or an event reached the service: "kind" ("session" or "event"), "done", "message", "response"; the
// device's "id" with a session, "token" and "willRetry" with an event.
inline Event<const Value&>& onSent() {
    return service.event("sent");
}
// "address": a link that the game was opened or installed by.
inline Event<const Value&>& onLink() {
    return service.event("link");
}

// `details`: "parameters", a map of texts; "revenue" and "currency"; "transaction".
inline void track(std::string_view token, const Map& details = {}) {
    service.ask("track", {{"token", token}, {"details", details}});
}

// The answer is the id or none. Kinds: "own", "google", "amazon", "apple", "appleVendor".
inline void id(std::string_view kind, Outside::Answer answer) {
    service.ask("id", {{"kind", kind}}, std::move(answer));
}
// The id that all games of one maker share on an Android device. The answer has "id" and "scope", or "error".
inline void appSetId(Outside::Answer answer) {
    service.ask("appSetId", {}, std::move(answer));
}
}  // namespace AttributionService
