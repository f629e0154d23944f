#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/passes/designer/designer_levels.hpp"
#include "features/passes/designer/shared_designer_points_icon.hpp"
#include "features/passes/designer/shared_designer_points_progress.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

// The displays of style points that stand on no screen of their own, for the developer menu.
namespace {
template <class Make>
void showLevels(Make make) {
    ProgressCraftingLiveOperation* season = ProgressCraftingLiveOperation::GetActiveLiveOp();
    MonoStateMachine* made = season ? make(*season) : nullptr;
    if (!made) return;
    made->object().setParent(CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
    made->afterSeconds(3, [made] { made->object().destroy(); });
}

const DialogSample levelSamples[] = {
    {"a button for style levels",
     [] { showLevels([](auto& season) { return SharedDesignerPointsIcon::Make(season); }); }},
    {"a button for style levels, with a badge",
     [] { showLevels([](auto& season) { return SharedDesignerPointsIcon1::Make(season); }); }},
    {"the bar of style levels",
     [] { showLevels([](auto& season) { return SharedDesignerPointsProgress::Make(&season, season.data()); }); }},
};
}  // namespace
