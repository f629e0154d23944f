#pragma once

#include <optional>

#include "data/live/row.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class RaritySlot;

// The picture of a supply in the frame of its rarity, and nothing else.
class ChickletSupplyItemDisplay : public MonoPoolable {
    REGISTERED_CLASS
public:
    void init(const TypeRowPtr& row);
    const TypeRowPtr& supply() const { return _craftingItemRow; }

private:
    // Authored.
    Ref<RaritySlot> _rarityStates;
    Ref<Image> _sprite;

    TypeRowPtr _craftingItemRow;
};

// A fixed row of such pictures, which shows a part of a list of supplies. Slots for which the list is too short stay as
// they are, and so do all when there is no list.
class SharedSupplyItemDisplay : public MonoStateMachine {
    REGISTERED_CLASS
public:
    using Ids = std::optional<std::vector<int32_t>>;
    static SharedSupplyItemDisplay* Make();
    SharedSupplyItemDisplay* make() { return this; }

    int32_t supplyCount() const { return static_cast<int32_t>(_supplyItems.size()); }
    void initSupplyItems(const Ids& supplyIds, int32_t startIndex);
    void initSupplyItemsRandomRange(const Ids& supplyIds, int32_t startIndex);  // the same ones, shuffled
    void initSupplyItems(const List& supplyList);

private:
    std::vector<int32_t> window(const Ids& supplyIds, int32_t startIndex) const;

    std::vector<Ref<ChickletSupplyItemDisplay>> _supplyItems;  // authored
};
