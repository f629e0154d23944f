#pragma once

#include "engine/services/outside.hpp"

// The outside platform of accounts and offers that players can connect their game to.
namespace OffersService {
inline constexpr OutsideService service{"offers"};

// Asks the player to sign up. When the answer has "opened", what comes of it arrives as events.
inline void signUp(std::string_view trigger, Outside::Answer answer) {
    service.ask("signUp", {{"trigger", trigger}}, std::move(answer));
}
// "topic" and "data", a map.
inline Event<const Value&>& onEvent() {
    return service.event("event");
}
}  // namespace OffersService
