#include "features/collections/displays/shared_tab_customization_slot.hpp"

#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/collections/displays/shared_customization.hpp"
#include "features/collections/looks/customizations.hpp"

using SlotTab = SharedTabCustomizationSlot;

const ClassInfo SlotTab::info("SharedTabCustomizationSlot", &SharedTab::info, makes<SlotTab>(),
                              {field("_slotId", &SlotTab::_slotId), field("_progress", &SlotTab::_progress),
                               field("_tabImage", &SlotTab::_tabImage)});

void SlotTab::init(User& who) {
    _who = &who;
    if (auto* display = _tabImage ? _tabImage->getBelow<SharedCustomization>() : nullptr)
        display->init(who, SharedCustomization::Listen::Yes);
    _changes = who["customizations"]->onUpdate.add(this, [this](TabulonRow*) { count(); });
    count();
}

void SlotTab::count() {
    auto looks = TypeSelect::Select("customizations")->where("group", "=", _slotId)->rows();
    auto owned = std::ranges::count_if(looks, [this](const TypeRowPtr& look) {
        return Customizations::customizationUnlocked(look->id(), _who.get());
    });
    for (const auto& label : _progress) label->setText(std::to_string(owned) + "/" + std::to_string(looks.size()));
}
