#pragma once

#include "features/passes/track/reward_milestones.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class Image;
class Label;
class LiveOperation;
class MLDisplay;
class ScrollView;

// One level on the bar of a season's style points: still to come, ready to be claimed here, or past.
class ChickletProgressBarMilestone : public MonoChicklet {
    REGISTERED_CLASS
public:
    class StateUpcoming : public MonoState {};
    class StateClaim : public MonoState {};
    class StatePast : public MonoState {};

    void setup(TypeRowPtr milestoneTarget, RewardMilestonesPtr milestone);  // no target: it is where the bar begins
    void determineState();
    void tapClaim();
    void tapInfo();
    void tapMilestone() {}  // takes a tap that is meant for nothing behind it

private:
    // Authored; each may be left out.
    Ref<Object> _infoButton;
    Ref<Label> _targetText;
    Ref<MLDisplay> _payout;
    Ref<Button> _claimButton;

    TypeRowPtr _rewardMilestoneTarget;
    RewardMilestonesPtr _milestone;
};

// That bar, with a marker where the player stands. Its levels stand in the template, equally far apart.
class SharedDesignerPointsProgress : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedDesignerPointsProgress* Make(LiveOperation* op, const Map& dict);
    void setupInfo(LiveOperation* op, const Map& dict);  // `dict` names the track; once for each operation

private:
    // Authored.
    Ref<Object> _progressTray, _avatar;
    Ref<Image> _fillImage;
    Ref<ScrollView> _rect;
    Ref<Label> _pointsText;

    Ref<LiveOperation> _op;
    RewardMilestonesPtr _milestone;
};
