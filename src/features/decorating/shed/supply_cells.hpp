#pragma once

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"

class TabulonMLLeafCell;

// So many of one supply, in a cost or a payout.
struct SupplyCell {
    static std::vector<SupplyCell> allOf(TabulonML& expression);  // its other tokens are left out

    int32_t amount() const;
    int32_t rarity() const { return supply->getInt("rarity"); }

    std::shared_ptr<TabulonMLLeafCell> cell;
    TypeRowPtr supply;  // of "crafting_items"
};

// Of the player who is signed in.
int32_t stockOf(const TypeRow& supply);
bool hasSeen(const TypeRow& supply);
