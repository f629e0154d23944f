#pragma once

#include "engine/services/outside.hpp"

// Reports crashes to the developers.
namespace CrashService {
inline constexpr OutsideService service{"crashes"};

// The answer has "ready".
inline void start(Outside::Answer answer) {
    service.ask("start", {}, std::move(answer));
}
inline void setUser(std::string_view id) {
    service.ask("setUser", {{"id", id}});
}
// Travels with every report.
inline void setKey(std::string_view name, std::string_view value) {
    service.ask("setKey", {{"name", name}, {"value", value}});
}
}  // namespace CrashService
