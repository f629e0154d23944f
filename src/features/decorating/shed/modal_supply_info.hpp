#pragma once

#include "common/localization/text_localized.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;
class MonoTray2;
class ProgressCraftingLiveOperation;
class SharedGiftingSupply;

struct DecorationRecord {
    Text decorationName;
    Value decorationSprite;
    int32_t craftCount = 0, customTopPadding = 0, customBottomPadding = 0;
};

// One decoration that a supply goes into, ticked when it has been made.
class ChickletProgressCraftingDecoration : public MonoChicklet {
    REGISTERED_CLASS
public:
    void initChicklet(const DecorationRecord& record);

private:
    // Authored.
    Ref<Object> _imageLayoutGroup, _craftingCheckMark;
    Ref<Label> _decorationName;
    Ref<Image> _sprite;
};

// Tells of one supply: how many the player has, and which decorations need it. Its arrows go round all supplies of the
// rooms that he has reached.
class ModalSupplyInfo : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static ModalSupplyInfo* Make(ProgressCraftingLiveOperation& op, const TypeRowPtr& craftingItem);
    using MonoModalAnimated::make;
    ModalSupplyInfo* make(ProgressCraftingLiveOperation& op, const TypeRowPtr& craftingItem);

    void tapPrev() { turnBy(-1); }
    void tapNext() { turnBy(1); }
    void tapHelp();  // about gifts, in a season that has them
    void tapShop();

private:
    void setup();
    void fillDecorationTray();
    void turnBy(int32_t step);

    // Authored.
    Ref<MonoTray2> _decoTrayScroll2, _craftingItemDisplay2;
    TextLocalized _supplyInfoDescription;
    Ref<Label> _itemName;
    Ref<Object> _giftingHelp, _shop;
    Ref<SharedGiftingSupply> _sharedGiftingSupply;

    Ref<ProgressCraftingLiveOperation> _op;
    TypeRowPtr _craftingItem, _giftingGroup;
    std::vector<int32_t> _allUnlockedCraftingIds;
    int32_t _craftingIndex = 0;
};
