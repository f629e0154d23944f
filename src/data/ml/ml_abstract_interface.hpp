#pragma once

#include <functional>
#include <memory>

#include "base/life/tracked.hpp"

class TabulonMLLeaf;

// What a feature puts behind an "abstract" token: it answers for the token.
class MLAbstractInterface : public Tracked {
public:
    virtual double progress() { return canAfford() ? 1 : 0; }
    virtual bool canAfford() { return false; }
    virtual void pay() {}
    // The callback is for whenever the answer may have changed.
    virtual void addEventListeners(std::function<void()>) {}
    virtual void removeEventListeners() {}
    // The token that displays show in its place, or none.
    virtual std::shared_ptr<TabulonMLLeaf> display() { return nullptr; }
};
