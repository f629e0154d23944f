#pragma once

#include "engine/scene/component.hpp"
#include "features/passes/track/reward_milestones.hpp"

class PolishingImageFill;
class PolishingTextTween;

// Base of the small displays that show where the player stands on one track of rewards. An owner that plays an
// animation of its own on one pauses it meanwhile.
class RewardMilestoneDisplay : public Component {
    REGISTERED_CLASS
public:
    virtual void handleProgress() = 0;
    void updateData() { handleProgress(); }
    Action pause();  // until that is called; pauses add up
    void releasePause();

protected:
    enum class Listening { Never, Always };
    void bind(RewardMilestonesPtr rm, Listening listening);
    // From the target before to the next, both by the last claim or by the progress; none beyond the last target.
    struct Stretch {
        int32_t from, length;
    };
    std::optional<Stretch> stretch(Milestone::BasedOn on) const;
    int32_t finalTarget() const;  // the last milestone's next point; 0 when all is claimed

    RewardMilestonesPtr _rm;

private:
    void follow();

    int32_t _pauses = 0;
    bool _listening = false;
    ScopedConnection _progress, _claims;
};

// Such a display as a bar, for the whole track or for one of its milestones.
class RewardMilestoneProgressBar : public RewardMilestoneDisplay {
    REGISTERED_CLASS
public:
    enum class ProgressDisplay : uint8_t {
        None,
        MilestonesProgress,      // the whole way
        BasedOnLastClaim,        // towards the next target that is not claimed
        BasedOnCurrentProgress,  // towards the next that is not reached, or towards its own milestone
        MilestoneClaimed,        // full once its own milestone is
    };

    void process(const Value& data);  // "_reward_milestone", and maybe "_display"
    void init(int32_t rewardMilestonesTypeId, int32_t milestoneTypeId, bool listenForProgress);  // -1: no milestone
    void init(RewardMilestonesPtr rm, int32_t milestoneTypeId, bool listenForProgress);
    void handleProgress() override;

    void animateToFull(Action callback) { overrideFill(1, std::move(callback)); }
    void overrideFill(float fill, Action callback);
    void resetFill(Action callback);

private:
    float fill() const;
    float fillOfStretch(Milestone::BasedOn on) const;
    float fillOfOwnMilestone() const;

    Ref<PolishingImageFill> _fillBar;
    ProgressDisplay _progressDisplay = ProgressDisplay::None;
    const Milestone* _milestone = nullptr;
};

// Such a display as a number that counts.
class RewardMilestonePolishingTextTween : public RewardMilestoneDisplay {
    REGISTERED_CLASS
public:
    enum class ProgressDisplay : uint8_t {
        Progress,                  // "175 / 250", of the whole way
        BasedOnProgress,           // "75 / 150"
        ProgressPercent,           // a fraction of the whole way
        ProgressPercentMilestone,  // "50%"
        TargetNextMilestone,
        CountNextMilestone,  // the number of the next one, from 1
        BasedOnLastClaim,    // "75/150"
        CountMilestone,      // how many are reached
    };

    void process(const Value& data);
    void init(int32_t rewardMilestoneId, bool listenForChanges);
    void init(RewardMilestonesPtr rm, bool listenForChanges);
    void handleProgress() override;
    void overrideProgress(double progress, Action callback);
    PolishingTextTween* text() const { return _text.get(); }

private:
    void show(double value);
    void show(double value, const std::string& suffix);
    void showStretch(Milestone::BasedOn on, const char* slash);
    double percentOfMilestone(const Milestone& next) const;

    Ref<PolishingTextTween> _text;
    ProgressDisplay _progressDisplay = ProgressDisplay::Progress;
};
