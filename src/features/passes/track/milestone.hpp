#pragma once

#include <optional>

#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "net/pipeline/server_request.hpp"

class RewardMilestones;

// One target of a track, with what it pays. A looping one comes round again every `loopTarget`, up to `targetMax` if
// that is above 0; each of those values is one of its points. It must not outlive its track.
class Milestone {
public:
    enum class BasedOn { LastClaimed, CurrentProgress };

    Milestone(RewardMilestones& rewardMilestone, TypeRowPtr type);

    RewardMilestones& rewardMilestones() const { return *_rewardMilestones; }
    const TypeRowPtr& type() const { return _type; }  // of "reward_milestone_targets"
    int32_t target() const { return _target; }
    int32_t loopTarget() const { return _loopTarget; }
    int32_t targetMax() const { return _targetMax; }
    const TabulonMLPtr& payout() const;
    bool loops() const { return _loopTarget > 0; }

    // Its points around a value. These do not look at `targetMax`.
    int32_t basedOnValue(BasedOn basedOn) const;
    int32_t getClaimCountBeforeAndAt(int32_t givenProgress) const;
    std::optional<int32_t> getNextTarget(int32_t givenProgress) const;      // above it
    std::optional<int32_t> getPreviousTarget(int32_t givenProgress) const;  // at or below it
    int32_t getClaimCount(BasedOn basedOn) const { return getClaimCountBeforeAndAt(basedOnValue(basedOn)); }
    std::optional<int32_t> getNextTarget(BasedOn basedOn) const { return getNextTarget(basedOnValue(basedOn)); }
    std::optional<int32_t> getPreviousTarget(BasedOn basedOn) const { return getPreviousTarget(basedOnValue(basedOn)); }

    // The player's claims.
    int32_t getCurrentLoopTarget() const;  // the point after the last claim
    int32_t getReachedLoopTarget() const;  // the last point that he has come to; a claim up to it brings all before it
    float getCurrentLoopProgress(int32_t amount) const;
    bool hasMadeAllClaims() const;
    bool isClaimable() const;
    bool isClaimable(int32_t lastClaim, float progress) const;
    int32_t claim(ServerRequest::Callback afterClaim, bool convertItems = false) const;  // answers as its track's

    // The stretch of the track from the target before it to this one.
    int32_t totalTarget() const;
    int32_t totalAquired(int32_t amount) const;  // of the stretch that the amount lies in
    bool previousMilestoneReached(int32_t amount) const;
    float getProgressValue(int32_t amount) const;
    Text getProgressValueString(int32_t amount) const;   // "5/10"
    float getProgressValueSingle(int32_t amount) const;  // of the whole way to it

private:
    std::optional<int32_t> nextToClaim(int32_t lastClaim) const;

    RewardMilestones* _rewardMilestones;
    TypeRowPtr _type;
    int32_t _target, _loopTarget, _targetMax;
    mutable TabulonMLPtr _payout;  // most are never shown
};

// A free target beside the premium one at the same place.
struct PairedMilestone {
    const Milestone* basic = nullptr;
    const Milestone* premium = nullptr;
};
