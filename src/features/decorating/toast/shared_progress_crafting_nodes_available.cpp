#include "features/decorating/toast/shared_progress_crafting_nodes_available.hpp"

#include "common/templates/templates.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"

using PlainToast = SharedProgressCraftingNodesAvailable;

const ClassInfo PlainToast::info("SharedProgressCraftingNodesAvailable", &DecorationToast::info, makes<PlainToast>(),
                                 {field("_firstTimeBanner", &PlainToast::_firstTimeBanner)});

PlainToast* PlainToast::Make(ProgressCraftingLiveOperation& op, const std::vector<CraftingNode>& becameAvailable) {
    const CraftingNode* shown = choose(becameAvailable);
    auto* toast = shown ? Helpers::Create<PlainToast>("shared/sharedProgressCraftingNodesAvailable") : nullptr;
    if (toast) toast->make(op, *shown);
    return toast;
}

void PlainToast::make(ProgressCraftingLiveOperation& op, const CraftingNode& node) {
    name(op, node);
    _firstTimeBanner->setActive(node.crafts() == 0);
    _createButton->object().setActive(canLead() && !*DisableTapCreate);

    Object& picture = _sprite->object();
    if (const Value* top = op.displayContent().find("custom_top_padding"))
        picture.setOffsetMax({picture.offsetMax().x, -static_cast<float>(top->number())});
    if (const Value* bottom = op.displayContent().find("custom_bottom_padding"))
        picture.setOffsetMin({picture.offsetMin().x, static_cast<float>(bottom->number())});

    takeTurn(Manners::ComesOverDialogs);
}

void PlainToast::appear() {
    constexpr double stays = 8;
    Vec2 full = object().scale();
    _motion = Sequence(this);
    _motion.append(tween::scaleTo(&object(), full, 0.4).ease(Ease::OutBack).from(full * 0.8f)).wait(stays).call([this] {
        animateOut();
    });
}

void PlainToast::sayGoodbye() {
    leave();
}
