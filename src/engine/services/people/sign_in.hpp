#pragma once

#include "engine/services/outside.hpp"

// Signing in with the account of the device.
namespace SignInService {
inline constexpr OutsideService service{"signIn"};

// The answer is "authorized", "revoked", "notFound" or "transferred".
inline void state(std::string_view user, Outside::Answer answer) {
    service.ask("state", {{"user", user}}, std::move(answer));
}
// The answer has "user" and "token", and when the player first agrees "name" and "email"; or it has "error".
inline void signIn(Outside::Answer answer) {
    service.ask("signIn", {}, std::move(answer));
}
}  // namespace SignInService
