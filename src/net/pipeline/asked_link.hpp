#pragma once

#include <memory>

#include "base/life/event.hpp"
#include "base/life/link.hpp"

// What a player does after he has asked the server for something.
class AskedFor {
public:
    virtual ~AskedFor() = default;
    virtual bool hasGoneOn() const = 0;      // to something else: he does not wait for the reply
    virtual void whenFree(Action open) = 0;  // in the order in which it is called
};

class AskedLink : public Link<AskedLink> {
public:
    static constexpr const char* about = "what the player does";
    virtual std::shared_ptr<AskedFor> ask() { return {}; }  // as he asks
};
