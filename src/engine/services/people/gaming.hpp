#pragma once

#include "engine/services/outside.hpp"

// The device's own game network: who plays, achievements and leaderboards.
namespace GamingService {
inline constexpr OutsideService service{"gaming"};

inline bool available() {
    return service.fact("available").flag();
}
// The answer has "signedIn".
inline void authenticate(Outside::Answer answer) {
    service.ask("authenticate", {}, std::move(answer));
}
// "id" and "name", or none.
inline Value player() {
    return service.fact("player");
}
inline void reportScore(std::string_view board, int64_t score) {
    service.ask("reportScore", {{"board", board}, {"score", score}});
}
inline void reportAchievement(std::string_view id, double percent) {
    service.ask("reportAchievement", {{"id", id}, {"percent", percent}});
}
inline void showLeaderboards() {
    service.ask("showLeaderboards");
}
}  // namespace GamingService
