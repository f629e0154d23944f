#pragma once

#include "features/decorating/toast/decoration_toast.hpp"

class AnimationSequenceSkeleton;

// Slides in over whatever is open when new supplies have brought decorations within reach, names one of them, and
// leaves again. A tap leads to its recipe.
class SharedVovudiVevovToast : public DecorationToast {
    REGISTERED_CLASS
public:
    // None when there is nothing to show.
    static SharedVovudiVevovToast* Make(ProgressCraftingLiveOperation& op,
                                        const std::vector<CraftingNode>& becameAvailable);
    // While it is set new toasts take no tap, as in a round. The next one that closes clears it.
    static inline const PerWorld<bool> DisableTapCreate;

    void close() override;

    class StateNew;      // he has never made this decoration
    class StateDefault;  // he has

private:
    void make(ProgressCraftingLiveOperation& op, const CraftingNode& node);
    void appear() override { animateIn(); }
    void animateIn();
    void popDecoration();
    void sayGoodbye() override;

    // Authored.
    float _closeDelay = 5;
    Ref<Object> _backgroundTransform, _newBurstTransform, _titleTransform, _decorTransform, _tapCraftTransform;
    Ref<Object> _sparkle1, _sparkle2;
    Ref<AnimationSequenceSkeleton> _circlePop;
};
