/*
 * Spreads one marker for each milestone evenly along a bar and flags those that the fill has
 * reached. initMilestones must come first, because setupMilestones reads the track it stores
 * without a check. Flags are worked out from the fill at that moment, so setBookMarkProgress has
 * to follow each change of it.
 */
#include "features/progression/chapter/shared_progression_chapter_progress.hpp"

#include "engine/draw/image.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "features/progression/story/story.hpp"
#include "features/progression/widgets/chicklet_progression_milestone.hpp"
#include "framework/lists/mono_tray2.hpp"

using ChapterBar = SharedProgressionChapterProgress;

const ClassInfo ChapterBar::info("SharedProgressionChapterProgress", &MonoStateMachine::info, makes<ChapterBar>(),
                                 {field("progressBarFill", &ChapterBar::progressBarFill),
                                  field("trayMilestones", &ChapterBar::trayMilestones)});

void ChapterBar::initMilestones(int32_t storyId, std::shared_ptr<RewardMilestones> progressMilestones) {
    clearMilestoneChicklets();  // they point into the track before
    craftingParentId = storyId;
    activeChapterRewardMilestone = std::move(progressMilestones);
}

// Takes the milestones up to the upper target of the first one after 0; with none, no marker is
// made. Markers are added to those already there, so clear them before a second call.
const ChapterBar::Markers& ChapterBar::setupMilestones(int32_t chapter) {
    const Milestone* first = activeChapterRewardMilestone->getNextMilestone(0);
    RewardMilestones::Milestones milestones;
    if (first) milestones = activeChapterRewardMilestone->getMilestonesInRange(0, first->targetMax());

    for (size_t k = 1; const Milestone* milestone : milestones) {
        // Three milestones stand at 0.25, 0.5 and 0.75; the added 1 keeps the last off the end. On
        // a tray 400 wide that gives -100, 0 and 100 from the middle.
        float distance = static_cast<float>(k++) / static_cast<float>(milestones.size() + 1);
        trayMilestones->addDefaultChicklet<ChickletProgressionMilestone>([&](auto& marker) {
            marker.initChicklet(*milestone, distance);
            marker.object().setAnchoredPosition({(distance - 0.5f) * trayMilestones->object().width(), 0});
            milestoneChicklets.push_back(&marker);
        });
    }
    // The fill goes first, since the bookmarks are compared with it.
    if (chapter > 0) setProgressBar(chapter);
    setBookMarkProgress();
    return milestoneChicklets;
}

void ChapterBar::clearMilestoneChicklets() {
    trayMilestones->clear();
    milestoneChicklets.clear();
}

void ChapterBar::setProgressBar(int32_t chapter) {
    std::optional<Story> story = Story::find(craftingParentId);
    // A story that is not found empties the bar.
    progressBarFill->setFillAmount(story ? Story::inBar(story->share(chapter)) : 0);
}

void ChapterBar::setBookMarkProgress() {
    for (const auto& marker : milestoneChicklets)
        marker->setBookMark(marker->distance() <= progressBarFill->fillAmount());
}
