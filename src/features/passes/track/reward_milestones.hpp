#pragma once

#include <unordered_map>

#include "data/live/row.hpp"
#include "data/ml/features/feature_link.hpp"
#include "features/passes/track/milestone.hpp"

using RewardMilestonesPtr = std::shared_ptr<RewardMilestones>;

enum class RewardMilestoneState { Claimable, Claimed, Locked };

// A track of rewards: one value that counts up, and targets along its way that pay. Events, passes and the bookmarks of
// chapters are all such tracks. It knows what the player has reached and claimed, and sends claims; it has no screen,
// and only the server's replies move the last claim.
class RewardMilestones : public MilestoneTrack {
public:
    using BasedOn = Milestone::BasedOn;
    using Milestones = std::vector<const Milestone*>;

    // The one that all screens share. Both throw GameError when "reward_milestones" has no such row.
    static RewardMilestonesPtr GetRewardMilestones(int32_t id);
    static void ClearCache();  // the next ones are read anew; who holds one keeps it
    // One of the caller's own, for whoever is signed in unless another is named.
    explicit RewardMilestones(int32_t id, TabulonObject* who = nullptr);
    RewardMilestones(const RewardMilestones&) = delete;
    void dispose();  // it follows the player no longer; a shared one goes on
    void disableDisposal() { _disableDisposal = true; }

    // In this order, with `onProgressUpdated` after the first.
    Event<const std::vector<TypeRowPtr>&> onClaimBecomeAvailable;  // the rows of those targets
    Event<> onLastClaimUpdated;
    Event<> onAvailabilityUpdated;
    Event<> onClaimStart;

    // What the tables say.
    int32_t id() const { return _type->id(); }
    const TypeRowPtr& type() const { return _type; }
    const TabulonMLPtr& reqML() const { return _reqML; }
    const TabulonMLPtr& progressML() const { return _progressML; }
    const Text& sprite() const { return _sprite; }
    const Map& displayContent() const { return _displayContent; }
    std::vector<Text> targetGroups() const;

    // Its targets, the lowest first. Who asks for the last one of a track that has none gets a GameError.
    const Milestones& milestones() const { return _milestones; }
    std::vector<TypeRowPtr> getMilestonesTypeRow() const;
    const TypeRowPtr& getMilestoneByIndex(size_t index) const;  // the last one at most
    const Milestone* getMilestone(int32_t typeId) const;
    int32_t getMilestoneIndex(int32_t typeId) const;  // or -1
    const Milestone* getMilestoneByTarget(int32_t target) const;
    const Milestone& getLastMilestone() const;
    int32_t finalTarget() const { return getLastMilestone().target(); }

    // Around a value: next is above it, previous at or below.
    const Milestone* getNextMilestone(int32_t givenProgress) const;
    const Milestone* getPreviousMilestone(int32_t giveProgress) const;
    std::optional<int32_t> getNextTarget(int32_t givenProgress) const;
    std::optional<int32_t> getPreviousTarget(int32_t givenProgress) const;
    const Milestone* getNextMilestone(BasedOn on) const { return getNextMilestone(basedOnValue(on)); }
    const Milestone* getPreviousMilestone(BasedOn on) const { return getPreviousMilestone(basedOnValue(on)); }
    std::optional<int32_t> getNextTarget(BasedOn on) const { return getNextTarget(basedOnValue(on)); }
    std::optional<int32_t> getPreviousTarget(BasedOn on) const { return getPreviousTarget(basedOnValue(on)); }
    Milestones milestonesUpcomingBeyond(int32_t givenProgress) const;
    // A looping one stands in these for each of its points. A point just one above the one before is passed over.
    Milestones getMilestonesInRange(int32_t minTarget, int32_t maxTarget) const;
    Milestones getMilestonesStartingFrom(int32_t givenProgress, size_t count) const;
    int32_t getCurrentMileStoneIndex(int32_t amount = -1) const;  // of the previous one, or 0; -1: the player's
    bool reachedAllMilestones(int32_t amount) const;
    int32_t lastReachedTier(int32_t amount) const;  // in thirds: 1 to 3, and 4 at the end

    // Where the player stands.
    const TabulonRowPtr& rewardMilestoneRow() const { return _rewardMilestoneRow; }
    bool isAvailable() const override;
    float currentProgress() const;
    int32_t getItemCount() const;  // the same, rounded
    int32_t lastClaim() const { return _rewardMilestoneRow->getInt("last_claim"); }
    int32_t basedOnValue(BasedOn basedOn) const;
    const Milestones& claimableMilestones() const { return _claimableMilestones; }
    size_t claimableCount() const override { return _claimableMilestones.size(); }
    RewardMilestoneState milestoneState(const Milestone& milestone) const;
    bool claimedAllMilestones() const { return lastClaim() == finalTarget(); }
    int32_t lastCompletedTier() const { return lastReachedTier(lastClaim()); }
    // 0 to 1 of a bar on which all targets lie equally far apart; the relative one also moves between them.
    enum class ProgressMode { PercentMilestoneRelative, PercentMilestone };
    float fill(ProgressMode fillMode) const;
    void updateClaimableList();
    void updateProgress();

    // Claims all that is open up to a target, of this track and of further ones. Unless the answer is `Sent` nothing
    // was sent, and nobody is called back.
    enum ClaimResult : int32_t {
        Sent = 1,
        NoTrack = -1,
        NotCounting = -2,
        Inactive = -3,
        AllClaimed = -4,
        NotReached = -5,
        RequirementUnmet = -6,
    };
    // Puts its own id at the front of the caller's list.
    ClaimResult claim(int32_t target, ServerRequest::Callback callback, bool convertItems = false,
                      std::vector<int32_t>* milestoneIds = nullptr);
    // Without a track at hand, and without events or a report: when the first one has a target to claim.
    static ClaimResult RewardMilestonesClaim(const std::vector<int32_t>& milestoneIds, int32_t target,
                                             ServerRequest::Callback callback, bool convertItems = false);
    static ClaimResult RewardMilestonesClaim(int32_t rewardMilestoneType, int32_t target,
                                             ServerRequest::Callback callback, bool convertItems = false);
    static int32_t GetLoopTarget(const TypeRow& data, int32_t lastClaim);

private:
    void createMilestoneList();
    void rowUpdated(TabulonRow*);
    const Milestone* nextMilestone(int32_t value, size_t& firstAbove) const;
    template <class Visit>
    void walk(int32_t from, Visit visit) const;

    Ref<TabulonObject> _who;
    TypeRowPtr _type;
    TabulonRowPtr _rewardMilestoneRow;
    TabulonMLPtr _reqML, _progressML;
    std::vector<Milestone> _store;
    Milestones _milestones, _looping, _claimableMilestones;
    std::unordered_map<int32_t, const Milestone*> _milestoneTypeIdMap;
    Text _sprite;
    Map _displayContent;
    int32_t _lastClaim = -1;  // as it was last seen
    bool _disableDisposal = false;
};
