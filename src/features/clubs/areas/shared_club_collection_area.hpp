#pragma once

#include <memory>

#include "data/types/type_row.hpp"
#include "framework/core/mono_state_machine.hpp"
#include "framework/core/ticking_timer.hpp"

class Button;
class Label;
class ModalClubView;
class ServerRequest;

// The week's keepsakes: what the player has of each, and how long they can be collected.
class SharedClubCollectionArea : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void init(ModalClubView& hub, const ServerRequest& reply);
    void itemsUpdated();  // shows what the player has now
    std::vector<TypeRowPtr> items() const;
    int32_t amountOf(const TypeRow& item) const;
    void disableCollectionTitle();  // something else stands there

    void startLoopingBoxAnim() {}
    void killLoopingBoxAnim() {}

private:
    void showTime();

    // Authored.
    std::vector<Ref<Button>> _collectionItemSlots;  // each holds "picture" and "amount"
    Ref<Label> _timeLeft, _collectionAreaTitle;

    Ref<ModalClubView> _modalClubView;
    std::shared_ptr<const ServerRequest> _r;
    TickingTimer _timer;
};
