#pragma once

#include "common/localization/text_localized.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "framework/core/mono_state_machine.hpp"

class AnimationSequenceSkeleton;
class Button;
class Image;
class ProgressCraftingLiveOperation;

// Slides in over whatever is open when new supplies have brought decorations within reach, names one of them, and
// leaves again. A tap leads to its recipe.
class SharedVovudiVevovToast : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // None when there is nothing to show.
    static SharedVovudiVevovToast* Make(ProgressCraftingLiveOperation& op,
                                        const std::vector<CraftingNode>& becameAvailable);
    // While it is set new toasts take no tap, as in a round. The next one that closes clears it.
    static inline const PerWorld<bool> DisableTapCreate;

    Event<> onCreate;  // it was tapped

    void tapCreate();
    void animateOut();
    void close();

    class StateNew;      // he has never made this decoration
    class StateDefault;  // he has

private:
    void make(ProgressCraftingLiveOperation& op, const CraftingNode& node);
    void animateIn();
    void popDecoration();

    TextLocalized _textTitle;
    Ref<Image> _sprite;
    Ref<Button> _createButton;
    float _closeDelay = 5;
    Ref<Object> _backgroundTransform, _newBurstTransform, _titleTransform, _decorTransform, _tapCraftTransform;
    Ref<Object> _sparkle1, _sparkle2;
    Ref<AnimationSequenceSkeleton> _circlePop;

    Ref<ProgressCraftingLiveOperation> _op;
    std::optional<CraftingNode> _node;
    bool _closed = false;
};
