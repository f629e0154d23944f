#include "lobby/postgame/milestones/modal_post_game_premium_milestone_step2.hpp"

#include "common/base/conversions.hpp"
#include "common/settings/settings.hpp"
#include "engine/motion/fade.hpp"
#include "features/liveops/events/event_art.hpp"
#include "features/passes/panels/shared_progress_manager3.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

using TrackStep = ModalPostGamePremiumMilestoneStep2;

namespace {
const DialogSample onlyAfterAnEventsRound("post_game_event_*", nullptr);
}

const ClassInfo TrackStep::info(
    "ModalPostGamePremiumMilestoneStep2", &ModalPostGameStep::info, makes<TrackStep>(),
    {field("_mascotAnchor", &TrackStep::_mascotAnchor),
     field("_mascotAnchorPosition", &TrackStep::_mascotAnchorPosition), field("_dim", &TrackStep::_dim),
     field("_blocker", &TrackStep::_blocker), field("_baseCanvas", &TrackStep::_baseCanvas),
     field("_progressManager3", &TrackStep::_progressManager3), field("_trayOffPosition", &TrackStep::_trayOffPosition),
     field("_introDelay", &TrackStep::_introDelay), field("_endingDelay", &TrackStep::_endingDelay),
     field("_endingDelayUnlock", &TrackStep::_endingDelayUnlock),
     field("_milestoneUnlockDelay", &TrackStep::_milestoneUnlockDelay), field("_scrollDelay", &TrackStep::_scrollDelay),
     field("_fadeOutDuration", &TrackStep::_fadeOutDuration), field("_mascotPath", &TrackStep::_mascotPath)});

void TrackStep::Make(Step<TrackStep> initialization, const Text& prefabKey) {
    MonoModal::Make<TrackStep>(std::move(initialization), prefabKey);
}

void TrackStep::make() {
    ModalPostGameStep::make();
    _rewardMilestones =
        RewardMilestones::GetRewardMilestones(Helpers::ToInt32(data().value_or(Map())["reward_milestone_id"]));
    _amountTotal = _rewardMilestones->getItemCount();
    _amountPrior = std::exchange(*SharedProgressManager3::pieces, _amountTotal);  // the next round may follow at once
    if (_rewardMilestones->reachedAllMilestones(_amountPrior)) return close();

    showMascot();
    tween::fadeTo(_dim, 1, 0.5);
    _baseCanvas->setAlpha(1);
    _rewardsUnlocked = static_cast<int32_t>(std::ranges::count_if(_rewardMilestones->milestones(), [this](auto* step) {
        return _amountPrior < step->target() && step->target() <= _amountTotal;
    }));
    showProgress();
}

void TrackStep::showMascot() {
    constexpr int32_t showMascotSetting = 501;
    _mascotAnchor->setActive(Helpers::settingInt(showMascotSetting) == 1);
    if (_mascotPath.empty()) _mascotPath = EventArt::address(EventArt::GenericMascotPath, *data());
    EventArt::showMascot(_mascotPath, _mascotAnchor.get());
}

void TrackStep::showProgress() {
    _blocker->setActive(true);
    SharedProgressManager3::Options options{.allowClaim = false, .setupProgress = false};
    if (_rewardsUnlocked == 1) options.customValue = _amountPrior;
    _progressManager3->init(_rewardMilestones->id(), options);

    SharedLiveopProgressPanel3& panel = _progressManager3->panel();
    _progressManager3->setupProgressAreaCustom(_amountPrior);
    _progressManager3->setTrayPostition(_amountPrior, false, false, true).complete();
    panel.setTrayUnrestricted();
    _progressManager3->resetTrayPosition(_trayOffPosition);
    panel.resetmascot(_mascotAnchorPosition);
    panel.setTargetVisibilities(_amountPrior);
    _progressManager3->playIntroAnimation(_progressManager3->getContentPanelPosition(),
                                          whileAlive(this, [this] { playSequence(); }));
}

void TrackStep::playSequence() {
    if (_skipped) return;
    SharedLiveopProgressPanel3& panel = _progressManager3->panel();
    _playing = Sequence(this).wait(_introDelay);
    if (auto unlocks =
            panel.animateMilestoneTargets(_amountPrior, _amountTotal, _milestoneUnlockDelay, _rewardsUnlocked))
        _playing.append(*unlocks);
    if (_rewardsUnlocked > 1)
        _playing.wait(_scrollDelay).append(_progressManager3->setTrayPostition(_amountTotal, true, false, false));
    _playing.append(panel.animateProgressFill());
    if (_rewardsUnlocked == 1) _playing.call([&panel] { panel.tryUnlockCurrent(); });
    _playing.call([this] { finish(_rewardsUnlocked == 0 ? _endingDelay : _endingDelayUnlock); });
}

void TrackStep::finish(double wait) {
    _playing =
        Sequence(this).wait(wait).append(tween::fadeTo(_baseCanvas, 0, _fadeOutDuration)).call([this] { close(); });
}

void TrackStep::doSkip(Action callback) {
    _skipped = true;
    initCallBack(std::move(callback));
    _playing.kill();
    finish(0);
}
