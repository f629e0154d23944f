#include "display/connection/above_all.hpp"

#include "engine/ui/canvas.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/dialogs/mono_modal.hpp"

void showAboveAll(MonoModal& modal) {
    constexpr int aboveAllLayers = 20;
    auto raise = [](Object& object, int by) {
        Canvas& canvas = object.get<Canvas>() ? *object.get<Canvas>() : object.add<Canvas>();
        canvas.setOrder(CanvasManager::GetSortOrderForLayer(CanvasManager::Layer::DoNotDestroy) + by);
    };
    raise(modal.object(), aboveAllLayers);
    if (modal.blocker() && modal.blocker()->blocker()) raise(*modal.blocker()->blocker(), aboveAllLayers - 1);
}
