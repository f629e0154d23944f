#include "display/tokens/rarity_slot.hpp"

#include "common/base/conversions.hpp"
#include "data/types/type_select.hpp"

const ClassInfo RaritySlot::info("RaritySlot", &Component::info, makes<RaritySlot>(),
                                 {field("_slot", &RaritySlot::_slot), field("_stars", &RaritySlot::_stars)});

void RaritySlot::show(const TypeRowPtr& item) {
    constexpr int32_t rarest = 6;
    int32_t steps = item ? item->getInt("rarity") : 1;
    if (steps < 1 || steps > rarest) steps = 1;
    TypeRowPtr rarity = TypeSelect::Select("rarities", steps);
    if (_slot && rarity && rarity->hasColumn("colour"))
        _slot->setColour(Helpers::stringToColor(rarity->getString("colour")));
    if (!_stars) return;
    for (size_t i = 0; i < _stars->childCount(); ++i) _stars->childAt(i)->setActive(i < static_cast<size_t>(steps));
}
