#include "features/decorating/shed/shared_supply_item_display.hpp"

#include "base/time/random.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "display/tokens/rarity_slot.hpp"
#include "engine/draw/image.hpp"

using SupplyPicture = ChickletSupplyItemDisplay;
using SupplyRow = SharedSupplyItemDisplay;

const ClassInfo SupplyPicture::info("ChickletSupplyItemDisplay", &MonoPoolable::info, makes<SupplyPicture>(),
                                    {field("_rarityStates", &SupplyPicture::_rarityStates),
                                     field("_sprite", &SupplyPicture::_sprite)});
const ClassInfo SupplyRow::info("SharedSupplyItemDisplay", &MonoStateMachine::info, makes<SupplyRow>(),
                                {field("_supplyItems", &SupplyRow::_supplyItems)});

void SupplyPicture::init(const TypeRowPtr& row) {
    if (!row) return;
    _craftingItemRow = row;
    Helpers::SetContent(_sprite.get(), row->getString("sprite"));
    _rarityStates->show(row);
}

SupplyRow* SupplyRow::Make() {
    return Helpers::Create<SupplyRow>("shared/SharedSupplyItemDisplay");
}

std::vector<int32_t> SupplyRow::window(const Ids& supplyIds, int32_t startIndex) const {
    if (!supplyIds || startIndex < 0 || startIndex >= std::ssize(*supplyIds)) return {};
    auto first = supplyIds->begin() + startIndex;
    return {first, first + std::min<ptrdiff_t>(supplyCount(), supplyIds->end() - first)};
}

void SupplyRow::initSupplyItems(const Ids& supplyIds, int32_t startIndex) {
    size_t slot = 0;
    for (int32_t id : window(supplyIds, startIndex))
        _supplyItems[slot++]->init(TypeSelect::Select("crafting_items", id));
}

void SupplyRow::initSupplyItemsRandomRange(const Ids& supplyIds, int32_t startIndex) {
    std::vector<int32_t> shown = window(supplyIds, startIndex);
    Random::current().shuffle(shown);
    initSupplyItems(shown, 0);
}

void SupplyRow::initSupplyItems(const List& supplyList) {
    initSupplyItems(Helpers::ConvertToIntList(supplyList), 0);
}
