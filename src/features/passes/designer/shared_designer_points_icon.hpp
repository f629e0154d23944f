#pragma once

#include "features/passes/track/reward_milestones.hpp"
#include "framework/states/mono_state_machine.hpp"

class LiveOperation;
class ModalVovudiVevov;
class RedDot;
class RewardMilestoneClaimAnimation;

// The button for the levels of a season of decorating. It opens their dialog, shows when one can be claimed, and claims
// and celebrates a level the moment it is reached.
class SharedDesignerPointsIcon : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateIdle : public MonoState {};
    class StateReady : public MonoState {};

    static SharedDesignerPointsIcon* Make(LiveOperation& op, const Map& dict = {});
    virtual void setup(LiveOperation& op, const Map& dict = {});  // `dict` is handed on to the dialog
    void tapPointsIcon();

protected:
    virtual int32_t trackId() const;
    virtual Text dialogKey() const;
    virtual std::shared_ptr<RewardMilestoneClaimAnimation> claimLevel(const TypeRowPtr& target);
    virtual void playAnimation();

    Ref<LiveOperation> _op;

private:
    void claimsBecameAvailable(const std::vector<TypeRowPtr>& targets);
    void determineState();

    Map _dict;
    RewardMilestonesPtr _milestone;
    std::shared_ptr<RewardMilestoneClaimAnimation> _animation;  // one at a time
    ScopedConnection _available, _claims;
};

// That button inside the season's dialog. It has a badge, and lets what that dialog celebrates go first.
class SharedDesignerPointsIcon1 : public SharedDesignerPointsIcon {
    REGISTERED_CLASS
public:
    static SharedDesignerPointsIcon1* Make(LiveOperation& op, const Map& dict = {});  // for the one that is open
    void setup(LiveOperation& op, const Map& dict = {}) override;

private:
    int32_t trackId() const override;
    Text dialogKey() const override;
    std::shared_ptr<RewardMilestoneClaimAnimation> claimLevel(const TypeRowPtr& target) override;
    void playAnimation() override;

    // Authored; without its dialog it goes by the season alone.
    Ref<ModalVovudiVevov> _modal;
    Ref<RedDot> _redDot;

    ScopedConnection _listener;  // waits for the end of the dialog's pause
};
