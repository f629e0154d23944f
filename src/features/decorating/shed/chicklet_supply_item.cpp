#include "features/decorating/shed/chicklet_supply_item.hpp"

#include "common/content/content_slot.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/tokens/rarity_slot.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/shed/modal_supply_info.hpp"
#include "features/decorating/shed/shared_crafting_inventory.hpp"
#include "features/decorating/shed/supply_cells.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"

using SupplyItem = ChickletSupplyItem;
using SupplyShelf = ChickletSupplyTray;

const ClassInfo SupplyItem::info("ChickletSupplyItem", &MonoChicklet::info, makes<SupplyItem>(),
                                 {field("_rarityStates", &SupplyItem::_rarityStates),
                                  field("_normalImage", &SupplyItem::_normalImage),
                                  field("_grayImage", &SupplyItem::_grayImage), field("_amount", &SupplyItem::_amount)},
                                 {method("tapSupplyItem", &SupplyItem::tapSupplyItem)});
const ClassInfo SupplyShelf::info("ChickletSupplyTray", &MonoChicklet::info, makes<SupplyShelf>(),
                                  {field("_textCategoryLocked", &SupplyShelf::_textCategoryLocked),
                                   field("_textCategory", &SupplyShelf::_textCategory),
                                   field("_itemTray2", &SupplyShelf::_itemTray2)});

class SupplyItem::ParentState : public StateOf<SupplyItem> {};
class SupplyItem::StateLocked : public ParentState {};
class SupplyItem::StateUnlocked : public ParentState {};

void SupplyItem::init(const TypeRowPtr& t, ProgressCraftingLiveOperation* op, bool unlocked) {
    _craftingItemRow = t;
    _op = op;
    rarity = t->getInt("rarity");
    object().setName(t->getString("name"));
    for (auto& image : {_normalImage, _grayImage}) Helpers::SetContent(image.get(), t->getString("sprite"));
    unlocked ? (void)toState<StateUnlocked>() : (void)toState<StateLocked>();
    _rarityStates->show(t);
    _row = Game::Me()->getRowSet("crafting_items")->onUpdate.add(this, [this](auto&&...) { updateStock(); });
    updateStock();
}

void SupplyItem::updateStock() {
    _amount->setText("x" + std::to_string(stockOf(*_craftingItemRow)));
}

void SupplyItem::tapSupplyItem() {
    if (_op && state<StateUnlocked>()) ModalSupplyInfo::Make(*_op, _craftingItemRow);
}

void SupplyItem::didEnterPool() {
    _row.disconnect();
    MonoChicklet::didEnterPool();
}

// The shelf

void SupplyShelf::init(const CraftingNode& node, SharedCraftingInventory& inventory, bool unlocked,
                       ProgressCraftingLiveOperation* op) {
    showHeading(node, unlocked);
    std::vector<SupplyCell> own;
    for (const CraftingNode& decoration : node.childNodes())
        for (const SupplyCell& needed : SupplyCell::allOf(*decoration.cost()))
            if (inventory.list(needed.supply->id())) own.push_back(needed);
    std::ranges::stable_sort(own, {}, &SupplyCell::rarity);
    _itemTray2->fillWith<SupplyItem>(
        own, [&](SupplyItem& item, const SupplyCell& needed) { item.init(needed.supply, op, unlocked); });
    object().setActive(!own.empty());
}

// The first room of an area waits for the last of the area before.
void SupplyShelf::showHeading(const CraftingNode& room, bool unlocked) {
    if (unlocked) return _textCategory.apply({room.nodeRow()->getString("name")});
    std::optional<CraftingNode> previous =
        room.getSequenceNumber() == 1 ? CraftingNode::of(TypeSelect::Select("crafting_recipes", room.nodeId() - 1))
                                      : room.getPreviousSibling();
    _textCategoryLocked.apply(
        {previous ? previous->nodeRow()->getString("name") : StringLocalized("vv_previous_room").value()});
}
