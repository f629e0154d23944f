/*
 * Holds what the list items for a track's repeating prize have in common: their data, their
 * listeners and their pulse. setMilestone has to come first, because setupListeners and
 * resetPayout use what it stores without checking it. A change of the event row and progress on
 * the paid track both lead to checkPremiumAccess, where each kind decides what the item shows.
 */
#include "features/passes/widgets/chicklet_milestone_looping.hpp"

#include "display/rules/ml_display.hpp"
#include "engine/text/label.hpp"
#include "features/passes/widgets/ready_pulse.hpp"

using LoopingPrize = ChickletMilestoneLooping;

const ClassInfo LoopingPrize::info("ChickletMilestoneLooping", &MonoChicklet::info, makes<LoopingPrize>(),
                                   {field("_payout", &LoopingPrize::_payout),
                                    field("_payoutLocked", &LoopingPrize::_payoutLocked),
                                    field("_frameBase", &LoopingPrize::_frameBase),
                                    field("_readyScaleUp", &LoopingPrize::_readyScaleUp),
                                    field("_readyScaleUpDuration", &LoopingPrize::_readyScaleUpDuration),
                                    field("_textDescription", &LoopingPrize::_textDescription)},
                                   {method("tapClaim", &LoopingPrize::tapClaim)});

void LoopingPrize::setMilestone(const Milestone& milestone, RewardMilestonesPtr freeMilestones,
                                RewardMilestonesPtr paidMilestones, TabulonRowPtr eventRow) {
    // Only the address is kept, so the milestone has to stay alive for as long as the item uses
    // it.
    _milestone = &milestone;
    _freeMilestones = std::move(freeMilestones);
    _paidMilestones = std::move(paidMilestones);
    _eventRow = std::move(eventRow);
}

void LoopingPrize::resetPayout() {
    for (MLDisplay* display : {_payout.get(), _payoutLocked.get()})
        if (display) display->show(_milestone->payout());
}

void LoopingPrize::setupListeners() {
    _following = _eventRow->onUpdate.add(this, [this](TabulonRow* row) { checkPremiumAccess(row); });
    // An earlier dialog may have claimed it, if he has left and come back on a slow line.
    _progress = _paidMilestones->onProgressUpdated.add(this, [this] {
        // Progress that arrives in StateLoading is passed over. Changes of the event row are not:
        // the listener above has no such test.
        if (!state<StateLoading>()) checkPremiumAccess(_eventRow.get());
    });
}

void LoopingPrize::startLoopingAnimations() {
    ReadyPulse::start(_frameBase.get(), _readyScaleUp, _readyScaleUpDuration);
}
void LoopingPrize::killReadyLoopingAnimation() {
    ReadyPulse::stop(_frameBase.get());
}
