#include "features/passes/bingopass/track/pass_rewards.hpp"

#include "common/rules/payouts.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/motion/move.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/passes/bingopass/modal_bingo_pass_v2.hpp"
#include "features/passes/bingopass/offers/shared_bingo_pass_premium_promo.hpp"
#include "features/passes/targets/track_claims.hpp"
#include "features/passes/widgets/ready_pulse.hpp"

using RewardCell = ChickletBingoPassMilestoneReward;
using RewardPair = ChickletBingoPassDuoRewardMilestoneTarget;

const ClassInfo RewardCell::info("ChickletBingoPassMilestoneReward", &MonoStateMachine::info, makes<RewardCell>(),
                                 {field("_mlDisplay", &RewardCell::_mlDisplay),
                                  field("_content", &RewardCell::_content),
                                  field("_premiumLock", &RewardCell::_premiumLock),
                                  field("_unlockAnimation", &RewardCell::_unlockAnimation),
                                  field("_loopScaleUpSize", &RewardCell::_loopScaleUpSize),
                                  field("_loopScaleUpDuration", &RewardCell::_loopScaleUpDuration)},
                                 {method("tapClaim", &RewardCell::tapClaim)});

class RewardCell::StateLocked : public StateOf<RewardCell> {
    void enter() override {
        RewardMilestones& track = _m->_reward->rewardMilestones();
        track.onAvailabilityUpdated.add(this, [this, &track] {
            if (track.isAvailable() && !std::exchange(_opens, true))
                _m->afterSeconds(1, whileHere([this] { unlock(); }));
        });
    }

    // Not behind a dialog, where nobody would see it.
    void unlock() {
        if (auto* received = ModalItemsReceived::Open())
            return void(received->onClose.add(this, [this] { _m->nextFrame(whileHere([this] { unlock(); })); }));
        _m->_unlockAnimation->setActive(true);
        Ref<Object> lock = _m->_premiumLock;
        Sequence(this)
            .append(tween::punchRotation(lock, 24, 0.3))
            .append(tween::jumpTo(lock, lock->anchoredPosition() + Vec2{40, -30}, 70, 1, 0.45))
            .join(tween::turnBy(lock, -120, 0.45))
            .join(tween::scaleTo(lock, 0, 0.45).ease(Ease::InBack))
            .call([this] { _m->detectState(); });
    }

    bool _opens = false;
};

class RewardCell::StateClaimable : public StateOf<RewardCell> {
    void enter() override { ReadyPulse::start(_m->_content.get(), _m->_loopScaleUpSize, _m->_loopScaleUpDuration); }
    void exit() override { ReadyPulse::stop(_m->_content.get()); }
};

void RewardCell::init(const Milestone& milestone, RewardMilestonesPtr premiumTrack) {
    _reward = &milestone;
    _premiumRewardMilestones = std::move(premiumTrack);
    _mlDisplay->show(milestone.payout());
    RewardMilestones& track = milestone.rewardMilestones();
    track.onClaimBecomeAvailable.add(this, [this](const std::vector<TypeRowPtr>&) {
        if (state<StateIdle>()) detectState();
    });
    track.onLastClaimUpdated.add(this, &RewardCell::detectState);
    detectState();
}

void RewardCell::detectState() {
    const RewardMilestones& track = _reward->rewardMilestones();
    if (!track.isAvailable())
        toState<StateLocked>();
    else if (_reward->isClaimable())
        toState<StateClaimable>();
    else if (track.lastClaim() < _reward->target())
        toState<StateIdle>();
    else
        toState<StateClaimed>();
}

void RewardCell::tapClaim() {
    if (state<StateClaimable>()) return claim();
    if (state<StateClaiming>()) return;
    if (auto* first = _mlDisplay->object().getBelow<ChickletMLToken2>()) first->onTap();
}

// What was paid is shown also when the pass has closed meanwhile; but its season may be over then, and nothing more of
// it is to be had.
void RewardCell::claim() {
    toState<StateClaiming>();
    int32_t target = _reward->getNextTarget(Milestone::BasedOn::LastClaimed).value_or(0);
    auto afterClaim = [self = Ref(this), premium = _premiumRewardMilestones->id(), target](const ServerRequest& reply) {
        if (self) self->detectState();
        if (!reply.wasSuccessful()) return TrackClaims::AfterRefusal(reply);
        auto* received =
            ModalItemsReceived::MakeBingoPass(Helpers::ServerRequestPayout(reply, "paid"), {.req = &reply});
        if (!self || !received || received->closing()) return;
        if (auto* promo = received->object().getBelow<SharedBingoPassPremiumPromo>())
            promo->init(premium, target, "modal_bingo_pass_shop_premium_v2");
    };
    if (_reward->claim(afterClaim, true) != RewardMilestones::Sent) detectState();
}

const ClassInfo RewardPair::info("ChickletBingoPassDuoRewardMilestoneTarget", &MonoChicklet::info, makes<RewardPair>(),
                                 {field("_background", &RewardPair::_background),
                                  field("_basicReward", &RewardPair::_basicReward),
                                  field("_premiumReward", &RewardPair::_premiumReward)});

void RewardPair::init(const Milestone& basic, const Milestone& premium, ModalBingoPassV2& modal) {
    _basic = &basic;
    RewardMilestonesPtr premiumTrack = RewardMilestones::GetRewardMilestones(premium.rewardMilestones().id());
    _premiumReward->init(premium, premiumTrack);
    _basicReward->init(basic, premiumTrack);
    modal.passLevelUp.add(this, &RewardPair::afterPassLevelUp);
    afterPassLevelUp();
}

bool RewardPair::showBackground() const {
    return _basic->isClaimable() || _basic->rewardMilestones().lastClaim() >= _basic->target();
}
