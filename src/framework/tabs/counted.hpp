#pragma once

#include <cstdint>

#include "base/life/event.hpp"

// A number that somebody should know of, as a tab sees it: letters not read, prizes to fetch.
class ICounted : public Tracked {
public:
    virtual int32_t count() const = 0;
    Event<> onUpdate;  // after it has changed
};
