#pragma once

#include "features/liveops/kinds/bingo_room_operation.hpp"
#include "features/passes/track/reward_milestones.hpp"

// An event: for its time the cards of some rooms hold an item of its own, and a track of rewards counts these. A tiered
// one has a free and a paid track for each tier, which are played one after the other. An operation whose data names no
// row of "lo_reward_milestones" has no track: then nothing about one may be asked.
class RewardMilestonesLiveOperation : public LiveOperationBingoRoom {
    REGISTERED_CLASS
public:
    static constexpr std::string_view PremiumMilestoneDataKey = "premium_milestone_id";
    static constexpr std::string_view MilestoneTierColumn = "tiers_completed";
    static constexpr std::string_view MilestoneFreeKey = "milestones_free", MilestonePaidKey = "milestones_paid";

    void init(ScheduledItem& item, Registry& registry) override;
    void prepare() override;
    void changePlayer() override;

    const TypeRowPtr& loRewardMilestone() const { return _liveOpTypeRow; }
    int32_t loginId() const { return _loginId; }
    int32_t currencyId() const { return _currencyId; }  // that its counters show

    // Its track.
    const RewardMilestonesPtr& rewardMilestones() const { return _rewardMilestone; }
    const TypeRowPtr& rewardMilestoneType() const { return _rewardMilestone->type(); }
    const TabulonRowPtr& rewardMilestoneRow() const { return _rewardMilestone->rewardMilestoneRow(); }
    Event<TabulonRow*> onRowUpdate;  // of that row
    const TabulonMLPtr& progressML() const { return _rewardMilestone->progressML(); }
    const std::vector<TypeRowPtr>& targets() const { return _targets; }
    int32_t finalTarget() const { return _rewardMilestone->finalTarget(); }
    int32_t lastClaimedTarget() const { return _rewardMilestone->lastClaim(); }
    int32_t getPremiumItemCount() const { return _rewardMilestone->getItemCount(); }
    const Text& getMilestoneCollectionSprite() const { return _rewardMilestone->sprite(); }
    int32_t lastReachedTier(int32_t amount) const;  // five targets make a tier here, unlike on the track
    bool hasUpdate() const override;
    static bool AllFound();          // the event that runs pays for no more finds
    bool findsAreOfAnother() const;  // those that the player has now

    // Its tiers.
    bool isTieredPremiumMilestone() const { return data().has(PremiumMilestoneDataKey); }
    int32_t getPremiumMilestoneId() const;
    int32_t getCurrentTierAmount() const;  // the progress of the tier that is played, or of the last one

    // Its item.
    void preload() override;
    Text collectableIcon() const override { return _collectableArt; }
    Text getBingoRoomIcon(int32_t bingoRoomId) const override;
    Text getBingoRoomMaxItems(int32_t bingoRoomId) const override;

protected:
    void setupDisplayContent() override;
    void createAlert() override;
    virtual void onUpdate(TabulonRow* row) { onRowUpdate(row); }

private:
    void followTrack();
    void reset();
    const BingoRoomSettings* room(int32_t id) const;

    RewardMilestonesPtr _rewardMilestone;
    ScopedConnection _followingRow;
    TickingTimer _endOfRound;
    std::vector<TypeRowPtr> _targets;
    Text _collectableArt;
    int32_t _loginId = 0, _currencyId = 25;
};

namespace Helpers {
// The event of the round that is being played, if it is of this kind.
RewardMilestonesLiveOperation* FindRewardMilestonesLiveOps();
// Asks the server to write to the player when he has been away from that event for long.
void setInactiveNotif();
}  // namespace Helpers
