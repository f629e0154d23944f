#include "features/collections/payout/modal_reward_display_message.hpp"

#include <algorithm>

#include "common/settings/settings.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

const ClassInfo ModalRewardDisplayMessage::info("ModalRewardDisplayMessage", &MonoModalAnimated::info,
                                                makes<ModalRewardDisplayMessage>(),
                                                {field("_inventoryToast", &ModalRewardDisplayMessage::_inventoryToast),
                                                 field("_mlDisplay", &ModalRewardDisplayMessage::_mlDisplay),
                                                 field("_buttonSelect", &ModalRewardDisplayMessage::_buttonSelect),
                                                 field("_settingId", &ModalRewardDisplayMessage::_settingId)},
                                                {method("tapReward", &ModalRewardDisplayMessage::tapReward)});

namespace {
const DialogSample rewardMessageSample("modal_reward_message", [] {
    ModalRewardDisplayMessage::Make([](ModalRewardDisplayMessage& modal) { modal.init({}); }, "modal_reward_message");
});
}  // namespace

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

// The balances come down, the reward flies to them by way of the middle of the screen, they count it and go up again.
void ModalRewardDisplayMessage::tapReward() {
    if (_buttonSelect) _buttonSelect->setResting(true);
    bool counted = _inventoryToast && _inventoryToast->hasActiveInventory();
    Sequence claim(this);
    if (counted) _inventoryToast->holdBackPayout();
    if (counted) claim.append(_inventoryToast->animateDown(1)).wait(0.5);
    claim.call([this] { fly(); });
}

void ModalRewardDisplayMessage::fly() {
    auto landed = whileAlive(this, [this] {
        if (_inventoryToast) _inventoryToast->updateInventory();
        leave();
    });
    if (!_mlDisplay) return landed();
    _mlDisplay->aToB({.callback = landed, .center = true});
}

void ModalRewardDisplayMessage::leave() {
    Sequence end(this);
    end.wait(0.75);
    if (_inventoryToast && _inventoryToast->hasActiveInventory()) end.append(_inventoryToast->animateUp(1));
    end.call([this] { close(); });
}

void ModalRewardDisplayMessage::close() {
    if (closing()) return;
    if (_payout) SharedInventoryToast1::ResetAmounts(*_payout);
    if (Action callback = std::exchange(_callback, {})) callback();
    MonoModalAnimated::close();
}
