#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "features/passes/widgets/track_displays.hpp"

class Particles;

// The points towards the next step of the Story Pass, and that step's number. It moves only when it is told to, so that
// points count when they have landed; a step that is passed fills the bar, is cheered, and begins it anew.
class BingoPassHeader : public Component {
    REGISTERED_CLASS
public:
    Event<> onLevelUp;

    void init(RewardMilestonesPtr track);
    void handleMilestoneProgress();

private:
    void showPoints();
    void levelUp();

    // Authored.
    Ref<RewardMilestoneProgressBar> _passPointBar;
    Ref<PolishingTextTween> _passPointText;
    Ref<RewardMilestonePolishingTextTween> _passLevelText;
    Ref<Object> _levelUpBadge;
    Ref<Particles> _levelUpParticles;
    SoundClipPtr _levelUpSfx;

    RewardMilestonesPtr _track;
    int32_t _lastNext = 0, _lastTotal = 0;  // the target that is shown, or 0 after the last; and the way to it
    Sequence _levelUp;
};
