#pragma once

#include "features/decorating/toast/decoration_toast.hpp"

// The plainer of both: it swells as it comes, has a button, and tells the server nothing.
class SharedProgressCraftingNodesAvailable : public DecorationToast {
    REGISTERED_CLASS
public:
    // None when there is nothing to show.
    static SharedProgressCraftingNodesAvailable* Make(ProgressCraftingLiveOperation& op,
                                                      const std::vector<CraftingNode>& becameAvailable);
    static inline const PerWorld<bool> DisableTapCreate;

private:
    void make(ProgressCraftingLiveOperation& op, const CraftingNode& node);
    void appear() override;
    void sayGoodbye() override;

    Ref<Object> _firstTimeBanner;  // authored
};
