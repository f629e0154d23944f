#pragma once

#include "features/tutorial/run/tutorial_step.hpp"
#include "framework/canvas/canvas_manager.hpp"

namespace Zolvane::Tutorial {
// The step that keeps the player's taps away from the screen during the steps after it, or lets them through again.
// There is one such blocker at most, and none outlives its tutorial.
class Blocker : public TutorialStep {
    REGISTERED_CLASS
public:
    enum class BlockAction { SetBlock, ClearBlock };

    // For steps that let the player tap something meanwhile.
    static void Suspend();
    static void Unsuspend();

    Text getTypeName() const override { return "Blocker"; }
    void play(Action callback, int step) override;
    void onTutorialEnded() override;

private:
    CanvasManager::Layer layer = CanvasManager::Layer::DoNotDestroy;
    BlockAction blockAction = BlockAction::SetBlock;
    Text templatePath;

    Ref<Object> _made;
};
}  // namespace Zolvane::Tutorial
