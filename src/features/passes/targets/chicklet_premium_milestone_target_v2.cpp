/*
 * Holds the two kinds of reward in an event with tiers: a step with a free and a paid side, and
 * the prize that repeats after the last one. Both read access from EventTiers and collect their
 * claims, with what earlier tiers still owe, in one TrackClaims. A tap blocks the panel before
 * sending. The payout is shown when the answers are in, and the panel is told to go on after that.
 */
#include "features/passes/targets/chicklet_premium_milestone_target_v2.hpp"

#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/passes/panels/shared_liveop_progress_panel_v2.hpp"
#include "features/passes/targets/track_claims.hpp"

using TierStep = ChickletPremiumMilestoneTargetV2;

const ClassInfo TierStep::info("ChickletPremiumMilestoneTargetV2", &ChickletPairedTarget::info, makes<TierStep>(),
                               {field("_progressParentCanvas", &TierStep::_progressParentCanvas),
                                field("_frameScaleUpDuration", &TierStep::_frameScaleUpDuration)});

void TierStep::init(SharedLiveopProgressPanelV2& panel, const EventTiers& tiers, size_t milestoneIndex,
                    int32_t rewardTier, int32_t currentActiveTier) {
    // The panel and tiers must be set before bind, because bind may work out the states at once,
    // which asks ownsPaidRow and then the panel's animation.
    _panel = &panel;
    _tiers = tiers;
    _rewardTier = rewardTier;
    bind(milestoneIndex, tiers.free(rewardTier), tiers.paid(rewardTier), tiers.row(),
         rewardTier < currentActiveTier   ? Standing::Passed
         : rewardTier > currentActiveTier ? Standing::Ahead
                                          : Standing::Played);
}

void TierStep::startLoopingAnimations() {
    // The panel's animation and the pulse would both scale the frames. Until a later call finds
    // the animation over, the pulse is neither started nor stopped here.
    if (!_panel->animationStarted()) ChickletPairedTarget::startLoopingAnimations();
}

Sequence TierStep::scaleUp() {
    Sequence grow(this);
    // Both frames grow together, from 0 if setRewardScaleZero was called before. The caller gets
    // the sequence and can add to it.
    for (Object* frame : {_free.frame.get(), _paid.frame.get()})
        grow.join(tween::scaleTo(frame, 1, _frameScaleUpDuration).ease(Ease::OutCubic));
    return grow;
}

void TierStep::tapClaim() {
    TrackClaims claims;
    for (Reward* reward : {&_free, &_paid}) {
        if (!owed(*reward)) continue;
        claims.add(*reward->track, _target);
        // For tier 2 this looks through tiers 0 and 1 of the same row. A paid row that is not
        // bought is not owed, so its earlier tiers are left out too.
        claims.addWhatIsDue(reward->paid ? _tiers->paidBefore(_rewardTier) : _tiers->freeBefore(_rewardTier));
    }
    // This must come before the blocker: with no claims, send never calls back and nothing would
    // lift it.
    if (claims.empty()) return;
    _panel->setAnimationBlocker(true);
    _panel->onClaim(_target);
    // The lambda holds the panel and not this step. The states are renewed as soon as the answers
    // are in, while afterClaim waits until the player has seen the payout.
    claims.send([panel = _panel](const TrackClaims::Paid& paid) {
        if (panel) panel->determineChickletStates();
        TrackClaims::Show(paid, [panel] { panel ? panel->afterClaim() : void(); });
    });
}

// The prize that repeats

using TierLoop = ChickletPremiumMilestoneLooping;
const ClassInfo TierLoop::info("ChickletPremiumMilestoneLooping", &ChickletMilestoneLooping::info, makes<TierLoop>(),
                               {field("_panel", &TierLoop::_panel)});

// setMilestoneIds has to be called before this, since checkPremiumAccess reads the tiers.
void TierLoop::setMilestone(const Milestone& milestone, RewardMilestonesPtr freeMilestones,
                            RewardMilestonesPtr paidMilestones, TabulonRowPtr eventRow) {
    ChickletMilestoneLooping::setMilestone(milestone, std::move(freeMilestones), std::move(paidMilestones),
                                           std::move(eventRow));
    resetPayout();
    setupListeners();
    checkPremiumAccess(_eventRow.get());
}

void TierLoop::checkPremiumAccess(TabulonRow*) {
    _textDescription->object().setActive(!_tiers->bought());
    if (_payoutLocked) _payoutLocked->object().setActive(_tiers->bought());
    // The animation ends before the early returns, so a prize that falls back to locked or idle
    // does not go on moving.
    killReadyLoopingAnimation();
    // With three tiers, two must be completed: the prize opens while the last tier is being
    // played.
    if (!_tiers->bought() || _tiers->completed() < _tiers->count() - 1) return void(toState<StateLocked>());
    if (!_milestone->isClaimable()) return void(toState<StateIdle>());
    toState<StateReady>();
    startLoopingAnimations();
}

void TierLoop::tapClaim() {
    if (!state<StateReady>() || !_milestone->isClaimable()) return;
    TrackClaims claims;
    int32_t lastTier = _tiers->count() - 1;
    for (RewardMilestones* track : {_freeMilestones.get(), _paidMilestones.get()}) {
        track->updateClaimableList();
        // The claimable list is brought up to date first, and a track with nothing to claim sends
        // no request.
        if (track->claimableCount() > 0) claims.add(*track, _milestone->getReachedLoopTarget());
    }
    // These are the tiers before the last; the last tier's own tracks were added by the loop
    // above.
    claims.addWhatIsDue(_tiers->freeBefore(lastTier));
    claims.addWhatIsDue(_tiers->paidBefore(lastTier));
    if (claims.empty()) return;

    toState<StateLoading>();
    _panel->setAnimationBlocker(true);
    onClaimTarget(_milestone->target());
    claims.send([self = Ref<TierLoop>(this)](const TrackClaims::Paid& paid) {
        // The blocker stays until the payout has been shown, and then the state is worked out
        // anew. The row passed is null because checkPremiumAccess does not use it.
        TrackClaims::Show(paid, [self] {
            if (!self) return;
            self->_panel->setAnimationBlocker(false);
            self->onClaimEnd();
            self->checkPremiumAccess(nullptr);
        });
    });
}
