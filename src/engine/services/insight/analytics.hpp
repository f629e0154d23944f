/*
 * Passes each call on to the "analytics" outside service as a named request with a map of
 * arguments; no answer is taken, so callers do not learn here whether it succeeded.
 */
#pragma once

#include "engine/services/outside.hpp"

// Counts what players do.
namespace AnalyticsService {
inline constexpr OutsideService service{"analytics"};

inline void setUser(std::string_view id) {
    service.ask("setUser", {{"id", id}});
}
inline void setAttribute(std::string_view name, Value value) {
    service.ask("setAttribute", {{"name", name}, {"value", std::move(value)}});
}
inline void log(std::string_view event, const Map& parameters = {}) {
    service.ask("log", {{"event", event}, {"parameters", parameters}});
}
inline void enable(bool on) {
    service.ask("enable", {{"on", on}});
}
}  // namespace AnalyticsService
