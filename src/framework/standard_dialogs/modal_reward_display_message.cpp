#include "framework/standard_dialogs/modal_reward_display_message.hpp"

#include <algorithm>

#include "common/settings/settings.hpp"
#include "display/counters/shared_inventory_toast1.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/ui/button.hpp"

const ClassInfo ModalRewardDisplayMessage::info("ModalRewardDisplayMessage", &MonoModalAnimated::info,
                                                makes<ModalRewardDisplayMessage>(),
                                                {field("_inventoryToast", &ModalRewardDisplayMessage::_inventoryToast),
                                                 field("_mlDisplay", &ModalRewardDisplayMessage::_mlDisplay),
                                                 field("_buttonSelect", &ModalRewardDisplayMessage::_buttonSelect),
                                                 field("_settingId", &ModalRewardDisplayMessage::_settingId)},
                                                {method("tapReward", &ModalRewardDisplayMessage::tapReward)});

void ModalRewardDisplayMessage::Make(Step<ModalRewardDisplayMessage> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalRewardDisplayMessage>(std::move(initialization), prefabKey);
}

ModalRewardDisplayMessage& ModalRewardDisplayMessage::init(Action callback) {
    _payout = Helpers::settingZML(_settingId, 1);
    _callback = std::move(callback);
    if (_mlDisplay) _mlDisplay->show(_payout);
    if (_inventoryToast) _inventoryToast->init(_payout);
    return *this;
}

int32_t ModalRewardDisplayMessage::getPayoutAmount() const {
    std::vector<TabulonMLPtr> tokens = _payout ? _payout->tokens() : std::vector<TabulonMLPtr>();
    return tokens.empty() ? 0 : static_cast<int32_t>(std::clamp<double>(tokens[0]->target(), INT32_MIN, INT32_MAX));
}

// The balances come down, the reward flies to them, and the dialog goes once they have counted it.
void ModalRewardDisplayMessage::tapReward() {
    if (_buttonSelect) _buttonSelect->setEnabled(false);
    if (!_inventoryToast || !_inventoryToast->hasActiveInventory()) return fly();
    _inventoryToast->animateDown(0.35f, whileAlive(this, [this] { fly(); }));
}

void ModalRewardDisplayMessage::fly() {
    auto landed = whileAlive(this, [this] { afterSeconds(0.5, [this] { close(); }); });
    if (!_mlDisplay) return landed();
    _mlDisplay->aToB(landed, 0.6f, true);
    if (_inventoryToast) _inventoryToast->updateInventory();
}

void ModalRewardDisplayMessage::close() {
    if (closing()) return;
    if (Action callback = std::exchange(_callback, {})) callback();
    MonoModalAnimated::close();
}
