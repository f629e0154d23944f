#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"

// Watches a group of conversions, and calls whenever something of it changes while it could be run: its own condition
// holds, and the player can pay for one of its conversions.
class ItemConversionGroupListener : public Tracked {
public:
    ItemConversionGroupListener(TypeRowPtr row, float scanFrequency);
    Event<ItemConversionGroupListener&> onReady;

    const TypeRowPtr& row() const { return _row; }
    bool available() const { return _reqML->canAfford(); }
    bool ready() const;
    void mlProgress();

private:
    struct ItemConversionListener {
        TabulonMLPtr cost, reqML;
        bool available() const { return cost->canAfford() && reqML->canAfford(); }
    };

    TypeRowPtr _row;
    TabulonMLPtr _reqML;
    std::vector<ItemConversionListener> _listeners;
};
