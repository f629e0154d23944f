#include "features/passes/designer/shared_designer_points_progress.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/base/conversions.hpp"
#include "common/rules/payouts.hpp"
#include "common/templates/templates.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "features/passes/designer/designer_levels.hpp"
#include "features/passes/designer/modal_designer_points_targets_info.hpp"
#include "features/passes/targets/track_claims.hpp"
#include "framework/buttons/rest_while_asked.hpp"

using LevelMarker = ChickletProgressBarMilestone;

const ClassInfo LevelMarker::info("ChickletProgressBarMilestone", &MonoChicklet::info, makes<LevelMarker>(),
                                  {field("_infoButton", &LevelMarker::_infoButton),
                                   field("_targetText", &LevelMarker::_targetText),
                                   field("_payout", &LevelMarker::_payout),
                                   field("_claimButton", &LevelMarker::_claimButton)},
                                  {method("tapClaim", &LevelMarker::tapClaim), method("tapInfo", &LevelMarker::tapInfo),
                                   method("tapMilestone", &LevelMarker::tapMilestone)});

void LevelMarker::setup(TypeRowPtr milestoneTarget, RewardMilestonesPtr milestone) {
    _rewardMilestoneTarget = std::move(milestoneTarget);
    if (_infoButton) _infoButton->setActive(_rewardMilestoneTarget != nullptr);
    if (!_rewardMilestoneTarget) return;
    _milestone = std::move(milestone);
    if (_claimButton)
        restWhileAsked(
            *_claimButton, "RewardMilestonesClaim",
            {{"rewardMilestoneType", _milestone->id()}, {"claimTarget", _rewardMilestoneTarget->getInt("target")}});
    if (_targetText) _targetText->setText(Format::grouped(_rewardMilestoneTarget->getInt("target")));
    if (_payout) _payout->show(Helpers::filterCustomization(_rewardMilestoneTarget->getZML("payout")));
    _milestone->onClaimBecomeAvailable.add(this, [this](const std::vector<TypeRowPtr>&) { determineState(); });
    _milestone->onLastClaimUpdated.add(this, &LevelMarker::determineState);
    determineState();
}

void LevelMarker::determineState() {
    switch (_milestone->milestoneState(*_milestone->getMilestone(_rewardMilestoneTarget->id()))) {
        case RewardMilestoneState::Claimable:
            return void(toState<StateClaim>());
        case RewardMilestoneState::Claimed:
            return void(toState<StatePast>());
        case RewardMilestoneState::Locked:
            return void(toState<StateUpcoming>());
    }
}

// What was paid is shown also when the bar has gone.
void LevelMarker::tapClaim() {
    if (!state<StateClaim>()) return;
    auto afterClaim = [](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) return TrackClaims::AfterRefusal(reply);
        ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply, "paidout"), {.req = &reply, .autoClaim = true});
    };
    RewardMilestones::RewardMilestonesClaim(_milestone->id(), _rewardMilestoneTarget->getInt("target"), afterClaim,
                                            true);
}

void LevelMarker::tapInfo() {
    ModalVovudiVevov* season = ModalVovudiVevov::Open();
    if (!season || !_rewardMilestoneTarget) return;
    ModalDesignerPointsTargetsInfo::Make({.target = _rewardMilestoneTarget->id()}, {},
                                         Convert::text(season->setting(DesignerLevels::infoDialogKey)));
}

// The bar

using LevelBar = SharedDesignerPointsProgress;

const ClassInfo LevelBar::info("SharedDesignerPointsProgress", &MonoStateMachine::info, makes<LevelBar>(),
                               {field("_progressTray", &LevelBar::_progressTray), field("_avatar", &LevelBar::_avatar),
                                field("_fillImage", &LevelBar::_fillImage), field("_rect", &LevelBar::_rect),
                                field("_pointsText", &LevelBar::_pointsText)});

LevelBar* LevelBar::Make(LiveOperation* op, const Map& dict) {
    auto* bar = Helpers::Create<LevelBar>("shared/sharedDesignerPointsProgress");
    if (bar) bar->setupInfo(op, dict);
    return bar;
}

void LevelBar::setupInfo(LiveOperation* op, const Map& dict) {
    if (_milestone && _op.get() == op) return;
    _op = op;
    _milestone = RewardMilestones::GetRewardMilestones(Helpers::ToInt32(dict[DesignerLevels::trackKey]));
    std::vector<TypeRowPtr> targets = _milestone->getMilestonesTypeRow();
    targets.insert(targets.begin(), nullptr);
    std::vector<LevelMarker*> markers = _progressTray->getAllBelow<LevelMarker>();
    for (size_t index = 0; index < std::min(markers.size(), targets.size()); ++index)
        markers[index]->setup(targets[index], _milestone);

    constexpr float inView = 0.15f;
    float fill = _milestone->fill(RewardMilestones::ProgressMode::PercentMilestoneRelative);
    _avatar->setAnchor({fill, 0.5f});
    _avatar->setAnchoredPosition({});
    _pointsText->setText(Format::grouped(_milestone->getItemCount()));
    _fillImage->setFillAmount(fill);
    if (fill > inView) nextFrame([this, fill] { _rect->setNormalised({fill, 0}); });
}
