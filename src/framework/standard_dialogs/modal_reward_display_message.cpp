#include "framework/standard_dialogs/modal_reward_display_message.hpp"

#include <algorithm>

#include "common/settings/settings.hpp"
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
    return *this;
}

int32_t ModalRewardDisplayMessage::getPayoutAmount() const {
    std::vector<TabulonMLPtr> tokens = _payout ? _payout->tokens() : std::vector<TabulonMLPtr>();
    return tokens.empty() ? 0 : static_cast<int32_t>(std::clamp<double>(tokens[0]->target(), INT32_MIN, INT32_MAX));
}

void ModalRewardDisplayMessage::tapReward() {
    if (_buttonSelect) _buttonSelect->setInteractable(false);
    close();
}

void ModalRewardDisplayMessage::close() {
    if (closing()) return;
    if (Action callback = std::exchange(_callback, {})) callback();
    MonoModalAnimated::close();
}
