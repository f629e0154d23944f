#include "features/passes/panels/shared_liveop_progress_panel_v2.hpp"

#include "common/audio/sound_player.hpp"
#include "common/game/screens.hpp"
#include "engine/layout/layout.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/passes/panels/shared_progress_manager_v2.hpp"
#include "features/passes/targets/chicklet_premium_milestone_target_v2.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "fx/tween/flight_paths.hpp"

using PanelV2 = SharedLiveopProgressPanelV2;

const ClassInfo PanelV2::info("SharedLiveopProgressPanelV2", &MonoChicklet::info, makes<PanelV2>(),
                              {field("_grid2", &PanelV2::_grid2),
                               field("_gridBackground", &PanelV2::_gridBackground),
                               field("_backgroundParent", &PanelV2::_backgroundParent),
                               field("_manager", &PanelV2::_manager),
                               field("_itemTemplate", &PanelV2::_itemTemplate),
                               field("_tierUpTemplate", &PanelV2::_tierUpTemplate),
                               field("_tierInfos", &PanelV2::_tierInfos),
                               field("_sharedNextTierObject", &PanelV2::_sharedNextTierObject),
                               field("_animationBlocker", &PanelV2::_animationBlocker),
                               field("_scrollRect", &PanelV2::_scrollRect),
                               field("_backgroundCanvas", &PanelV2::_backgroundCanvas),
                               field("_wiperCanvas", &PanelV2::_wiperCanvas),
                               field("_godRaysCanvas", &PanelV2::_godRaysCanvas),
                               field("_rankUpTitleCanvas", &PanelV2::_rankUpTitleCanvas),
                               field("_tempTierIcon", &PanelV2::_tempTierIcon),
                               field("_tierIconStart", &PanelV2::_tierIconStart),
                               field("_wiperStart", &PanelV2::_wiperStart),
                               field("_wiperEnd", &PanelV2::_wiperEnd),
                               field("_glint1", &PanelV2::_glint1),
                               field("_glint2", &PanelV2::_glint2),
                               field("_rankUpTitleTransformStart", &PanelV2::_rankUpTitleTransformStart),
                               field("_rankUpTitleTransformTarget", &PanelV2::_rankUpTitleTransformTarget),
                               field("_popCircles", &PanelV2::_popCircles),
                               field("_unlockSmoke", &PanelV2::_unlockSmoke),
                               field("_nextTierIconTweenToCentreAudio", &PanelV2::_nextTierIconTweenToCentreAudio),
                               field("_nextTierIconTweenToRankAudio", &PanelV2::_nextTierIconTweenToRankAudio),
                               field("_scaleCurve", &PanelV2::_scaleCurve),
                               field("_rankUpTitleYCurve", &PanelV2::_rankUpTitleYCurve),
                               field("_rankToTargetCurve", &PanelV2::_rankToTargetCurve),
                               field("_trayTweenDuration", &PanelV2::_trayTweenDuration),
                               field("_iconTweenCentreDuration", &PanelV2::_iconTweenCentreDuration),
                               field("_wiperInterval", &PanelV2::_wiperInterval),
                               field("_wiperMoveDuration", &PanelV2::_wiperMoveDuration),
                               field("_wiperFadeDuration", &PanelV2::_wiperFadeDuration),
                               field("_burstInterval", &PanelV2::_burstInterval),
                               field("_godRaysCanvasFadeDuration", &PanelV2::_godRaysCanvasFadeDuration),
                               field("_flashWhiteDuration", &PanelV2::_flashWhiteDuration),
                               field("_iconScaleUpSize", &PanelV2::_iconScaleUpSize),
                               field("_iconScaleUpDuration", &PanelV2::_iconScaleUpDuration),
                               field("_iconScaleDownDuration", &PanelV2::_iconScaleDownDuration),
                               field("_effectInterval", &PanelV2::_effectInterval),
                               field("_rankUpTitleFadeIn", &PanelV2::_rankUpTitleFadeIn),
                               field("_rankUpTitleTweenDuration", &PanelV2::_rankUpTitleTweenDuration),
                               field("_sparkleInterval1", &PanelV2::_sparkleInterval1),
                               field("_sparkleInterval2", &PanelV2::_sparkleInterval2),
                               field("_sparkleScaleDuration", &PanelV2::_sparkleScaleDuration),
                               field("_rankToTargetDuration", &PanelV2::_rankToTargetDuration),
                               field("_rankToTargetScaleUp", &PanelV2::_rankToTargetScaleUp),
                               field("_rankToTargetScaleUpDuration", &PanelV2::_rankToTargetScaleUpDuration),
                               field("_rankToTargetScaleInterval", &PanelV2::_rankToTargetScaleInterval),
                               field("_rankToTargetScaleDown", &PanelV2::_rankToTargetScaleDown),
                               field("_rankToTargetScaleDownDuration", &PanelV2::_rankToTargetScaleDownDuration),
                               field("_rankToTargetSwapInterval", &PanelV2::_rankToTargetSwapInterval),
                               field("_backgroundFadeInDuration", &PanelV2::_backgroundFadeInDuration),
                               field("_scaleAndFadeInPoint", &PanelV2::_scaleAndFadeInPoint),
                               field("_scaleUpInterval", &PanelV2::_scaleUpInterval)});

// Building

void PanelV2::resetFinalClaimAnimation() {
    Object& medal = _sharedNextTierObject->object();
    medal.setParent(_backgroundParent.get());
    medal.setActive(false);
    _wiperCanvas->object().setWorldPosition(_wiperStart->worldPosition());
    _rankUpTitleCanvas->object().setWorldPosition(_rankUpTitleTransformStart->worldPosition());
    for (CanvasGroup* hidden : {_wiperCanvas.get(), _godRaysCanvas.get(), _rankUpTitleCanvas.get()})
        hidden->setAlpha(0);
    for (Object* glint : {_glint1.get(), _glint2.get()}) glint->setScale(0);
    Object& icon = _tempTierIcon->object();
    icon.setActive(false);
    icon.setWorldPosition(_tierIconStart->worldPosition());
    icon.setScale(1);
}

void PanelV2::resetBackGround() {
    _gridBackground->object().setParent(_backgroundParent.get());
    _gridBackground->clear();
}

void PanelV2::clearMilestones() {
    _grid2->object().destroyChildren();
    _listChicklets.clear();
}

void PanelV2::setRewardInfo(const EventTiers& tiers, int32_t tier, int32_t activeTier) {
    _tiers = tiers;
    _rewardTier = tier;
    _currentActiveTier = activeTier;
    _activeTiersCompleted = tiers.completed();
    _rewardMilestonesFree = tiers.free(tier);
    _rewardMilestonesPaid = tiers.paid(tier);
}

void PanelV2::addMilestone(size_t milestoneIndex) {
    _grid2->setChickletPrefabDefault(_itemTemplate);
    _grid2->addDefaultChicklet<ChickletPremiumMilestoneTargetV2>([&](ChickletPremiumMilestoneTargetV2& step) {
        step.init(*this, *_tiers, milestoneIndex, _rewardTier, _currentActiveTier);
        _listChicklets.emplace_back(&step);
    });
}

void PanelV2::setNextTier(int32_t tier) {
    if (tier != 0 && tier != 1) return;
    _grid2->setChickletPrefabDefault(_tierUpTemplate);
    Object& medal = _sharedNextTierObject->object();
    medal.setParent(_grid2->addDefaultChicklet());
    medal.setLocalPosition({});
    medal.setActive(true);
    _sharedNextTierObject->resetStateTransforms();
    _sharedNextTierObject->setTierState(tier);
    _sharedNextTierObject->burstCanvasGroup().setAlpha(1);
    _sharedNextTierObject->rootCanvasGroup().setAlpha(1);
}

size_t PanelV2::getTotalPassed(const RewardMilestones& track) const {
    if (_rewardTier != _currentActiveTier) return _rewardTier > _currentActiveTier ? 0 : track.milestones().size();
    auto progress = static_cast<int32_t>(track.currentProgress());
    return static_cast<size_t>(
        std::ranges::count_if(track.milestones(), [=](const Milestone* step) { return step->target() <= progress; }));
}

void PanelV2::setBackground() {
    Object& cloth = _gridBackground->object();
    cloth.setParent(&_grid2->object());
    cloth.toBack();
    cloth.setAnchoredPosition({});
    _gridBackground->clear();
    size_t tiles = std::max(getTotalPassed(*_rewardMilestonesFree), getTotalPassed(*_rewardMilestonesPaid));
    while (tiles-- > 0) _gridBackground->addDefaultChicklet();
}

void PanelV2::setTierInfo() {
    int32_t tier = 0;
    for (Ref<Object>& explanation : _tierInfos) {
        explanation->setActive(tier > _currentActiveTier && tier == _rewardTier);
        ++tier;
    }
}

void PanelV2::scrollToCurrent(bool forceScroll) {
    if ((!running() && !forceScroll) || _listChicklets.empty() || _animationStarted) return;
    nextFrame([this] {
        size_t passed = std::clamp<size_t>(getTotalPassed(*_rewardMilestonesFree), 1, _listChicklets.size());
        _scrollRect->scrollTo(_listChicklets[passed - 1]->object(), 1);
    });
}

// Claims

void PanelV2::setChickletLoadingStates(int32_t amountClaimed) {
    for (auto& step : _listChicklets) step->setLoadingState(amountClaimed);
}
void PanelV2::determineChickletStates() {
    for (auto& step : _listChicklets) step->determineState();
}
void PanelV2::updateLoopingMilestones() {
    determineChickletStates();
    if (!_listChicklets.empty()) _listChicklets.back()->updateLoopingMilestoneCount();
}

void PanelV2::afterClaim() {
    if (_animationStarted) return;
    setAnimationBlocker(false);
    bool claimedAll = _rewardMilestonesFree->claimedAllMilestones() || _rewardMilestonesPaid->claimedAllMilestones();
    if (std::exchange(_activeTiersCompleted, _tiers->completed()) == _tiers->completed() || !claimedAll) return;
    if (_currentActiveTier >= _tiers->count() - 1) return finishEvent();
    startTierCompleteAnimation();
}

// He sees first that all of it is ticked.
void PanelV2::finishEvent() {
    constexpr double look = 1.2;
    setAnimationBlocker(true);
    Sequence(this).wait(look).call(MonoModal::CloseAll);
}

// The new tier's arrival

Sequence PanelV2::startTierCompleteAnimation() {
    _animationStarted = true;
    setAnimationBlocker(true);
    _tempTierIcon->setSprite(_sharedNextTierObject->tierImage().sprite());
    _godRaysCanvas->object().setWorldPosition(_tierIconStart->worldPosition());
    _scrollRect->stop();
    _scrollRect->setMovement(ScrollView::Movement::Free);
    Object& medal = _sharedNextTierObject->object();
    medal.setParent(_tierIconStart->parent(), Placement::KeepWorld);  // out of the row's mask
    medal.toBack();

    Object& tray = _grid2->object();
    Sequence all(this);
    all.append(tween::moveXTo(tray, -(tray.width() + 4000), _trayTweenDuration).ease(Ease::InOutCubic))
        .call([this] { _backgroundCanvas->setAlpha(0); })
        .insert(
            0.1,
            tween::moveWorldTo(medal, _tierIconStart->worldPosition(), _iconTweenCentreDuration).ease(Ease::InOutCubic))
        .insertCall(0.1, [this] { SoundPlayer::PlaySoundClip(_nextTierIconTweenToCentreAudio); })
        .insert(_wiperInterval, rankUp());
    return all.onComplete([this] { slideIn(); });
}

Sequence PanelV2::rankUp() {
    return Sequence(this)
        .call([this] { _wiperCanvas->setAlpha(1); })
        .append(tween::moveWorldTo(_wiperCanvas->object(), _wiperEnd->worldPosition(), _wiperMoveDuration)
                    .ease(Ease::InOutSine))
        .append(tween::fadeTo(_wiperCanvas, 0, _wiperFadeDuration))
        .insert(_burstInterval, burst());
}

Sequence PanelV2::burst() {
    Object& icon = _tempTierIcon->object();
    return Sequence(this)
        .call([this] {
            _sharedNextTierObject->object().setActive(false);
            _tempTierIcon->object().setActive(true);
            _godRaysCanvas->setAlpha(1);
            tween::fadeTo(_godRaysCanvas, 0, _godRaysCanvasFadeDuration).ease(Ease::Linear);
            tween::flash(_tempTierIcon, _flashWhiteDuration);
        })
        .append(tween::scaleTo(icon, _iconScaleUpSize, _iconScaleUpDuration).ease(_scaleCurve))
        .append(tween::scaleTo(icon, 1, _iconScaleDownDuration).ease(_scaleCurve))
        .insert(_effectInterval, effects())
        .append(flight());
}

Sequence PanelV2::effects() {
    Object& title = _rankUpTitleCanvas->object();
    Sequence all(this);
    all.call([this] { _popCircles->playCustom(PopCircleKey, false); })
        .append(tween::fadeTo(_rankUpTitleCanvas, 1, _rankUpTitleFadeIn).ease(Ease::Linear))
        .join(tween::moveWorldTo(title, _rankUpTitleTransformTarget->worldPosition(), _rankUpTitleTweenDuration)
                  .ease(_rankUpTitleYCurve));
    for (auto [glint, at] : {std::pair(_glint1.get(), _sparkleInterval1), std::pair(_glint2.get(), _sparkleInterval2)})
        all.insert(at, tween::scaleTo(glint, 1, _sparkleScaleDuration).loops(2, Loop::Yoyo));
    return all;
}

Sequence PanelV2::flight() {
    Object& icon = _tempTierIcon->object();
    Ref<Object> button = _manager->getTierTransform(static_cast<size_t>(_rewardTier + 1));
    Sequence all(this);
    all.call([this] { SoundPlayer::PlaySoundClip(_nextTierIconTweenToRankAudio); });
    return ABAnimation::Anim_ArcUp(all, icon, button.get(), _rankToTargetDuration)
        .insert(0, tween::scaleTo(icon, _rankToTargetScaleUp, _rankToTargetScaleUpDuration))
        .insert(0, tween::fadeTo(_rankUpTitleCanvas, 0, _rankUpTitleFadeIn).ease(Ease::Linear))
        .insert(_rankToTargetScaleInterval,
                tween::scaleTo(icon, _rankToTargetScaleDown, _rankToTargetScaleDownDuration))
        .insertCall(_rankToTargetSwapInterval,
                    [this, button] {
                        if (button) _unlockSmoke->object().setWorldPosition(button->worldPosition());
                        _unlockSmoke->playCustom(SmokeIntro, false);
                    })
        .ease(_rankToTargetCurve);
}

void PanelV2::swapTier() {
    _manager->updateTierState();
    for (auto& step : _listChicklets) {
        step->progressParentCanvas().setAlpha(0);
        step->setRewardScaleZero();
    }
    _sharedNextTierObject->rootCanvasGroup().setAlpha(0);
}

void PanelV2::slideIn() {
    swapTier();
    _grid2->object().setAnchoredPosition({});
    _scrollRect->setMovement(ScrollView::Movement::Elastic);
    Sequence all(this);
    all.append(tween::fadeTo(_backgroundCanvas, 1, _backgroundFadeInDuration).ease(Ease::InOutCubic))
        .insert(_scaleAndFadeInPoint + 0.25, tween::fadeTo(_sharedNextTierObject->rootCanvasGroup(), 1, 0.25));
    double at = _scaleAndFadeInPoint;
    for (auto& step : _listChicklets) {
        all.insert(_scaleAndFadeInPoint, tween::fadeTo(step->progressParentCanvas(), 1, 0.25))
            .insert(at, step->scaleUp());
        at += _scaleUpInterval;
    }
    all.onComplete([this] {
        setAnimationBlocker(false);
        _animationStarted = false;
        scrollToCurrent(false);
        for (auto& step : _listChicklets) step->startLoopingAnimations();
    });
}
