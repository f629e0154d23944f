#include "features/passes/designer/level_claim_animation.hpp"

#include "base/value/convert.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/passes/designer/designer_levels.hpp"
#include "features/passes/designer/modal_designer_points_targets_info.hpp"
#include "framework/screens/waiting_veil.hpp"

using LevelClaim = RewardMilestoneClaimAnimation1;

LevelClaim::RewardMilestoneClaimAnimation1(TypeRowPtr target, LiveOperation* op, ModalVovudiVevov& modal)
    : RewardMilestoneClaimAnimation(std::move(target), op), _modal(&modal) {}

void LevelClaim::play(Action callback) {
    if (_modal) {
        _modal->setPause();
        _stopWaiting = WaitingVeil::cover(&_modal->object());
    }
    RewardMilestoneClaimAnimation::play(
        [callback = std::move(callback), stopWaiting = _stopWaiting, closed = awaitClose()] {
            stopWaiting();
            callback();
            closed();
        });
}

void LevelClaim::present() {
    _stopWaiting();
    if (!_modal) return showRewards();
    ModalDesignerPointsTargetsInfo::Make(
        {.target = _target->id(),
         .levelUp = true,
         .claimCallback = [self = shared_from_this()] { self->showRewards(); },
         .op = _op.get(),
         .payout = paid()},
        [closed = awaitClose()](ModalDesignerPointsTargetsInfo& level) { level.onClose.add(closed); },
        Convert::text(_modal->setting(DesignerLevels::infoDialogKey)));
}

Action LevelClaim::awaitClose() {
    ++*_stillOpen;
    return [stillOpen = _stillOpen, modal = _modal] {
        if (--*stillOpen == 0 && modal) modal->releasePause();
    };
}
