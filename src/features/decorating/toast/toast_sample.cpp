#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/toast/shared_progress_crafting_nodes_available.hpp"
#include "features/decorating/toast/shared_vovudi_vevov_toast.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

namespace {
const DialogSample toastSample("a decoration within reach", [] {
    ProgressCraftingLiveOperation* season = ProgressCraftingLiveOperation::GetActiveLiveOp();
    const CraftingNode* room = season ? season->getActiveRoomNode() : nullptr;
    if (room) SharedVovudiVevovToast::Make(*season, room->childNodes());
});
const DialogSample plainToastSample("a decoration, from below", [] {
    ProgressCraftingLiveOperation* season = ProgressCraftingLiveOperation::GetActiveLiveOp();
    const CraftingNode* room = season ? season->getActiveRoomNode() : nullptr;
    if (room) SharedProgressCraftingNodesAvailable::Make(*season, room->childNodes());
});
}  // namespace
