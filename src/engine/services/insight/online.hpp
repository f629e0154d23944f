#pragma once

#include "engine/services/outside.hpp"

// The platform's online services, on which the other outside services may rest.
namespace OnlineService {
inline constexpr OutsideService service{"online"};

// The answer has an "error" when it failed.
inline void start(std::string_view environment, Outside::Answer answer) {
    service.ask("start", {{"environment", environment}}, std::move(answer));
}
}  // namespace OnlineService
