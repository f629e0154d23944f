#include "display/counters/shared_inventory.hpp"

#include <algorithm>

#include "common/base/conversions.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/button.hpp"

const ClassInfo SharedInventory::info("SharedInventory", &MonoShared::info, nullptr,
                                      {field("_backgroundObject", &SharedInventory::_backgroundObject),
                                       field("_atobTarget", &SharedInventory::_atobTarget),
                                       field("_buttonAnim", &SharedInventory::_buttonAnim),
                                       field("_valueDisplay", &SharedInventory::_valueDisplay)});

void SharedInventory::updateDisplayValue(Action onComplete, float duration) {
    hardSetValue(getCurrentValue(), Mode::Default, std::move(onComplete), duration);
}

void SharedInventory::hardSetValue(double amount, Mode mode, Action callback, float duration) {
    if (!_valueDisplay) {
        if (callback) callback();
        return;
    }
    _lastDisplayedValue = Helpers::ToInt32(amount);
    _displayValueInitialized = true;
    _valueDisplay->setValue(amount, mode, std::move(callback), duration);
}

void SharedInventory::updateMinusValue(TabulonMLLeafCell&, Action onComplete) {
    if (onComplete) onComplete();
}
void SharedInventory::updateMinusValue(TabulonML& payout) {
    if (std::optional<int32_t> paid = checkML(payout))
        hardSetValue(std::max(0, getCurrentValue() - *paid), Mode::Never);
}

Action SharedInventory::HoldBack(TabulonML& payout, double autoRelease) {
    Action release = PauseUpdates(autoRelease);
    for (auto* counter : Scene::current().findComponents<SharedInventory>())
        if (counter->checkML(payout)) {
            counter->updateMinusValue(payout);
            counter->updateDisplayValue();  // after the pause
        }
    return release;
}

void SharedInventory::setListenForUpdates(bool listen) {
    if (_listenForUpdates == listen) return;
    _listenForUpdates = listen;
    listen ? addListeners() : removeListeners();
}

Button* SharedInventory::buttonAnim() {
    if (!_buttonAnim) _buttonAnim = object().getBelow<Button>();
    return _buttonAnim.get();
}

void SharedInventory::setButtonEnabled(bool enabled) {
    for (Button* button : object().getAllBelow<Button>(true)) button->setInteractable(enabled);
}

void SharedInventory::hideInventory(bool hide) {
    if (_backgroundObject) _backgroundObject->setActive(!hide);
}
