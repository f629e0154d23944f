#include "features/passes/bingopass/offers/shared_bingo_pass_premium_promo.hpp"

#include "common/rules/payouts.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/move.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/collections/payout/reward_rows.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/passes/bingopass/offers/pass_dialogs.hpp"
#include "features/passes/targets/track_claims.hpp"
#include "framework/dialogs/find_dialog.hpp"

using Promo = SharedBingoPassPremiumPromo;

const ClassInfo Promo::info("SharedBingoPassPremiumPromo", &MonoStateMachine::info, makes<Promo>(),
                            {field("_grid1", &Promo::_grid1), field("_grid2", &Promo::_grid2),
                             field("_grid3", &Promo::_grid3), field("_payoutArea", &Promo::_payoutArea),
                             field("_host", &Promo::_host), field("_modalItemsReceived", &Promo::_modalItemsReceived)},
                            {method("tapActivate", &Promo::tapActivate)});

void Promo::onStarted() {
    MonoStateMachine::onStarted();
    if (!state()) initDisable();
}

void Promo::init(int32_t rewardMilestoneId, int32_t claimTarget, const Text& premiumShopKey) {
    _milestone = RewardMilestones::GetRewardMilestones(rewardMilestoneId);
    _claimTarget = claimTarget;
    _premiumShopKey = premiumShopKey;
    if (_milestone->isAvailable()) return initDisable();
    _payoutArea->setActive(true);
    _host->setScale(0);
    toState<StatePromo>();
    _milestone->onAvailabilityUpdated.add(this, [this] { nextFrame([this] { claimPaidToo(); }); });
    if (LiveOperation* season = LiveOps::FindItemByCategory("bingo_pass"))
        season->onEnded.add(this, [this] {
            if (state<StatePromo>()) initDisable();
        });
    _modalItemsReceived->onLeaving.add(this, [this] {
        if (state<StatePromo>()) leave(0);
    });
    showRewards();
    animate();
}

void Promo::initDisable() {
    toState<StateClaimed>();
    _payoutArea->setActive(false);
}

void Promo::showRewards() {
    TabulonMLPtr availableRewards = TabulonML::Make(List());
    for (const Milestone* step : _milestone->claimableMilestones())
        if (step->target() <= _claimTarget) availableRewards->merge(step->payout());
    size_t rows = RewardRows::neededFor(availableRewards->tokens().size());
    _grid1->object().setActive(rows > 1);
    _grid3->object().setActive(rows > 2);
    RewardRows::fill({_grid1.get(), _grid2.get(), _grid3.get()}, rows, availableRewards);
}

void Promo::animate() {
    _payoutArea->setScale(0);
    tween::scaleTo(_payoutArea, 1, 0.3).ease(Ease::OutBack).delay(0.3);  // over the veil
    double delay = 0.85;
    for (MLDisplay* grid : {_grid1.get(), _grid2.get(), _grid3.get()})
        for (Object* thing : grid->chicklets()) {
            thing->setScale(0);
            tween::scaleTo(thing, 1, 0.5).ease(Ease::OutBack).delay(std::exchange(delay, delay + 0.2));
        }
}

void Promo::tapActivate() {
    if (!state<StatePromo>()) return;
    // He has opened it while the reward was on its way, and finds it below.
    if (findDialog<ModalBingoPassShopPremiumV2>()) return _modalItemsReceived->tapClaim();
    auto setUp = [](ModalShopItem1& offer) {
        offer.initCloseOnBuy(true);
        offer.setModalItemsReceivedEnabled(false);
        offer.setCloseAfterMIR(false);
    };
    ModalShopItem1::Make(setUp, _premiumShopKey);
}

void Promo::claimPaidToo() {
    if (!_milestone->isAvailable() || !state<StatePromo>()) return;
    toState<StateLoading>();
    // Who has taken the free reward meanwhile sees the others on their own.
    auto replied = [self = Ref(this)](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) TrackClaims::AfterRefusal(reply);
        if (self && !self->_modalItemsReceived->closing())
            self->afterClaim(reply.wasSuccessful());
        else if (reply.wasSuccessful())
            ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply, "paid"), {.req = &reply});
    };
    if (_milestone->claim(_claimTarget, replied) != RewardMilestones::Sent) afterClaim(false);
}

// What was not paid does not fly: it waits on its tiles.
void Promo::afterClaim(bool paid) {
    toState<StateClaimed>();
    _payoutArea->setActive(paid);
    if (paid)
        for (MLDisplay* grid : {_grid1.get(), _grid2.get(), _grid3.get()})
            _modalItemsReceived->countWithIt(grid->totalML());
    _modalItemsReceived->tapClaim();
    if (!paid) return;
    afterSeconds(0.5, [this] {
        for (MLDisplay* grid : {_grid1.get(), _grid2.get(), _grid3.get()}) grid->aToB({.disableOrigin = true});
        leave(0.3);
    });
}

void Promo::leave(double delay) {
    tween::scaleTo(_payoutArea, 0, 0.3).ease(Ease::InBack).delay(delay);
}
