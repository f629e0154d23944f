#pragma once

#include <memory>

#include "base/life/callback.hpp"
#include "base/value/text.hpp"

class TabulonMLLeaf;

// How a shown reward flies to its counter.
struct TokenFlight {
    Action callback = {};               // when it has landed; at once when it does not fly
    Action flowCompletedCallback = {};  // the same, for whoever leads a whole flow
    bool skipAnimation = false;
    Text customImage = {};           // in place of the item's own
    float duration = 0.6f;           // times the setting for all flights
    bool disableOrigin = false;      // the item goes with its flight, and flies only once
    int maxIcons = 10;               // copies, or fewer when the amount is smaller
    bool resetAtob = false;          // the item may fly again
    bool centerBurst = false;        // by way of the middle of the screen
    float radius = 85, offset = 20;  // of the circle on which the copies burst
};

// What a display needs of its items: each shows one token of an expression, and can fly.
class IMLDisplayChicklet {
public:
    virtual ~IMLDisplayChicklet() = default;
    virtual void setToken(const std::shared_ptr<TabulonMLLeaf>& token) = 0;
    virtual bool atobed() const = 0;  // has flown
    virtual void atob(TokenFlight flight) = 0;
};
