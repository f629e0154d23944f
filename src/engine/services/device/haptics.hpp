#pragma once

#include "engine/services/outside.hpp"

// Small movements of the device that a hand can feel.
namespace HapticService {
inline constexpr OutsideService service{"haptics"};

inline bool available() {
    return service.fact("available").flag();
}
// "selection", "light", "medium", "heavy", "success", "warning" or "failure".
inline void play(std::string_view kind) {
    service.ask("play", {{"kind", kind}});
}
}  // namespace HapticService
