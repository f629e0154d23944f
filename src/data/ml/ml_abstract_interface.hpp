#pragma once

#include "base/life/event.hpp"
#include "base/value/value.hpp"

class TabulonMLLeaf;

// What a feature puts behind an "abstract" token: it answers for the token.
class MLAbstractInterface : public Tracked {
public:
    // By the name of its class, with the arguments from the token. Throws GameError for an unknown name, or when the
    // arguments do not fit: only what stands in one table can be made.
    static std::shared_ptr<MLAbstractInterface> make(std::string_view className, const List& construct);

    virtual double progress() { return canAfford() ? 1 : 0; }
    virtual bool canAfford() { return false; }
    virtual void pay() {}
    // The callback is for whenever the answer may have changed.
    virtual void addEventListeners(Action) {}
    virtual void removeEventListeners() {}
    // The token that displays show in its place, or none.
    virtual std::shared_ptr<TabulonMLLeaf> display() { return nullptr; }
};
