#include "features/decorating/shed/shared_crafting_inventory.hpp"

#include "common/templates/templates.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/shed/chicklet_supply_item.hpp"
#include "features/decorating/shed/modal_supply_swap.hpp"
#include "features/decorating/tree/open_room.hpp"
#include "framework/lists/mono_tray2.hpp"

using Shed = SharedCraftingInventory;

const ClassInfo Shed::info("SharedCraftingInventory", &Component::info, makes<Shed>(),
                           {field("_tray2", &Shed::_tray2), field("_tabs", &Shed::_tabs),
                            field("_scroll", &Shed::_scroll), field("_swap", &Shed::_swap)},
                           {method("tapStarter", &Shed::tapStarter), method("tapPremium", &Shed::tapPremium),
                            method("tapSwap", &Shed::tapSwap)});

Shed* Shed::Make(ProgressCraftingLiveOperation& op) {
    Shed* made = Helpers::Create<Shed>("shared/sharedCraftingInventory");
    return made ? made->make(op) : nullptr;
}

void Shed::init(ProgressCraftingLiveOperation& op, int32_t areaId) {
    _op = &op;
    _areaNodesCrafted.clear();
    for (const CraftingNode& area : op.Nodes()) _areaNodesCrafted.push_back(area.crafts() > 0);
    // Supplies that are left over all bring the same, rare or not.
    _swap->setActive(ModalSupplySwap::Running() && !OpenRoom::takes().empty());
    makeTabs();
    auto shown = std::ranges::find(op.Nodes(), areaId, &CraftingNode::nodeId);
    createChicklets(shown == op.Nodes().end() ? 0 : static_cast<int32_t>(shown - op.Nodes().begin()));
}

void Shed::makeTabs() {
    _tabs->clear();
    int32_t index = 0;
    for (const CraftingNode& area : _op->Nodes()) {
        Object& tab = *_tabs->addDefaultChicklet();
        tab.setName("area" + std::to_string(index + 1));
        for (Label* name : tab.getAllBelow<Label>(true)) name->setText(area.nodeRow()->getString("name"));
        tab.get<Button>()->onTap.add(this, [this, index] { createChicklets(index); });
        ++index;
    }
}

void Shed::tapPremium() {
    createChicklets(static_cast<int32_t>(_areaNodesCrafted.size()) - 1);
}

void Shed::createChicklets(int32_t index) {
    auto area = static_cast<size_t>(index);
    if (!_op || area >= _areaNodesCrafted.size()) return;
    for (Object* tab : _tabs->object().children()) {
        tab->child("on")->setActive(tab->siblingIndex() == area);
        tab->child("off")->setActive(tab->siblingIndex() != area);
    }
    _listed.clear();
    for (size_t before = 0; before < area; ++before)
        for (const CraftingNode& room : _op->Nodes()[before].childNodes())
            for (const CraftingNode& decoration : room.childNodes())
                for (int32_t supply : decoration.getCraftingMaterials()) list(supply);

    _tray2->clear();
    bool areaOpen = area == 0 || _areaNodesCrafted[area - 1], previousCrafted = true;
    _tray2->fillWith<ChickletSupplyTray>(_op->Nodes()[area].childNodes(),
                                         [&](ChickletSupplyTray& shelf, const CraftingNode& room) {
                                             shelf.init(room, *this, areaOpen && previousCrafted, _op.get());
                                             previousCrafted = room.crafts() > 0;
                                         });
    _scroll->stop();
    _tray2->object().setAnchoredPosition({});
}

Vec2 Shed::hiddenBelow() const {
    const Object& shelves = _tray2->object();
    return {0, shelves.size().y - shelves.anchoredPosition().y - _scroll->object().rect().size().y};
}

void Shed::tapSwap() {
    ModalSupplySwap::Make();
}
