#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/curve.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/template/template.hpp"
#include "features/passes/targets/event_tiers.hpp"
#include "framework/lists/mono_chicklet.hpp"

class CanvasGroup;
class ChickletPremiumMilestoneTargetV2;
class Image;
class MonoTray2;
class ScrollView;
class SharedPremiumMilestoneTargetTier;
class SharedProgressManagerV2;
class SkeletonAnimationController;

// One tier of an event as a row of steps that scrolls, on a cloth that is lighter where the player has passed, with
// the next tier's medal at its end. When a claim completes the tier, that medal flies to its button and the row is
// built anew; after the last tier the event's dialog is left. Its manager builds it, step by step.
class SharedLiveopProgressPanelV2 : public MonoChicklet {
    REGISTERED_CLASS
public:
    static constexpr const char *PopCircleKey = "large", *SmokeIntro = "intro";

    // Building, in this order.
    void resetFinalClaimAnimation();
    void resetBackGround();
    void clearMilestones();
    void setRewardInfo(const EventTiers& tiers, int32_t tier, int32_t activeTier);
    void addMilestone(size_t milestoneIndex);
    void setNextTier(int32_t tier);
    void setBackground();
    void setTierInfo();
    void scrollToCurrent(bool forceScroll);

    // Around a claim.
    void setAnimationBlocker(bool set) { _animationBlocker->setActive(set); }
    bool isClaiming() const { return _animationBlocker->activeSelf(); }  // up to the new tier's arrival
    void onClaim(int32_t amountClaimed) { setChickletLoadingStates(amountClaimed); }
    void setChickletLoadingStates(int32_t amountClaimed);
    void determineChickletStates();
    void updateLoopingMilestones();
    void afterClaim();

    Sequence startTierCompleteAnimation();
    bool animationStarted() const { return _animationStarted; }

private:
    size_t getTotalPassed(const RewardMilestones& track) const;
    void finishEvent();
    Sequence rankUp();
    Sequence burst();
    Sequence effects();
    Sequence flight();
    void swapTier();
    void slideIn();

    // Authored: the row.
    Ref<MonoTray2> _grid2, _gridBackground;
    Ref<Object> _backgroundParent;  // where the cloth and the medal wait between two builds
    Ref<SharedProgressManagerV2> _manager;
    TemplateRef _itemTemplate, _tierUpTemplate;
    std::vector<Ref<Object>> _tierInfos;
    Ref<SharedPremiumMilestoneTargetTier> _sharedNextTierObject;
    Ref<Object> _animationBlocker;
    Ref<ScrollView> _scrollRect;

    // Authored: the new tier's arrival.
    Ref<CanvasGroup> _backgroundCanvas, _wiperCanvas, _godRaysCanvas, _rankUpTitleCanvas;
    Ref<Image> _tempTierIcon;
    Ref<Object> _tierIconStart, _wiperStart, _wiperEnd, _glint1, _glint2;
    Ref<Object> _rankUpTitleTransformStart, _rankUpTitleTransformTarget;
    Ref<SkeletonAnimationController> _popCircles, _unlockSmoke;
    SoundClipPtr _nextTierIconTweenToCentreAudio, _nextTierIconTweenToRankAudio;
    Curve _scaleCurve = Curve::straight(), _rankUpTitleYCurve = Curve::straight(),
          _rankToTargetCurve = Curve::straight();
    double _trayTweenDuration = 1.5, _iconTweenCentreDuration = 0.5;
    double _wiperInterval = 0, _wiperMoveDuration = 1, _wiperFadeDuration = 0.5;
    double _burstInterval = 0.15, _godRaysCanvasFadeDuration = 0.6, _flashWhiteDuration = 0.6;
    double _iconScaleUpDuration = 1.3, _iconScaleDownDuration = 1.3;
    double _effectInterval = 0.15, _rankUpTitleFadeIn = 0, _rankUpTitleTweenDuration = 0.6;
    double _sparkleInterval1 = 0.15, _sparkleInterval2 = 0.15, _sparkleScaleDuration = 0.15;
    double _rankToTargetDuration = 0.15, _rankToTargetScaleUpDuration = 0.45, _rankToTargetScaleInterval = 0.5;
    double _rankToTargetScaleDownDuration = 0.5, _rankToTargetSwapInterval = 0.475;
    double _backgroundFadeInDuration = 1, _scaleAndFadeInPoint = 0.45, _scaleUpInterval = 0.1;
    float _iconScaleUpSize = 1.3f, _rankToTargetScaleUp = 1.5f, _rankToTargetScaleDown = 0.5f;

    std::optional<EventTiers> _tiers;
    RewardMilestonesPtr _rewardMilestonesFree, _rewardMilestonesPaid;
    int32_t _rewardTier = 0, _currentActiveTier = 0;
    int32_t _activeTiersCompleted = 0;  // as last seen
    std::vector<Ref<ChickletPremiumMilestoneTargetV2>> _listChicklets;
    bool _animationStarted = false;
};
