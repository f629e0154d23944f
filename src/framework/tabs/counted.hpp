#pragma once

#include <cstdint>

#include "base/life/event.hpp"
#include "base/life/link.hpp"

// A number that somebody should know of, as a tab sees it: letters not read, prizes to fetch.
class ICounted : public Tracked {
public:
    virtual int32_t count() const = 0;
    Event<> onUpdate;  // after it has changed
};

// Finds one of those that the game keeps for the player, by its key.
class AlertLink : public Link<AlertLink> {
public:
    static constexpr const char* about = "alerts";
    virtual ICounted* alert(std::string_view /*key*/) { return nullptr; }
};
