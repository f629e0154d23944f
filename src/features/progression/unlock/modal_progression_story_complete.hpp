#pragma once

#include "features/decorating/tree/crafting_node.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Label;
class MLDisplay;
class Particles;

// A short celebration of a restored story with its reward, for where there is no book to end it in. It asks the server
// for the story's recipe as it opens, and closes by itself.
class ModalProgressionStoryComplete : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(const CraftingNode& node, Step<ModalProgressionStoryComplete> initialization,
                     const Text& prefabKey);

    void initialize(const CraftingNode& node) { _node = node; }
    ModalProgressionStoryComplete& setCallback(Action callback);  // just before it closes

    void make() override;
    void close() override;

private:
    void animate();

    // Authored.
    Ref<Particles> _burst, _shimmer;
    Ref<Object> _rewardArea, _confettiCannons1, _confettiCannons2;
    Ref<Particles> _sparkle1, _sparkle2, _sparkle3;
    Ref<CanvasGroup> _fade;
    Ref<Label> _restoredText;
    Ref<MLDisplay> _rewards;

    Action _callback;
    std::optional<CraftingNode> _node;
};
