#pragma once

#include "features/passes/track/reward_milestones.hpp"
#include "framework/states/mono_state_machine.hpp"

class MLDisplay;
class ModalItemsReceived;

// Beside a free reward of the Story Pass as it is handed over: what the paid row holds up to the same step, and a
// button to buy the pass. Who buys it there gets both at once. Whoever has the pass sees nothing of this.
class SharedBingoPassPremiumPromo : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void init(int32_t rewardMilestoneId, int32_t claimTarget, const Text& premiumShopKey);
    void initDisable();
    void tapActivate();

private:
    class StateLoading : public MonoState {};
    class StatePromo : public MonoState {};
    class StateClaimed : public MonoState {};

    void onStarted() override;
    void showRewards();
    void animate();
    void claimPaidToo();
    void afterClaim(bool paid);
    void leave(double delay);

    // Authored.
    Ref<MLDisplay> _grid1, _grid2, _grid3;
    Ref<Object> _payoutArea, _host;  // the first takes the place of the second
    Ref<ModalItemsReceived> _modalItemsReceived;

    RewardMilestonesPtr _milestone;
    int32_t _claimTarget = 0;
    Text _premiumShopKey;
};
