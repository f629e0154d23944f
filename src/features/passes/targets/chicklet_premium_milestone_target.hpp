#pragma once

#include "common/localization/text_localized.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "framework/lists/mono_chicklet.hpp"

class CanvasGroup;
class Image;
class MLDisplay;
class SkeletonAnimationController;

// One reward in the row of an event that has a single track: locked until its third of the track is reached, then
// counting down, ready, and claimed. While its claim travels, its dialog answers nobody.
class ChickletPremiumMilestoneTarget : public MonoChicklet {
    REGISTERED_CLASS
public:
    class StateLocked : public MonoState {};
    class StateDisplay : public MonoState {};
    class StateDisplayNonClaim : public MonoState {};
    class StateReady : public MonoState {};
    class StateLoading : public MonoState {};
    class StateCollected : public MonoState {};

    struct Standing {
        int32_t current = 0;
        int32_t tier = 1;
        bool hasReached = true;  // that tier
        bool allowclaim = true;
    };
    void init(RewardMilestonesPtr track, const TypeRowPtr& milestoneTRow, const Standing& standing);
    void determineState();
    void updateValues(int32_t current);

    int32_t target() const { return _target; }
    bool claimed() const { return _milestones->lastClaim() >= _target; }
    bool reachedTier() const { return _reachedTier; }
    Object* overlayParent() const { return _overLayParent.get(); }

    void playUnlockAnimation();
    void animatePulse();
    void setNonVisible();
    void setToDisplayState() { toState<StateDisplayNonClaim>(); }
    // Makes a little room beside it, over so many seconds; with `setLeftPadding` on its left.
    void setPositionPadding(bool setLeftPadding, double seconds = 0);
    void resetPositionPadding(double seconds = 0);

    void tapClaim();

private:
    void onEnabled() override;
    void onDisabled() override;
    void setTargetText();
    void setReward();
    void setListeners();
    void resize(float width, float shift, double seconds);
    void resume();

    // Authored.
    float _startWidth = 224;
    float _passedAlpha = 0;  // what `setNonVisible` leaves of it, where a gap in the row would show
    TextLocalized _textToGo, _textReached;
    Ref<Label> _amountRequiredLocked;
    Ref<MLDisplay> _payout;
    Ref<Image> _collectionImage, _collectionImageLocked;  // both may be none
    Ref<Object> _baseParent, _overLayParent, _baseTransform, _lockFrame;
    Ref<CanvasGroup> _baseCanvasGroup;
    Ref<SkeletonAnimationController> _sequenceSprites;  // what bursts as the lock opens

    RewardMilestonesPtr _milestones;
    TypeRowPtr _milestoneTRow;
    int32_t _target = 0, _current = 0, _tier = 1;
    bool _reachedTier = false, _allowClaim = true;
    Action _resumeUpdate;
    ScopedConnection _claims;
};
