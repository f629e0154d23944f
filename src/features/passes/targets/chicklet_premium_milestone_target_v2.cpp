#include "features/passes/targets/chicklet_premium_milestone_target_v2.hpp"

#include "base/text/format.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/passes/panels/shared_liveop_progress_panel_v2.hpp"
#include "features/passes/targets/track_claims.hpp"
#include "features/passes/widgets/ready_pulse.hpp"

using TierStep = ChickletPremiumMilestoneTargetV2;

const ClassInfo TierStep::info("ChickletPremiumMilestoneTargetV2", &MonoChicklet::info, makes<TierStep>(),
                               {field("_stateMachineFreeReward", &TierStep::_stateMachineFreeReward),
                                field("_stateMachinePaidReward", &TierStep::_stateMachinePaidReward),
                                field("_payoutFree", &TierStep::_payoutFree),
                                field("_payoutPaid", &TierStep::_payoutPaid),
                                field("_frameFree", &TierStep::_frameFree),
                                field("_framePaid", &TierStep::_framePaid),
                                field("_frameFinal", &TierStep::_frameFinal),
                                field("_fillBar", &TierStep::_fillBar),
                                field("_fillBarPrevious", &TierStep::_fillBarPrevious),
                                field("_progressParentNext", &TierStep::_progressParentNext),
                                field("_progressBarPreviousParent", &TierStep::_progressBarPreviousParent),
                                field("_textProgressNext", &TierStep::_textProgressNext),
                                field("_textProgressPrevious", &TierStep::_textProgressPrevious),
                                field("_milestoneIndexText", &TierStep::_milestoneIndexText),
                                field("_milestoneIndexTextComplete", &TierStep::_milestoneIndexTextComplete),
                                field("_indexFrameLooping", &TierStep::_indexFrameLooping),
                                field("_milestoneIndexLooping", &TierStep::_milestoneIndexLooping),
                                field("_progressParentCanvas", &TierStep::_progressParentCanvas),
                                field("_readyScaleUp", &TierStep::_readyScaleUp),
                                field("_readyScaleUpDuration", &TierStep::_readyScaleUpDuration),
                                field("_frameScaleUpDuration", &TierStep::_frameScaleUpDuration)},
                               {method("tapClaim", &TierStep::tapClaim)});

void TierStep::init(SharedLiveopProgressPanelV2& panel, const EventTiers& tiers, size_t milestoneIndex,
                    int32_t rewardTier, int32_t currentActiveTier) {
    _panel = &panel;
    _tiers = tiers;
    _milestoneIndex = milestoneIndex;
    _rewardTier = rewardTier;
    _activeTier = currentActiveTier;
    _free = {.track = tiers.free(rewardTier),
             .machine = _stateMachineFreeReward,
             .payout = _payoutFree,
             .frame = _frameFree};
    _paid = {.track = tiers.paid(rewardTier),
             .paid = true,
             .machine = _stateMachinePaidReward,
             .payout = _payoutPaid,
             .frame = _framePaid};
    for (Reward* reward : {&_free, &_paid}) {
        reward->milestone = reward->track->getMilestone(reward->track->getMilestoneByIndex(milestoneIndex)->id());
        reward->payout->show(reward->milestone->payout());
    }
    _target = _free.milestone->target();
    _nextLooping = _paid.track->getLastMilestone().loops() && milestoneIndex + 2 == _paid.track->milestones().size();
    _indexFrameLooping->setActive(_nextLooping);
    showBars();
    updateLoopingMilestoneCount();
    if (running()) setListeners();
}

void TierStep::showBars() {
    auto free = static_cast<int32_t>(_free.track->currentProgress());
    auto paid = static_cast<int32_t>(_paid.track->currentProgress());
    bool first = _milestoneIndex == 0, played = _rewardTier == _activeTier;
    float next = _rewardTier < _activeTier ? 1 : 0, previous = next;
    if (played) {
        const Milestone* following = isLastPaid() ? nullptr : _paid.track->milestones()[_milestoneIndex + 1];
        if (following)
            next = _nextLooping ? following->getCurrentLoopProgress(paid) : following->getProgressValue(paid);
        if (first) previous = _free.milestone->getProgressValue(free);
    }
    _fillBar->setFillAmount(next);
    _fillBarPrevious->setFillAmount(previous);
    _progressBarPreviousParent->setActive(first);
    _progressParentNext->setActive(_nextLooping || _milestoneIndex + 1 < _free.track->milestones().size());
    for (Label* number : {_milestoneIndexText.get(), _milestoneIndexTextComplete.get()})
        number->setText(std::to_string(_milestoneIndex + 1));

    // The count stands on the one bar that is being filled.
    _textProgressPrevious->setText(progressString(free));
    _textProgressNext->setText(progressString(paid));
    _textProgressPrevious->object().setActive(played && first && free < _target);
    _textProgressNext->object().setActive(played && free >= _target &&
                                          static_cast<size_t>(_free.track->getCurrentMileStoneIndex(free)) ==
                                              _milestoneIndex);
}

std::string TierStep::progressString(int32_t amount) const {
    if (isLastPaid()) return {};
    const Milestone& following = *_paid.track->milestones()[_milestoneIndex + 1];
    int32_t limit = _milestoneIndex == 0 && amount < _target ? _target
                    : _nextLooping                           ? following.getCurrentLoopTarget()
                                                             : following.target();
    return Format::grouped(amount) + "/" + Format::grouped(limit);
}

void TierStep::updateLoopingMilestoneCount() {
    if (!_nextLooping) return;
    int32_t loops = _paid.track->getLastMilestone().getClaimCount(Milestone::BasedOn::LastClaimed);
    _milestoneIndexLooping->setText(std::to_string(static_cast<int32_t>(_milestoneIndex) + 2 + loops));
    showBars();
}

void TierStep::onEnabled() {
    MonoChicklet::onEnabled();
    if (_tiers) setListeners();
}

void TierStep::onDisabled() {
    _rowUpdates.disconnect();
    for (Reward* reward : {&_free, &_paid}) {
        reward->claims.disconnect();
        ReadyPulse::stop(reward->frame.get());
    }
}

void TierStep::setListeners() {
    for (Reward* reward : {&_free, &_paid})
        reward->claims = reward->track->onLastClaimUpdated.add(this, [this] { determineState(); });
    _rowUpdates = _tiers->row()->onUpdate.add(this, [this](TabulonRow*) { determineState(); });
    determineState();
}

void TierStep::determineState() {
    determineState(_free);
    determineState(_paid);
    _frameFinal->setActive(claimed(_free) || claimed(_paid));
    startLoopingAnimations();
}

void TierStep::determineState(Reward& reward) {
    MonoStateMachine& machine = *reward.machine;
    if (!open(reward)) return void(machine.toState<StateLocked>());
    if (_rewardTier > _activeTier) return void(machine.toState<StateDisplayNonClaim>());
    if (claimed(reward)) return void(machine.toState<StateCollected>());
    if (reward.milestone->isClaimable())
        machine.toState<StateReady>();
    else
        machine.toState<StateDisplayIdle>();
    if (std::exchange(reward.customizationSet, true)) return;
    endOfFrame([display = reward.payout] {
        for (auto* token : display->object().getAllBelow<ChickletMLToken2>()) token->setAnimatedDauber();
    });
}

void TierStep::startLoopingAnimations() {
    if (_panel->animationStarted()) return;
    for (Reward* reward : {&_free, &_paid}) {
        if (reward->machine->state<StateReady>())
            ReadyPulse::start(reward->frame.get(), _readyScaleUp, _readyScaleUpDuration);
        else
            ReadyPulse::stop(reward->frame.get());
    }
}

void TierStep::setRewardScaleZero() {
    for (Object* frame : {_frameFree.get(), _framePaid.get()}) {
        ReadyPulse::stop(frame);
        frame->setScale(0);
    }
}

Sequence TierStep::scaleUp() {
    Sequence grow(this);
    for (Object* frame : {_frameFree.get(), _framePaid.get()})
        grow.join(tween::scaleTo(frame, 1, _frameScaleUpDuration).ease(Ease::OutCubic));
    return grow;
}

void TierStep::setLoadingState(int32_t amountClaimed) {
    for (Reward* reward : {&_free, &_paid})
        if (open(*reward) && !claimed(*reward) && amountClaimed >= _target) reward->machine->toState<StateLoading>();
}

void TierStep::tapClaim() {
    TrackClaims claims;
    for (Reward* reward : {&_free, &_paid}) {
        if (!open(*reward) || claimed(*reward)) continue;
        claims.add(*reward->track, _target);
        claims.addWhatIsDue(reward->paid ? _tiers->paidBefore(_rewardTier) : _tiers->freeBefore(_rewardTier));
    }
    if (claims.empty()) return;
    _panel->setAnimationBlocker(true);
    _panel->onClaim(_target);
    claims.send([panel = _panel](const TrackClaims::Paid& paid) {
        if (panel) panel->determineChickletStates();
        TrackClaims::Show(paid, [panel] { panel ? panel->afterClaim() : void(); });
    });
}

// The prize that repeats

using TierLoop = ChickletPremiumMilestoneLooping;
const ClassInfo TierLoop::info("ChickletPremiumMilestoneLooping", &ChickletMilestoneLooping::info, makes<TierLoop>(),
                               {field("_panel", &TierLoop::_panel)});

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
    killReadyLoopingAnimation();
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
        if (track->claimableCount() > 0) claims.add(*track, _milestone->getCurrentLoopTarget());
    }
    claims.addWhatIsDue(_tiers->freeBefore(lastTier));
    claims.addWhatIsDue(_tiers->paidBefore(lastTier));
    if (claims.empty()) return;

    toState<StateLoading>();
    _panel->setAnimationBlocker(true);
    onClaimTarget(_milestone->target());
    claims.send([self = Ref<TierLoop>(this)](const TrackClaims::Paid& paid) {
        TrackClaims::Show(paid, [self] {
            if (!self) return;
            self->_panel->setAnimationBlocker(false);
            self->onClaimEnd();
            self->checkPremiumAccess(nullptr);
        });
    });
}
