#pragma once

#include "features/passes/widgets/track_displays.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Label;

// The rail of the Story Pass at one step: the bar that leads up to it, or its number. A template holds either or both.
class ChickletBPProgressBarV2 : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(RewardMilestonesPtr track, const Milestone& milestone, bool targetIcon);
    void firstChickletInit(RewardMilestonesPtr track, const Milestone& milestone, float width);  // a longer bar
    void detectState();
    void setTargetIconOrBackground(bool target);
    const Milestone* milestone() const { return _milestone; }

private:
    class StateFuture;
    class StatePast : public MonoState {};

    // Authored.
    Ref<RewardMilestoneProgressBar> _progress;
    std::vector<Ref<Label>> _counts;
    Ref<Object> _targetIcon, _background;

    RewardMilestonesPtr _rewardMilestones;
    const Milestone* _milestone = nullptr;
};

// Such a bar and nothing else.
class ChickletBingoPassProgressBar : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(RewardMilestonesPtr track, const Milestone& milestone);

private:
    Ref<RewardMilestoneProgressBar> _progress;
};
