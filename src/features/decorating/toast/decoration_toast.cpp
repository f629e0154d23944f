#include "features/decorating/toast/decoration_toast.hpp"

#include "common/content/content_slot.hpp"
#include "common/game/screens.hpp"
#include "engine/draw/image.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/recipe/modal_recipe_crafting_vovudi_vevov1.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/root/game.hpp"

const ClassInfo DecorationToast::info("DecorationToast", &Toast::info, nullptr,
                                      {field("_textTitle", &DecorationToast::_textTitle),
                                       field("_sprite", &DecorationToast::_sprite),
                                       field("_createButton", &DecorationToast::_createButton)},
                                      {method("tapCreate", &DecorationToast::tapCreate),
                                       method("close", &DecorationToast::close)});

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

// Brings up the season's dialog in place of all others, and goes to the decoration's recipe. A celebration in that
// dialog is not cut short.
void leadTo(ProgressCraftingLiveOperation& op, const CraftingNode& node) {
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
    for (const auto& lesson : Zolvane::Tutorial::Tutorial::Running()) lesson->giveUp();  // its dialog closes, too
    MonoModal::CloseModalsOfType<MonoModal>();
    op.openLiveOp(goThere);
}
}  // namespace

const CraftingNode* DecorationToast::choose(const std::vector<CraftingNode>& nodes) {
    auto rank = [](const CraftingNode& node) { return std::pair(node.crafts(), node.nodeId()); };
    return nodes.empty() ? nullptr : &*std::ranges::min_element(nodes, {}, rank);
}

void DecorationToast::name(ProgressCraftingLiveOperation& op, const CraftingNode& node) {
    _op = &op;
    _node = node;
    _textTitle.apply({node.nodeRow()->getString("name")});
    // The small picture is at hand. The large one may have to come with a room that he has not entered yet.
    Action fetchLarge = whileAlive(this, [this] { Helpers::SetContent(_sprite.get(), _node->getSprite()); });
    Value small = node.data().value_or(Map())["small"];
    small.none() ? fetchLarge() : Helpers::SetContent(_sprite.get(), small, Helpers::SlotSize::Keep, fetchLarge);
}

bool DecorationToast::canLead() const {
    return _op && _op->data().has("modal") && !Game::inRound();
}

void DecorationToast::tapCreate() {
    _createButton->setResting(true);
    if (_op) leadTo(*_op, *_node);
    onCreate();
    afterSeconds(0.5, [this] { animateOut(); });
}

void DecorationToast::animateOut() {
    if (std::exchange(_closed, true)) return;
    hasBeenSeen();
    sayGoodbye();
}

void DecorationToast::close() {
    object().destroy();
}
