#pragma once

#include "engine/services/outside.hpp"

// What leaves the game by the player's hand.
namespace SharingService {
inline constexpr OutsideService service{"sharing"};

inline void copy(std::string_view text) {
    service.ask("copy", {{"text", text}});
}
// The answer is the clipboard's text.
inline void paste(Outside::Answer answer) {
    service.ask("paste", {}, std::move(answer));
}
// Lets the player choose an app: "text", "subject", "address", "file".
inline void share(const Map& what, Outside::Answer answer = {}) {
    service.ask("share", what, std::move(answer));
}
}  // namespace SharingService
