#pragma once

#include <map>

#include "engine/motion/sequence.hpp"
#include "engine/template/template.hpp"
#include "features/passes/targets/chicklet_premium_milestone_target.hpp"
#include "fx/tween/named_eases.hpp"

class ChickletProgressArea2;
class MonoTray2;
class ScrollView;
class SharedProgressManager3;

// The rewards of an event with a single track, as a row that scrolls, with one bar before the next of them. It places
// and moves; which track it shows and what the tier buttons do is its manager's business. After a round it replays how
// far the player has come. An `amount` that is none is the player's own.
class SharedLiveopProgressPanel3 : public MonoChicklet {
    REGISTERED_CLASS
public:
    using Amount = std::optional<int32_t>;

    void init(int32_t rewardMilestoneId);
    void addMilestone(const TypeRowPtr& row, const ChickletPremiumMilestoneTarget::Standing& standing);
    void setProgressArea(Amount amount, bool fill);
    void setActiveMilestonePadding(Amount amount);
    void setUpOverlay(Amount amount);
    int32_t getCurrentAmount(Amount amount) const { return amount.value_or(_rewardMilestones->getItemCount()); }
    ChickletProgressArea2* currentProgressArea() const { return _currentProgressArea.get(); }

    // Where the row stands.
    int32_t getTrayPosition(int32_t milestoneIndex, Amount customAmount = {}) const;
    Tween setTrayPosition(int32_t amount, double speed, bool custom);
    float lastSetPosition() const { return _lastSetPosition; }
    Object& milestoneGridRect() const { return *_milestoneGridRect; }
    void setTrayOffPosition(float x);
    void setTrayUnrestricted();

    // The replay.
    void setCurrentProgressbarValue(int32_t amount);
    void setTargetVisibilities(int32_t amountPrior);
    Sequence animatePanel();
    Sequence animateContentPanel(float x);
    Sequence animatemascot();
    void resetmascot(float x);
    // With `rewardsUnlocked` 1 the last target is left for `tryUnlockCurrent`. None when no target is reached.
    std::optional<Sequence> animateMilestoneTargets(int32_t amountPrior, int32_t amountCurrent, double delay,
                                                    int32_t rewardsUnlocked);
    Sequence animateProgressFill();
    void tryUnlockCurrent();
    void resetCurrentProgressBar(double speed);
    void resetOverlay(double speed);
    void resetAllTargetPadding(double speed);

private:
    void onEnabled() override;
    void updateNavRect();
    float withinEnds(float x) const;
    ChickletPremiumMilestoneTarget* itemOf(const Milestone* milestone) const;

    // Authored.
    Ref<MonoTray2> _grid2;
    Ref<Object> _milestoneGridRect, _panel, _mascot;
    Ref<ScrollView> _navRect;
    Ref<SharedProgressManager3> _manager;
    int32_t _startingPoint = -960, _chickletWidth = 244;
    TemplateRef _areaTemplate, _itemTemplate;
    Ref<CanvasGroup> _activeOverlay, _activeOverlayStart;
    float _mascotTweenPosition = 30;
    AnimationEase _easeInOut = AnimationEase::EaseInOut1;

    RewardMilestonesPtr _rewardMilestones;
    std::map<int32_t, Ref<ChickletProgressArea2>> _progressAreaList;  // both by target
    std::map<int32_t, Ref<ChickletPremiumMilestoneTarget>> _milestoneTargetList;
    Ref<ChickletProgressArea2> _currentProgressArea;
    float _lastSetPosition = 0;
    ScopedConnection _scrolling;
};
