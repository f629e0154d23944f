#pragma once

#include "common/localization/text_localized.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "features/toasts/toast.hpp"

class Button;
class Image;
class ProgressCraftingLiveOperation;

// Base of the toasts that name a decoration which has come within reach, and lead to its recipe when they are tapped.
// How one comes and goes is up to its kind.
class DecorationToast : public Toast {
    REGISTERED_CLASS
public:
    Event<> onCreate;  // it was tapped

    void tapCreate();
    void animateOut();
    virtual void close();

protected:
    // Of those decorations the one that was made least often, and of these the first; none of none.
    static const CraftingNode* choose(const std::vector<CraftingNode>& nodes);
    void name(ProgressCraftingLiveOperation& op, const CraftingNode& node);
    bool canLead() const;  // not out of a round
    virtual void sayGoodbye() = 0;

    Ref<Image> _sprite;
    Ref<Button> _createButton;

private:
    TextLocalized _textTitle;

    Ref<ProgressCraftingLiveOperation> _op;
    std::optional<CraftingNode> _node;
    bool _closed = false;
};
