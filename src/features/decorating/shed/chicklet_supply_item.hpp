#pragma once

#include "common/localization/text_localized.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;
class MonoTray2;
class ProgressCraftingLiveOperation;
class RaritySlot;
class SharedCraftingInventory;

// One supply and how many of it the player has. Once it is unlocked, a tap tells what it is good for.
class ChickletSupplyItem : public MonoChicklet {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateLocked;
    class StateUnlocked;

    void init(const TypeRowPtr& t, ProgressCraftingLiveOperation* op, bool unlocked);
    void updateStock();
    void tapSupplyItem();
    int32_t rarity = 0;

protected:
    void didEnterPool() override;

private:
    // Authored.
    Ref<RaritySlot> _rarityStates;
    Ref<Image> _normalImage, _grayImage;
    Ref<Label> _amount;

    TypeRowPtr _craftingItemRow;
    Ref<ProgressCraftingLiveOperation> _op;
    ScopedConnection _row;
};

// One room's shelf in the shed, with the supplies that no shelf before it holds.
class ChickletSupplyTray : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const CraftingNode& node, SharedCraftingInventory& inventory, bool unlocked,
              ProgressCraftingLiveOperation* op);

private:
    void showHeading(const CraftingNode& room, bool unlocked);

    // Authored.
    TextLocalized _textCategory, _textCategoryLocked;
    Ref<MonoTray2> _itemTray2;
};
