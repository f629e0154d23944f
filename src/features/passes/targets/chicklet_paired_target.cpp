/*
 * Shows one target of a paid track as a pair of rewards, paid and free, with a state machine for
 * each that follows the player's claims. bind picks the target and fills the labels and bars; the
 * listeners and first states come right after it if the object runs, otherwise in onEnabled. A new
 * last claim on either track, or a change of the access row, leads back to determineState, which
 * reads the tracks afresh. The pulse of the frames depends on those states, so it is set last.
 */
#include "features/passes/targets/chicklet_paired_target.hpp"

#include "base/text/format.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "features/passes/widgets/ready_pulse.hpp"

using Paired = ChickletPairedTarget;

const ClassInfo Paired::info("ChickletPairedTarget", &MonoChicklet::info, {},
                             {field("_stateMachineFreeReward", &Paired::_stateMachineFreeReward),
                              field("_stateMachinePaidReward", &Paired::_stateMachinePaidReward),
                              field("_payoutFree", &Paired::_payoutFree), field("_payoutPaid", &Paired::_payoutPaid),
                              field("_frameFree", &Paired::_frameFree), field("_framePaid", &Paired::_framePaid),
                              field("_frameFinal", &Paired::_frameFinal), field("_fillBar", &Paired::_fillBar),
                              field("_fillBarPrevious", &Paired::_fillBarPrevious),
                              field("_progressParentNext", &Paired::_progressParentNext),
                              field("_progressBarPreviousParent", &Paired::_progressBarPreviousParent),
                              field("_textProgressNext", &Paired::_textProgressNext),
                              field("_textProgressPrevious", &Paired::_textProgressPrevious),
                              field("_milestoneIndexText", &Paired::_milestoneIndexText),
                              field("_milestoneIndexTextComplete", &Paired::_milestoneIndexTextComplete),
                              field("_indexFrameLooping", &Paired::_indexFrameLooping),
                              field("_milestoneIndexLooping", &Paired::_milestoneIndexLooping),
                              field("_readyScaleUp", &Paired::_readyScaleUp),
                              field("_readyScaleUpDuration", &Paired::_readyScaleUpDuration)},
                             {method("tapClaim", &Paired::tapClaim)});

void Paired::bind(size_t milestoneIndex, RewardMilestonesPtr free, RewardMilestonesPtr paid, TabulonRowPtr accessRow,
                  Standing standing) {
    _milestoneIndex = milestoneIndex;
    _accessRow = std::move(accessRow);
    _standing = standing;
    const Milestone* premium = paid->milestones().at(milestoneIndex);
    _target = premium->target();
    // The target comes from the paid track and is looked up in the free one, so the free milestone
    // may be null. Filling the whole struct anew also puts customizationSet back to false when a
    // step is bound again.
    _free = {.track = free,
             .milestone = free->getMilestoneByTarget(_target),
             .machine = _stateMachineFreeReward,
             .payout = _payoutFree,
             .frame = _frameFree};
    _paid = {.track = paid,
             .milestone = premium,
             .paid = true,
             .machine = _stateMachinePaidReward,
             .payout = _payoutPaid,
             .frame = _framePaid};
    for (Reward* reward : {&_free, &_paid}) {
        reward->frame->setActive(reward->milestone != nullptr);
        if (reward->milestone) reward->payout->show(reward->milestone->payout());
    }
    // With five milestones, index 3 is followed by the last one, so this is true if that one
    // loops. At index 4 following() is null, the comparison fails and loops() is not called.
    _nextLooping = following() == &paid->getLastMilestone() && following()->loops();
    _indexFrameLooping->setActive(_nextLooping);
    _progressBarPreviousParent->setActive(milestoneIndex == 0);
    _progressParentNext->setActive(following() != nullptr);
    for (Label* number : {_milestoneIndexText.get(), _milestoneIndexTextComplete.get()})
        number->setText(std::to_string(milestoneIndex + 1));
    setProgressNextMilestone();
    updateLoopingMilestoneCount();
    // An object that does not run yet gets these two steps from onEnabled, which goes by the
    // access row stored above.
    if (!running()) return;
    setListeners();
    determineState();
}

// The bars

const Milestone* Paired::following() const {
    const RewardMilestones::Milestones& all = _paid.track->milestones();
    return _milestoneIndex + 1 < all.size() ? all[_milestoneIndex + 1] : nullptr;
}

void Paired::setProgressNextMilestone() {
    int32_t amount = _paid.track->getItemCount();
    bool first = _milestoneIndex == 0, played = _standing == Standing::Played;
    // A passed step has both bars full and one ahead has both empty, whatever the amount; it
    // counts just for the tier being played.
    float next = _standing == Standing::Passed ? 1 : 0, previous = next;
    if (played && following())
        next = _nextLooping ? following()->getCurrentLoopProgress(amount) : following()->getProgressValue(amount);
    if (played && first) previous = _paid.milestone->getProgressValue(amount);
    _fillBar->setFillAmount(next);
    _fillBarPrevious->setFillAmount(previous);

    // The count stands on the one bar that is being filled.
    for (Label* count : {_textProgressPrevious.get(), _textProgressNext.get()}) count->setText(progressString(amount));
    // With a first target of 100 and a next one of 250, an amount of 60 puts the count on the
    // previous bar and 130 puts it on the next. At 250 both are off, as the following step's own
    // bar begins there; a looping prize has no such upper end.
    _textProgressPrevious->object().setActive(played && first && amount < _target);
    _textProgressNext->object().setActive(played && amount >= _target && following() &&
                                          (_nextLooping || amount < following()->target()));
}

std::string Paired::progressString(int32_t amount) const {
    if (!following()) return {};
    // The first step with targets 100 and 250 reads 60/100, then 130/250. An amount beyond the
    // limit is cut to it.
    int32_t limit = _milestoneIndex == 0 && amount < _target ? _target
                    : _nextLooping                           ? following()->getCurrentLoopTarget()
                                                             : following()->target();
    return Format::grouped(std::min(amount, limit)) + "/" + Format::grouped(limit);
}

void Paired::updateLoopingMilestoneCount() {
    if (!_nextLooping) return;
    int32_t loops = following()->getClaimCount(Milestone::BasedOn::LastClaimed);
    // The index counts from 0 and the prize is the step after this one, hence 2: index 3 with two
    // loops claimed shows 7.
    _milestoneIndexLooping->setText(std::to_string(static_cast<int32_t>(_milestoneIndex) + 2 + loops));
    setProgressNextMilestone();
}

// The rewards

void Paired::onEnabled() {
    MonoChicklet::onEnabled();
    if (!_accessRow) return;
    setListeners();
    // Who looks in again before the answer sees that it still comes.
    bool comes = _free.machine->state<StateLoading>() || _paid.machine->state<StateLoading>();
    // While a claim is out, the last claim has not moved yet, so working out the states now would
    // end StateLoading too early. The claim listener set above does it later.
    if (!comes) determineState();
}

void Paired::onDisabled() {
    _rowUpdates.disconnect();
    for (Reward* reward : {&_free, &_paid}) {
        reward->claims.disconnect();
        ReadyPulse::stop(reward->frame.get());
    }
}

void Paired::setListeners() {
    for (Reward* reward : {&_free, &_paid})
        reward->claims = reward->track->onLastClaimUpdated.add(this, [this] {
            determineState();
            updateLoopingMilestoneCount();
        });
    _rowUpdates = _accessRow->onUpdate.add(this, [this](TabulonRow*) { determineState(); });
}

void Paired::determineState() {
    // A missing free milestone must be skipped, because the other overload asks it whether it is
    // claimable.
    if (_free.milestone) determineState(_free);
    determineState(_paid);
    // One claimed reward is enough. The last claim covers lower targets too: 300 counts as claimed
    // for 100 and 200.
    _frameFinal->setActive(claimed(_free) || claimed(_paid));
    startLoopingAnimations();
}

void Paired::determineState(Reward& reward) {
    MonoStateMachine& machine = *reward.machine;
    // The order decides: a paid reward without access stays locked even when its target is
    // reached, and a tier still ahead shows no claim state.
    if (!open(reward)) return void(machine.toState<StateLocked>());
    if (_standing == Standing::Ahead) return void(machine.toState<StateDisplayNonClaim>());
    if (claimed(reward)) return void(machine.toState<StateCollected>());
    if (reward.milestone->isClaimable())
        machine.toState<StateReady>();
    else
        machine.toState<StateDisplayIdle>();
    if (std::exchange(reward.customizationSet, true)) return;
    // The lambda keeps its own reference to the display, since bind may refill the Reward before
    // the frame ends. The early returns above leave customizationSet alone, so a reward that opens
    // later still gets here once.
    endOfFrame([display = reward.payout] {
        for (auto* token : display->object().getAllBelow<ChickletMLToken2>()) token->setAnimatedDauber();
    });
}

void Paired::setLoadingState(int32_t amountClaimed) {
    // A claim up to 300 also marks the owed rewards at 100 and 200. They stay in StateLoading
    // until determineState runs again.
    for (Reward* reward : {&_free, &_paid})
        if (reward->milestone && owed(*reward) && amountClaimed >= _target) reward->machine->toState<StateLoading>();
}

void Paired::startLoopingAnimations() {
    for (Reward* reward : {&_free, &_paid}) {
        if (reward->machine->state<StateReady>())
            ReadyPulse::start(reward->frame.get(), _readyScaleUp, _readyScaleUpDuration);
        else
            ReadyPulse::stop(reward->frame.get());
    }
}

void Paired::setRewardScaleZero() {
    for (Object* frame : {_frameFree.get(), _framePaid.get()}) {
        // A running pulse would go on writing the scale, so it has to end before the frame is set
        // to 0.
        ReadyPulse::stop(frame);
        frame->setScale(0);
    }
}
