#pragma once

#include "framework/states/mono_state_machine.hpp"

class ChickletProgressionMilestone;
class Image;
class MonoTray2;
class RewardMilestones;

// The bar of one chapter, with a bookmark for each reward of the chapter's track. They stand at equal distances
// whatever their targets, and one counts as reached when the ink has come to its place.
class SharedProgressionChapterProgress : public MonoStateMachine {
    REGISTERED_CLASS
public:
    using Markers = std::vector<Ref<ChickletProgressionMilestone>>;

    void initMilestones(int32_t storyId, std::shared_ptr<RewardMilestones> progressMilestones);
    const Markers& setupMilestones(int32_t chapter);  // 0 leaves the fill as it is
    void clearMilestoneChicklets();                   // before another chapter

    void setProgressBar(int32_t chapter);
    void setBookMarkProgress();  // by the fill

    Ref<Image> progressBarFill;

private:
    Ref<MonoTray2> trayMilestones;  // as wide as the fill

    std::shared_ptr<RewardMilestones> activeChapterRewardMilestone;
    Markers milestoneChicklets;
    int32_t craftingParentId = 0;
};
