#include "features/decorating/toast/decoration_toasts.hpp"

#include "common/settings/constants.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "framework/root/game.hpp"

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
        if (!open->listenersPaused()) open->tapBack();  // a celebration is not cut short
        return goThere(*open);
    }
    MonoModal::CloseModalsOfType<MonoModal>();
    op.openLiveOp(goThere);
}
