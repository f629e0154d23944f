#include "features/decorating/toast/decoration_toasts.hpp"

#include "common/settings/constants.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/recipe/modal_recipe_crafting_vovudi_vevov1.hpp"
#include "framework/root/game.hpp"

namespace {
// The pause that an open recipe holds is no celebration.
bool celebrates(const ModalVovudiVevov& rooms) {
    for (const Ref<MonoModal>& open : MonoModal::OpenModals())
        if (auto* recipe = dynamic_cast<ModalRecipeCraftingVovudiVevov1*>(open.get())) return recipe->roomIsBusy();
    return rooms.listenersPaused();
}

void closeAllAbove(const MonoModal& dialog) {
    std::vector<Ref<MonoModal>> open = MonoModal::OpenModals();
    for (auto above = open.rbegin(); above != open.rend() && above->get() != &dialog; ++above)
        if (*above) (*above)->close();
}
}  // namespace

const CraftingNode* DecorationToasts::choose(const std::vector<CraftingNode>& nodes) {
    auto rank = [](const CraftingNode& node) { return std::pair(node.crafts(), node.nodeId()); };
    return nodes.empty() ? nullptr : &*std::ranges::min_element(nodes, {}, rank);
}

bool DecorationToasts::canLead(const ProgressCraftingLiveOperation& op) {
    return op.data().has("modal") && Game::CurrentContext() != Constants::General::GameContext;
}

void DecorationToasts::leadTo(ProgressCraftingLiveOperation& op, const CraftingNode& node) {
    auto goThere = [node](MonoModal& opened) {
        if (auto* dialog = dynamic_cast<ModalVovudiVevov*>(&opened))
            dialog->afterSeconds(0.5, [dialog, node] { dialog->animateToCraftingModal(node); });
    };
    if (ModalVovudiVevov* open = ModalVovudiVevov::Open()) {
        if (celebrates(*open)) return;
        closeAllAbove(*open);
        if (!open->listenersPaused()) open->tapBack();  // the end of a recipe may have begun a celebration
        return goThere(*open);
    }
    MonoModal::CloseModalsOfType<MonoModal>();
    op.openLiveOp(goThere);
}
