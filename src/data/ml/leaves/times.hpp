#pragma once

#include "data/ml/detail/due_calls.hpp"
#include "data/ml/leaf.hpp"

// Before or after a moment of the server's clock, or between two.
class TabulonMLLeafTime : public TabulonMLFixedLeaf {
public:
    using TabulonMLFixedLeaf::TabulonMLFixedLeaf;

    bool canAfford() override;
    double progress() override { return canAfford() ? 1 : 0; }
    Value asArray() override { notSupported("asArray"); }

    void addEventListeners() override;
    void removeEventListeners() override { _due.end(); }

private:
    DueCalls _due;
};

// Some time after the moment that is the expression's first variable. Its progress is what is left to wait.
class TabulonMLLeafTimeUnlock : public TabulonMLFixedLeaf {
public:
    using TabulonMLFixedLeaf::TabulonMLFixedLeaf;

    bool canAfford() override;
    double progress() override;
    Value asArray() override { notSupported("asArray"); }

private:
    int64_t unlockTime() const;
};
