#pragma once

#include "data/live/live_object.hpp"

// The player.
class User : public TabulonObject {
public:
    static constexpr std::string_view objectType = "user";
    using TabulonObject::TabulonObject;
};
