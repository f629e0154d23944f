#pragma once

#include "features/store/dialogs/modal_shop_item1.hpp"

// An offer that starts the "tutorials" which its row's data lists.
class ModalProgressionStorySale : public ModalShopItem1 {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalProgressionStorySale> initialization, const Text& prefabKey);
    void make() override;
};

// Base of the offers with a countdown of their own.
class ModalTimedSale : public ModalShopItem1 {
    REGISTERED_CLASS
protected:
    void countDown(TickingTimer::Start start = TickingTimer::Start::AtOnce);
    virtual int32_t endTime() const = 0;
    virtual void timeIsUp();  // the label shows dashes

private:
    Ref<Label> _timerText;  // authored
    TickingTimer _timer;
};
