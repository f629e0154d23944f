/*
 * Joins an event's type row, which lists a free and a paid track for each tier, with the player's
 * own row, which says how far he is and what he has bought. The constructor refuses an event
 * without tracks on both sides, and the lookups rely on that. Tier numbers out of range are
 * brought back into it.
 */
#include "features/passes/targets/event_tiers.hpp"

#include "common/base/conversions.hpp"
#include "common/settings/constants_passes.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"

namespace {
// With three ids, tier -1 gives the first and tier 5 the last. The negative is removed before the
// cast, which would make it huge, and an empty list would make size() - 1 wrap around.
RewardMilestonesPtr trackAt(const std::vector<int32_t>& ids, int32_t tier) {
    return RewardMilestones::GetRewardMilestones(ids[std::min(static_cast<size_t>(std::max(tier, 0)), ids.size() - 1)]);
}
std::span<const int32_t> tracksBefore(const std::vector<int32_t>& ids, int32_t tier) {
    // The limit is the size here, not the last index: of three ids, tier 0 gives none, tier 2 the
    // first two and tier 5 all three.
    return std::span(ids).first(std::min(static_cast<size_t>(std::max(tier, 0)), ids.size()));
}
}  // namespace

EventTiers::EventTiers(int32_t premiumMilestoneId)
    : _type(TypeSelect::Select("premium_milestone", premiumMilestoneId)) {
    if (_type) {
        _freeMilestoneIds = Helpers::ConvertToIntList(_type->getJsonList("milestones_free").value_or(List()));
        _paidMilestoneIds = Helpers::ConvertToIntList(_type->getJsonList("milestones_paid").value_or(List()));
    }
    // An unknown event leaves both lists empty and so ends here as well, before a row is created
    // for the player.
    if (_freeMilestoneIds.empty() || _paidMilestoneIds.empty())
        throw GameError("there is no event with tiers " + std::to_string(premiumMilestoneId));
    _row = Game::Me()->getRowSet("premium_milestone")->getOrCreate(premiumMilestoneId);
}

int32_t EventTiers::completed() const {
    return _row->getInt(Constants::PremiumMilestone::TiersCompleted);
}
bool EventTiers::bought() const {
    return _row->getInt(Constants::PremiumMilestone::CollectorEditionBought) > 0;
}

RewardMilestonesPtr EventTiers::free(int32_t tier) const {
    return trackAt(_freeMilestoneIds, tier);
}
RewardMilestonesPtr EventTiers::paid(int32_t tier) const {
    return trackAt(_paidMilestoneIds, tier);
}
std::span<const int32_t> EventTiers::freeBefore(int32_t tier) const {
    // The span looks into this object's list and must not outlive it.
    return tracksBefore(_freeMilestoneIds, tier);
}
std::span<const int32_t> EventTiers::paidBefore(int32_t tier) const {
    return tracksBefore(_paidMilestoneIds, tier);
}
