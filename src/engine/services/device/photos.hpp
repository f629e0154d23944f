#pragma once

#include "engine/services/outside.hpp"

// The player's own pictures.
namespace PhotoService {
inline constexpr OutsideService service{"photos"};

// "granted", "denied" or "shouldAsk".
inline void permission(Outside::Answer answer) {
    service.ask("permission", {}, std::move(answer));
}
inline void askPermission(bool toWrite, Outside::Answer answer) {
    service.ask("askPermission", {{"write", toWrite}}, std::move(answer));
}
// The answer is the name of a file in the cache folder, or none when the player chose nothing.
inline void pick(const Text& title, Outside::Answer answer) {
    service.ask("pick", {{"title", title}}, std::move(answer));
}
}  // namespace PhotoService
