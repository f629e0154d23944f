#pragma once

#include "data/live/row_set.hpp"
#include "data/ml/leaf.hpp"

// A measure of a whole set of the player's rows: at least three hats, or 50 goods of any kind.
class TabulonMLLeafRowSet : public TabulonMLLeaf {
public:
    using TabulonMLLeaf::TabulonMLLeaf;

    Text rowSet() const;
    TabulonRowSetPtr getRows();  // those that pass every filter; none when the player has no such set

    double progress() override;
    void addEventListeners() override;
    void removeEventListeners() override;

private:
    ScopedConnection _update, _delete;
};

// An item without a condition: always met, and shown like a cell.
class TabulonMLLeafRow : public TabulonMLLeaf {
public:
    using TabulonMLLeaf::TabulonMLLeaf;

    bool canAfford() override { return true; }
    double progress() override { return 1; }
    double target() override;
};
