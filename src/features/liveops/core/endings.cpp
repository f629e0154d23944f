#include "engine/scene/object.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/previews/shared_preview_area.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
PerWorld<int32_t> lastTold;  // many dialogs may end with one season

LiveOperation* operationOf(const MonoModal& dialog) {
    return LiveOps::FindItemByData(dialog.data().value_or(Map()));
}
bool saysItself(const MonoModal& dialog) {
    return !dialog.object().getAllBelow<SharedEndPreview>(true).empty();
}

void tellThatItIsOver(const LiveOperation& operation) {
    if (std::exchange(*lastTold, operation.id()) == operation.id()) return;
    auto tells = [&](auto& dialog) {
        LiveOperation* its = saysItself(*dialog) ? operationOf(*dialog) : nullptr;
        return its && its->series() == operation.series();
    };
    if (std::ranges::none_of(MonoModal::OpenModals(), tells))
        ModalMessage::Make(StringLocalized("liveop_ended", {operation.title()}));
}
}  // namespace

void LiveOps::CloseInTime(MonoModal& dialog) {
    LiveOperation* operation = operationOf(dialog);
    if (!operation || operation->endTime() <= ServerTime::Now() || saysItself(dialog)) return;
    TickingTimer(&dialog, 1, [&dialog, operation] {
        if (dialog.closing() || ServerTime::Now() < operation->endTime()) return;
        dialog.close();
        if (dialog.closing()) tellThatItIsOver(*operation);
    });
}
