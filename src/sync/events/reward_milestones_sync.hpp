#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "sync/events/event_sync.hpp"

// Beside an EventSync: watches the tracks of rewards of the events that run when it starts, and knows whether one has
// something to claim. The tracks of live operations and passes are RewardMilestones.
class RewardMilestonesSync : public Component {
    REGISTERED_CLASS
public:
    struct RewardMilestoneInfo {
        TypeRowPtr current, next;  // the last target that was claimed, and the one after it; either may be none
        int32_t currentTarget = 0, nextTarget = 0;
        TabulonMLPtr progressML;
        float progressHumanPercent = 0, totalProgressHumanPercent = 0;
        Text progressHumanText, totalProgressHumanText;
    };
    static RewardMilestoneInfo Info(int32_t rewardMilestoneTypeId);

    struct Reward {
        TypeRowPtr reward;
        int32_t target;
        bool claimed;
    };
    // Up to the first loop that is not wholly claimed, and so many more.
    static std::vector<Reward> RewardList(int32_t rewardMilestoneTypeId, int32_t lookAheadLoops);

    class RewardMilestoneDispatcher : public Tracked {
    public:
        explicit RewardMilestoneDispatcher(int32_t rewardMilestoneId);
        Event<bool> onClaimedUpdated;

        bool isReadyForClaim() const { return Info(_rewardMilestoneId).progressHumanPercent >= 1; }
        void updateProgress(TabulonML&);
        void forceUpdate();
        void dispose() { _ml->dispose(); }

    private:
        friend class RewardMilestonesSync;
        int32_t _rewardMilestoneId;
        TabulonMLPtr _ml;
        bool _isReadyForClaim;
    };

    void gotEvents(const std::vector<EventSync::Event*>& events);
    // Answers when the dispatchers are built; with none for a track that has none.
    void getRewardMilestoneDispatcher(int32_t rewardMilestoneId,
                                      std::function<void(RewardMilestoneDispatcher*)> callback);
    bool getRewardMilestoneClaimable(int32_t rewardMilestoneId) const;
    void forceUpdateClaimed();

private:
    void onStarted() override;
    void onDestroyed() override;
    RewardMilestoneDispatcher* find(int32_t rewardMilestoneId) const;

    std::vector<std::shared_ptr<RewardMilestoneDispatcher>> _dispatchers;
    bool _gotRewards = false;
    std::vector<Action> _getDispatcher;
};
