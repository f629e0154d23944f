#pragma once

#include "base/life/event.hpp"
#include "engine/scene/component.hpp"

class Label;

// Follows on its screen what invitations have brought about. For an invited player it tells the server which goals he
// has reached, so that his host is rewarded; for a host it counts the rewards that wait for him.
class ReferralAttribution : public Component {
    REGISTERED_CLASS
public:
    int pendingPrizeCount() const { return _pendingPrizes; }
    Event<int> onPendingPrizeCountChange;

    void scanGoals();
    void updatePendingPrizes();

private:
    void onStarted() override;

    bool _payoutListeners = false;  // the goals have been looked through
    int _pendingPrizes = 0;
};

// By the start-up, once for each player: who has invited him, if anybody has.
namespace ReferralCheck {
void Run(Action callback);
}

// The number of rewards that wait, on the way to them.
class ReferralCounter : public Component {
    REGISTERED_CLASS
public:
    void setTo(int prizes);

private:
    void onCreated() override { setTo(0); }
    void onStarted() override;

    // Authored.
    Ref<Object> counter;
    Ref<Label> text;
};
