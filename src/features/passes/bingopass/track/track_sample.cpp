#include "common/templates/templates.hpp"
#include "features/passes/bingopass/bingo_pass.hpp"
#include "features/passes/bingopass/modal_bingo_pass_v2.hpp"
#include "features/passes/bingopass/track/pass_segments.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

// The plain bar of a single step, for the developer menu: the pass itself wears the newer one.
namespace {
const DialogSample barSample("a step of the Story Pass", [] {
    BingoPass pass(Helpers::GetPrefabData(ModalBingoPassV2::key));
    auto* bar = Helpers::Create<ChickletBingoPassProgressBar>("chicklet/chickletBingoPassProgressBar");
    if (!bar) return;
    bar->object().setParent(CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
    bar->init(pass.basic, *pass.basic->milestones().front());
    bar->afterSeconds(3, [bar] { bar->object().destroy(); });
});
}  // namespace
