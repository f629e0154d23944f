#include "features/decorating/toast/shared_progress_crafting_nodes_available.hpp"

#include "common/content/content_slot.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/toast/decoration_toasts.hpp"
#include "framework/canvas/transform_extensions.hpp"

using PlainToast = SharedProgressCraftingNodesAvailable;

const ClassInfo PlainToast::info("SharedProgressCraftingNodesAvailable", &Component::info, makes<PlainToast>(),
                                 {field("_textTitle", &PlainToast::_textTitle),
                                  field("_firstTimeBanner", &PlainToast::_firstTimeBanner),
                                  field("_sprite", &PlainToast::_sprite),
                                  field("_createButton", &PlainToast::_createButton)},
                                 {method("tapCreate", &PlainToast::tapCreate), method("close", &PlainToast::close)});

PlainToast* PlainToast::Make(ProgressCraftingLiveOperation& op, const std::vector<CraftingNode>& becameAvailable) {
    const CraftingNode* shown = DecorationToasts::choose(becameAvailable);
    auto* toast = shown ? Helpers::Create<PlainToast>("shared/sharedProgressCraftingNodesAvailable") : nullptr;
    if (toast) toast->make(op, *shown);
    return toast;
}

void PlainToast::make(ProgressCraftingLiveOperation& op, const CraftingNode& node) {
    _op = &op;
    _node = node;
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost);
    _textTitle.apply({node.nodeRow()->getString("name")});
    _firstTimeBanner->setActive(node.crafts() == 0);
    _createButton->object().setActive(DecorationToasts::canLead(op) && !*DisableTapCreate);

    Helpers::SetContent(_sprite.get(), node.getSprite());
    Object& picture = _sprite->object();
    if (const Value* top = op.displayContent().find("custom_top_padding"))
        picture.setOffsetMax({picture.offsetMax().x, -static_cast<float>(top->number())});
    if (const Value* bottom = op.displayContent().find("custom_bottom_padding"))
        picture.setOffsetMin({picture.offsetMin().x, static_cast<float>(bottom->number())});

    object().setAnchoredPosition({object().anchoredPosition().x, -800});
    tween::moveYTo(&object(), 24, 1.5).ease(Ease::OutBack);
    afterSeconds(8, [this] { animateOut(); });
}

void PlainToast::tapCreate() {
    _createButton->setInteractable(false);
    if (_op) DecorationToasts::leadTo(*_op, *_node);
    onCreate();
    afterSeconds(0.5, [this] { animateOut(); });
}

void PlainToast::animateOut() {
    if (std::exchange(_closed, true)) return;
    tween::moveYTo(&object(), -800, 2).ease(Ease::OutCubic).onComplete(whileAlive(this, [this] { close(); }));
}

void PlainToast::close() {
    object().destroy();
}
