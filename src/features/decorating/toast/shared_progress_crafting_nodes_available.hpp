#pragma once

#include "common/localization/text_localized.hpp"
#include "engine/scene/component.hpp"
#include "features/decorating/tree/crafting_node.hpp"

class Button;
class Image;
class ProgressCraftingLiveOperation;

// The plainer toast for a decoration within reach: it rises from the lower edge, has a button, and tells the server
// nothing.
class SharedProgressCraftingNodesAvailable : public Component {
    REGISTERED_CLASS
public:
    // None when there is nothing to show.
    static SharedProgressCraftingNodesAvailable* Make(ProgressCraftingLiveOperation& op,
                                                      const std::vector<CraftingNode>& becameAvailable);
    static inline const PerWorld<bool> DisableTapCreate;

    Event<> onCreate;  // it was tapped

    void tapCreate();
    void animateOut();
    void close();

private:
    void make(ProgressCraftingLiveOperation& op, const CraftingNode& node);

    TextLocalized _textTitle;
    Ref<Object> _firstTimeBanner;
    Ref<Image> _sprite;  // fills its frame, but for the season's padding
    Ref<Button> _createButton;

    Ref<ProgressCraftingLiveOperation> _op;
    std::optional<CraftingNode> _node;
    bool _closed = false;
};
