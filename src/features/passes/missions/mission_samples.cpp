#include "data/user/user.hpp"
#include "features/passes/missions/shared_mission_toast.hpp"
#include "features/passes/missions/shared_missions_single.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"

// The looks of missions that no screen has chosen, for the developer menu.
namespace {
TabulonRowPtr anyMission() {
    TabulonRowPtr given = (*Game::Me())["missions"]->where("active", "=", 1)->first();
    return given ? given : (*Game::Me())["missions"]->getOrCreate(1);
}

void showStrip() {
    SharedMission* strip = SharedMission::Make(anyMission()->type()->id());
    strip->object().setParent(CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
    strip->afterSeconds(3, [strip] { strip->object().destroy(); });
}

const DialogSample missionSamples[] = {
    {"a mission's strip", showStrip},
    {"a mission's framed toast",
     [] {
         MonoModal::CloseAll();  // the menu, for which it would wait
         SharedMissionToast::Make("mission_toast_framed", anyMission(), {});
     }},
};
}  // namespace
