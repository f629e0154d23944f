#include "display/counters/shared_inventory_toast1.hpp"

#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo SharedInventoryToast1::info("SharedInventoryToast1", &Component::info, makes<SharedInventoryToast1>(),
                                            {field("_container", &SharedInventoryToast1::_container),
                                             field("_downEndPoint", &SharedInventoryToast1::_downEndPoint),
                                             field("_upEndPoint", &SharedInventoryToast1::_upEndPoint)},
                                            {method("updateInventory", &SharedInventoryToast1::updateInventory)});

SharedInventoryToast1* SharedInventoryToast1::Make(const TabulonMLPtr& payout) {
    Object* made = Helpers::CreateSceneObject("shared/SharedInventoryToast1");
    auto* toast = made ? made->get<SharedInventoryToast1>() : nullptr;
    if (!toast) return nullptr;
    TransformExtensions::SetCanvasLayer(*made, CanvasManager::Layer::TopMost);
    toast->init(payout);
    return toast;
}

void SharedInventoryToast1::init(const TabulonMLPtr& payout) {
    clear();
    if (!payout) return;
    _pause = MonoShared::PauseUpdates();
    for (SharedInventory* counter : object().getAllBelow<SharedInventory>(true)) {
        if (!counter->checkML(*payout)) continue;
        counter->object().setActive(true);
        counter->initialize();
        counter->updateMinusValue(*payout);
        _shown.push_back(counter);
    }
}

void SharedInventoryToast1::updateInventory() {
    for (const Ref<SharedInventory>& counter : _shown)
        if (counter) counter->setDirtyData();
    release();
}

void SharedInventoryToast1::clear() {
    release();
    _shown.clear();
    for (SharedInventory* counter : object().getAllBelow<SharedInventory>(true)) counter->object().setActive(false);
}

void SharedInventoryToast1::release() {
    if (Action resume = std::exchange(_pause, {})) resume();
}

Tween SharedInventoryToast1::animateDown(float duration, Action callback) {
    return tween::moveYTo(_container.get(), _downEndPoint, static_cast<double>(duration))
        .onComplete(std::move(callback));
}
Tween SharedInventoryToast1::animateUp(float duration, Action callback) {
    return tween::moveYTo(_container.get(), _upEndPoint, static_cast<double>(duration)).onComplete(std::move(callback));
}
