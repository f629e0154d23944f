#pragma once

#include "common/localization/text_localized.hpp"
#include "data/types/type_row.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/states/mono_state_machine.hpp"

class User;

// Offers to give one of a supply to a friend. It shows when that is not possible, and when it will be again.
class SharedGiftingSupply : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedGiftingSupply* Make(int32_t groupId, int32_t itemId);
    SharedGiftingSupply* make(int32_t groupId, int32_t itemId);
    void init(int32_t groupId, int32_t itemId);

    void tapGift();

private:
    class ParentState;
    class StateUnavailable;
    class StateNoSupply;
    class StateGifting;
    class StateCooldown;
    class StateLoading;

    void onStarted() override;
    void detectState();
    void updateCountdown();
    void sendGift(User& recipient);
    void confirmSendGiftYes(User& recipient);

    TextLocalized _textCountdown, _textConfirm;  // authored
    int32_t _groupId = 0, _itemId = 0;
    TypeRowPtr _group, _gifting;
    TickingTimer _countdown;
};
