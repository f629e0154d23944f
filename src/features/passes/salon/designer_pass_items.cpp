#include "features/passes/salon/designer_pass_items.hpp"

#include "base/text/format.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/passes/salon/salon_season.hpp"
#include "features/passes/targets/track_claims.hpp"

using SalonStep = ChickletDesignerPassMilestoneTarget;
const ClassInfo SalonStep::info("ChickletDesignerPassMilestoneTarget", &ChickletPairedTarget::info, makes<SalonStep>());

void SalonStep::init(size_t milestoneIndex, std::function<void(int32_t)> onClaim, Action afterClaim) {
    _onClaim = std::move(onClaim);
    _afterClaim = std::move(afterClaim);
    bind(milestoneIndex, SalonSeason::freeTrack(), SalonSeason::paidTrack(), SalonSeason::row());
}

bool SalonStep::ownsPaidRow() const {
    return User::hasDesignerPass();
}

void SalonStep::tapClaim() {
    TrackClaims claims;
    for (Reward* reward : {&_free, &_paid})
        if (owed(*reward)) claims.add(*reward->track, _target);
    if (claims.empty()) return;
    _onClaim(_target);
    claims.send([after = _afterClaim](const TrackClaims::Paid& paid) { TrackClaims::Show(paid, after); });
}

// The prize that repeats

using SalonLoop = ChickletDesignerPassMilestoneLooping;
const ClassInfo SalonLoop::info("ChickletDesignerPassMilestoneLooping", &ChickletMilestoneLooping::info,
                                makes<SalonLoop>());

void SalonLoop::setMilestone(const Milestone& milestone, RewardMilestonesPtr freeMilestones,
                             RewardMilestonesPtr paidMilestones, TabulonRowPtr eventRow) {
    ChickletMilestoneLooping::setMilestone(milestone, std::move(freeMilestones), std::move(paidMilestones),
                                           std::move(eventRow));
    _textDescription->setText(Format::grouped(milestone.loopTarget()));
    resetPayout();
    setupListeners();
    checkPremiumAccess(_eventRow.get());
}

void SalonLoop::checkPremiumAccess(TabulonRow*) {
    killReadyLoopingAnimation();
    if (!User::hasDesignerPass()) return void(toState<StateLocked>());
    if (!_milestone->isClaimable()) return void(toState<StateIdle>());
    toState<StateReady>();
    startLoopingAnimations();
}

void SalonLoop::tapClaim() {
    if (!state<StateReady>() || !_milestone->isClaimable()) return;
    TrackClaims claims;
    _freeMilestones->updateClaimableList();
    if (_freeMilestones->claimableCount() > 0) claims.add(*_freeMilestones, _milestone->target());
    claims.add(*_paidMilestones, _milestone->getReachedLoopTarget());
    toState<StateLoading>();
    onClaimBegin();
    Action end = whileAlive(this, [this] {
        checkPremiumAccess(_eventRow.get());
        onClaimEnd();
    });
    claims.send([end](const TrackClaims::Paid& paid) { TrackClaims::Show(paid, end); });
}
