/*
 * Works out where the points of one target lie around a value, which of them the player can claim
 * next, and how full a bar towards it is. The points come from arithmetic on three numbers read
 * once from the row; the last claim and the progress are not kept here but asked of the track at
 * each call. The claim checks add the upper limit to that arithmetic in one private step. The
 * methods for the stretch walk the track's list and rely on its targets rising.
 */
#include "features/passes/track/milestone.hpp"

#include <algorithm>
#include <limits>

#include "features/passes/track/reward_milestones.hpp"

namespace {
float shareOf(int32_t part, int32_t whole) {
    return whole <= 0 ? 1 : std::clamp(static_cast<float>(part) / static_cast<float>(whole), 0.f, 1.f);
}
}  // namespace

// The numbers are read from the member because the parameter has been moved from by then, so
// `_type` must stay declared before them.
Milestone::Milestone(RewardMilestones& rewardMilestone, TypeRowPtr type)
    : _rewardMilestones(&rewardMilestone),
      _type(std::move(type)),
      _target(_type->getInt("target")),
      _loopTarget(_type->getInt("loop_target")),
      _targetMax(_type->getInt("target_max")) {}

const TabulonMLPtr& Milestone::payout() const {
    if (!_payout) _payout = _type->getZML("payout");
    return _payout;
}

// Its points

int32_t Milestone::basedOnValue(BasedOn basedOn) const {
    return _rewardMilestones->basedOnValue(basedOn);
}

// With a target of 100 and a step of 50, a value of 220 gives 120 / 50 + 1 = 3 points: 100, 150
// and 200.
int32_t Milestone::getClaimCountBeforeAndAt(int32_t givenProgress) const {
    if (givenProgress < _target) return 0;
    return loops() ? (givenProgress - _target) / _loopTarget + 1 : 1;
}

std::optional<int32_t> Milestone::getNextTarget(int32_t givenProgress) const {
    if (givenProgress < _target) return _target;
    if (!loops()) return {};
    // Worked out in 64 bits, so that a point beyond the int32_t range means no next point instead
    // of a wrapped number.
    int64_t next = _target + int64_t{getClaimCountBeforeAndAt(givenProgress)} * _loopTarget;
    if (next > std::numeric_limits<int32_t>::max()) return {};
    return static_cast<int32_t>(next);
}

std::optional<int32_t> Milestone::getPreviousTarget(int32_t givenProgress) const {
    if (givenProgress < _target) return {};
    return _target + (getClaimCountBeforeAndAt(givenProgress) - 1) * _loopTarget;
}

// The player's claims

int32_t Milestone::getCurrentLoopTarget() const {
    return _target + getClaimCount(BasedOn::LastClaimed) * _loopTarget;
}

int32_t Milestone::getReachedLoopTarget() const {
    return getPreviousTarget(BasedOn::CurrentProgress).value_or(_target);
}

float Milestone::getCurrentLoopProgress(int32_t amount) const {
    // Once a point is claimed, the bar covers the step after it: 150 claimed, 170 counted and a
    // step of 50 give 20 / 50 = 0.4. A claimed target that does not loop has a step of 0, which
    // shareOf turns into a full bar.
    std::optional<int32_t> claimed = getPreviousTarget(BasedOn::LastClaimed);
    return claimed ? shareOf(_rewardMilestones->getItemCount() - *claimed, _loopTarget) : getProgressValue(amount);
}

std::optional<int32_t> Milestone::nextToClaim(int32_t lastClaim) const {
    bool capped = _targetMax >= 1 && lastClaim >= _targetMax;
    return capped ? std::nullopt : getNextTarget(lastClaim);
}
bool Milestone::hasMadeAllClaims() const {
    return !nextToClaim(_rewardMilestones->lastClaim());
}
bool Milestone::isClaimable() const {
    return isClaimable(_rewardMilestones->lastClaim(), _rewardMilestones->currentProgress());
}
bool Milestone::isClaimable(int32_t lastClaim, float progress) const {
    std::optional<int32_t> next = nextToClaim(lastClaim);
    return next && progress >= static_cast<float>(*next);
}

int32_t Milestone::claim(ServerRequest::Callback afterClaim, bool convertItems) const {
    return _rewardMilestones->claim(getNextTarget(BasedOn::LastClaimed).value_or(0), std::move(afterClaim),
                                    convertItems);
}

// Its stretch

int32_t Milestone::totalTarget() const {
    int32_t before = 0;
    for (const Milestone* other : _rewardMilestones->milestones()) {
        if (other->_target >= _target) break;
        before = other->_target;
    }
    return _target - before;
}

int32_t Milestone::totalAquired(int32_t amount) const {
    int32_t before = 0;
    for (const Milestone* other : _rewardMilestones->milestones()) {
        if (other->_target > amount) return amount - before;
        before = other->_target;
    }
    return 0;
}

bool Milestone::previousMilestoneReached(int32_t amount) const {
    const Milestone* before = nullptr;
    for (const Milestone* other : _rewardMilestones->milestones()) {
        if (other->_target == _target) return !before || amount >= before->_target;
        before = other;
    }
    return false;
}

float Milestone::getProgressValue(int32_t amount) const {
    if (!previousMilestoneReached(amount)) return 0;
    // Both checks are needed, as totalAquired measures whichever stretch the amount lies in. With
    // targets 10 and 25, an amount of 18 gives 8 of 15.
    return amount >= _target ? 1 : shareOf(totalAquired(amount), totalTarget());
}

Text Milestone::getProgressValueString(int32_t amount) const {
    int32_t total = totalTarget();
    int32_t acquired = !previousMilestoneReached(amount) ? 0 : amount >= _target ? total : totalAquired(amount);
    return std::to_string(acquired) + "/" + std::to_string(total);
}

float Milestone::getProgressValueSingle(int32_t amount) const {
    return shareOf(amount, _target);
}
