#include "features/passes/designer/shared_designer_points_icon.hpp"

#include "base/value/convert.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/constants_alerts.hpp"
#include "common/templates/templates.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "features/passes/designer/designer_levels.hpp"
#include "features/passes/designer/level_claim_animation.hpp"
#include "features/passes/designer/modal_designer_points_progression.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/alerts/red_dot.hpp"

using LevelIcon = SharedDesignerPointsIcon;
const ClassInfo LevelIcon::info("SharedDesignerPointsIcon", &MonoStateMachine::info, makes<LevelIcon>(), {},
                                {method("tapPointsIcon", &LevelIcon::tapPointsIcon)});

LevelIcon* LevelIcon::Make(LiveOperation& op, const Map& dict) {
    auto* icon = Helpers::Create<LevelIcon>("shared/sharedDesignerPointsIcon");
    if (icon) icon->setup(op, dict);
    return icon;
}

void LevelIcon::setup(LiveOperation& op, const Map& dict) {
    _op = &op;
    _dict = dict;
    _milestone = RewardMilestones::GetRewardMilestones(trackId());
    _available = _milestone->onClaimBecomeAvailable.add(this, &LevelIcon::claimsBecameAvailable);
    _claims = _milestone->onLastClaimUpdated.add(this, &LevelIcon::determineState);
    _milestone->updateClaimableList();
    determineState();
}

int32_t LevelIcon::trackId() const {
    return Helpers::ToInt32(_op->data()[DesignerLevels::trackKey]);
}

Text LevelIcon::dialogKey() const {
    return "modal_designer_points_progression_1";
}

void LevelIcon::determineState() {
    if (_milestone->claimableCount() > 0)
        toState<StateReady>();
    else
        toState<StateIdle>();
}

void LevelIcon::claimsBecameAvailable(const std::vector<TypeRowPtr>& targets) {
    // The highest, whose claim brings those before it, too: a piece that is made many times may pass several.
    auto level = std::find_if(targets.rbegin(), targets.rend(),
                              [](const TypeRowPtr& target) { return DesignerLevels::isLevel(*target); });
    if (level != targets.rend() && !_animation) {
        _animation = claimLevel(*level);
        nextFrame([this] { playAnimation(); });  // the reply that has brought the points may begin a celebration first
    }
    determineState();
}

std::shared_ptr<RewardMilestoneClaimAnimation> LevelIcon::claimLevel(const TypeRowPtr& target) {
    return RewardMilestoneClaimAnimation::Claim(trackId(), target, _op.get());
}

void LevelIcon::playAnimation() {
    std::shared_ptr(_animation)->play(whileAlive(this, [this] { _animation.reset(); }));
}

void LevelIcon::tapPointsIcon() {
    ModalDesignerPointsProgression::Make(_op.get(), _dict, {}, dialogKey());
}

// Inside the season's dialog

using RailIcon = SharedDesignerPointsIcon1;
const ClassInfo RailIcon::info("SharedDesignerPointsIcon1", &LevelIcon::info, makes<RailIcon>(),
                               {field("_modal", &RailIcon::_modal), field("_redDot", &RailIcon::_redDot)});

RailIcon* RailIcon::Make(LiveOperation& op, const Map& dict) {
    auto* icon = Helpers::Create<RailIcon>("shared/sharedDesignerPointsIcon1");
    if (!icon) return nullptr;
    icon->_modal = ModalVovudiVevov::Open();
    icon->setup(op, dict);
    return icon;
}

void RailIcon::setup(LiveOperation& op, const Map& dict) {
    LevelIcon::setup(op, dict);
    _redDot->setupCustom(AlertManager::GetOrCreateAlert(std::to_string(trackId()) + "_milestones",
                                                        Constants::Alerts::AlertMilestones, {trackId()}));
}

int32_t RailIcon::trackId() const {
    return _modal ? Helpers::ToInt32(_modal->setting(DesignerLevels::trackKey)) : LevelIcon::trackId();
}

Text RailIcon::dialogKey() const {
    return _modal ? Convert::text(_modal->setting(DesignerLevels::progressDialogKey)) : LevelIcon::dialogKey();
}

std::shared_ptr<RewardMilestoneClaimAnimation> RailIcon::claimLevel(const TypeRowPtr& target) {
    if (!_modal) return LevelIcon::claimLevel(target);
    return RewardMilestoneClaimAnimation::Claim<RewardMilestoneClaimAnimation1>(trackId(), target, _op.get(), *_modal);
}

void RailIcon::playAnimation() {
    _listener.disconnect();
    if (!_modal || !_modal->listenersPaused()) return LevelIcon::playAnimation();
    _listener = _modal->afterListenerPauseRelease.add(this, &RailIcon::playAnimation);
}
