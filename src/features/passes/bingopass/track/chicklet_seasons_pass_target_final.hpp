#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "framework/pools/mono_poolable.hpp"

class MLDisplay;
class PolishingImageFill;
class PolishingTextTween;

// The prize after the last step of the Story Pass, which comes again for every so many points. Its bar shows the way
// to the next time, and a tap claims all that are due.
class ChickletSeasonsPassTargetFinal : public MonoPoolable {
    REGISTERED_CLASS
public:
    void init(RewardMilestonesPtr track, const Milestone& milestone);
    void tap();
    void refreshFinalMissionState();

private:
    class StatePooled : public MonoState {};
    class StateFirst : public MonoState {};  // it has never been reached
    class StatePending : public MonoState {};
    class StateClaimable;
    class StateClaiming : public MonoState {};

    void didEnterPool() override;
    void handleMilestoneProgress();
    void setupDisplay();

    // Authored.
    TextLocalized _textDescription;
    Ref<PolishingTextTween> _progressText;
    Ref<PolishingImageFill> _progressBar;
    Ref<MLDisplay> _mlDisplay;
    Ref<Object> _content;
    SoundClipPtr _sfx;  // as the prize is handed over

    RewardMilestonesPtr _rewardMilestones;
    const Milestone* _milestone = nullptr;
    ScopedConnection _following;
};
