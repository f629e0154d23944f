#pragma once

#include "features/passes/track/reward_milestones.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class LiveOperation;
class MLDisplay;

// One level of a season of decorating: its picture, its name, and the points that it takes, with arrows to the others.
// Or the level that has just been reached, with what it has paid.
class ModalDesignerPointsTargetsInfo : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    struct Level {
        int32_t target;  // a row of "reward_milestone_targets"
        bool levelUp = false;
        Action claimCallback = {};  // comes once, with the claim or the close
        LiveOperation* op = nullptr;
        TabulonMLPtr payout = {};
    };
    static void Make(Level level, Step<ModalDesignerPointsTargetsInfo> initialization, const Text& prefabKey);

    void tapLeft();
    void tapRight();
    void tapClaim();
    void tapDesginerPoints();
    void close() override;

private:
    class StateDefault : public MonoState {};
    class StateLevelUp : public MonoState {};
    enum class Direction { Down, Up };

    void initialize(const Level& level);
    void setupMapping();
    void showTarget(const TypeRowPtr& target, const TabulonMLPtr& payout);
    TabulonMLPtr pointsFor(const TypeRow& target) const;
    TypeRowPtr getNext(Direction direction) const;
    void step(Direction direction);

    // Authored.
    Ref<Button> _buttonLeft, _buttonRight, _buttonClaim;
    Ref<MLDisplay> _payoutDisplay;
    std::vector<Ref<Object>> _levelIconList, _levelInfoList;  // the first of each is for no level

    RewardMilestonesPtr _milestone;
    TypeRowPtr _rewardMilestoneTarget;
    std::map<int32_t, size_t> _idToLevelMap;
    Action _claimCallback;
    Ref<LiveOperation> _op;
};
