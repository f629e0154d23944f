/*
 * Registers a sample dialog that fills the decorating widgets with nodes of the running season.
 * The widgets are found by type below the dialog, and their order there decides which node each
 * one shows. Without a running season the dialog stays as authored.
 */
#include "common/templates/templates.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/progress/shared_crafting_progress_vovudi_vevov.hpp"
#include "features/decorating/recipe/shared_recipe_payout_area.hpp"
#include "features/decorating/shed/shared_supply_item_display.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/mono_modal.hpp"

// The widgets of decorating that stand on no screen, filled from the season that runs.
namespace {
void showWidgets(MonoModal& dialog) {
    using Season = ProgressCraftingLiveOperation;
    Season* season = Season::GetActiveLiveOp();
    if (!season) return;
    const CraftingNode &room = *season->getActiveRoomNode(), &last = season->getPremiumArea();
    auto plaques = dialog.object().getAllBelow<SharedCraftingProgressVovudiVevov>();
    plaques.front()->init(SharedCraftingProgress::NodeType::Room, room, false, *season);
    plaques.back()->init(SharedCraftingProgress::NodeType::Area, last, true, *season);

    // One node for each look of the plaque: the active room, its first decoration, and the first
    // decoration in the first room of the premium area.
    const CraftingNode* nodes[] = {&room, &room.childNodes().front(), &last.childNodes().front().childNodes().front()};
    auto node = std::begin(nodes);
    for (SharedRecipePayoutArea* area : dialog.object().getAllBelow<SharedRecipePayoutArea>()) {
        // Plaques and nodes are paired by order alone, and three nodes are all there are, so the
        // dialog may hold no more than three plaques.
        const CraftingNode& shown = **node++;
        // Comparing addresses is enough to recognise the room, because the array points at the
        // very node that `room` refers to.
        area->determineState(&shown == &room, season->isPremiumRoot(shown));
        area->setNodeName(shown.nodeRow()->getString("name"));
        area->setRewards(shown.nodeRow()->getZML("payout"));
        area->setCheck(shown.crafts() > 0);
        area->setBanner(shown);
        area->setRoomPillState(true);
    }
    dialog.object().getBelow<SharedSupplyItemDisplay>()->initSupplyItemsRandomRange(
        Season::GetChickletSupplies(Season::Sort::Full), 0);
}

const DialogSample widgetSample("modal_decorating_widgets",
                                [] { MonoModal::Make("modal_decorating_widgets", showWidgets); });
}  // namespace
