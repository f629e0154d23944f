/*
 * Builds the alerts that tell how many track rewards wait to be claimed. The table at the top
 * turns an alert kind and its parameters into an object, whose constructor looks up tracks and
 * player row through follow and followRow and then calls updateCount. Those two lookups also
 * subscribe the alert to later changes. tabulateCount adds up the claimable rewards of the tracks
 * that the player's state opens; a track or row that was not found is null and adds nothing.
 */
#include "features/passes/track/track_alerts.hpp"

#include "common/base/conversions.hpp"
#include "common/settings/constants_passes.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "services/alerts/alert_manager.hpp"

namespace {
template <class Kind>
AlertPtr alertOfId(const List& parameters) {
    // A parameter that does not convert to a number becomes id 0.
    return std::make_shared<Kind>(Convert::integer32(parameters[0]).value_or(0));
}
const AlertKind trackAlerts[] = {
    {Constants::Alerts::AlertMilestones, alertOfId<AlertMilestones>},
    {Constants::Alerts::AlertPrestige, alertOfId<AlertPrestige>},
    {Constants::Alerts::AlertDesignerPass,
     [](const List&) -> AlertPtr { return std::make_shared<AlertDesignerPass>(); }},
};

int32_t waitingOn(const RewardMilestonesPtr& track) {
    return track ? static_cast<int32_t>(track->claimableCount()) : 0;
}
}  // namespace

RewardMilestonesPtr TrackAlert::follow(int32_t trackId) {
    // The type table is asked first, so an id without a row there gives null and never reaches
    // GetRewardMilestones.
    if (!TypeSelect::Select("reward_milestones", trackId)) return nullptr;
    RewardMilestonesPtr track = RewardMilestones::GetRewardMilestones(trackId);
    _listening.emplace_back(recountOn(track->onProgressUpdated));  // which a new last claim raises, too
    _listening.emplace_back(recountOn(track->onAvailabilityUpdated));
    return track;
}

TabulonRowPtr TrackAlert::followRow(std::string_view rowSet, int32_t key) {
    TabulonRowSet* rows = Game::Me() ? Game::Me()->getRowSet(rowSet) : nullptr;
    if (!rows) return nullptr;
    // The row is created if the player has none yet, so there is something to listen to before its
    // first values arrive.
    TabulonRowPtr row = rows->getOrCreate(key);
    _listening.emplace_back(recountOn(row->onUpdate));
    return row;
}

// follow can run in the initializer list because _listening belongs to the base, which is
// constructed before this class's members.
AlertMilestones::AlertMilestones(int32_t rewardMilestoneId) : _rewardMilestone(follow(rewardMilestoneId)) {
    updateCount();
}
int32_t AlertMilestones::tabulateCount() {
    return _rewardMilestone && _rewardMilestone->isAvailable() ? waitingOn(_rewardMilestone) : 0;
}

AlertPrestige::AlertPrestige(int32_t premiumMilestoneId) : _row(followRow("premium_milestone", premiumMilestoneId)) {
    TypeRowPtr tiers = TypeSelect::Select("premium_milestone", premiumMilestoneId);
    auto followAll = [&](std::string_view column, std::vector<RewardMilestonesPtr>& tracks) {
        if (!_row || !tiers || !tiers->hasColumn(column)) return;
        // A null from follow is pushed too, so that a track's index in the vector stays its tier.
        for (int32_t id : Helpers::ConvertToIntList(tiers->getJsonList(column).value_or(List())))
            tracks.push_back(follow(id));
    };
    followAll("milestones_free", _freeMilestones);
    followAll("milestones_paid", _paidMilestones);
    updateCount();
}
int32_t AlertPrestige::tabulateCount() {
    using namespace Constants::PremiumMilestone;
    if (!_row) return 0;
    auto waiting = [played = _row->getInt(TiersCompleted)](const std::vector<RewardMilestonesPtr>& tracks) {
        // With TiersCompleted at 2, the tracks at index 0, 1 and 2 count: those completed and the
        // one now in play.
        int32_t sum = 0, tier = 0;
        for (const RewardMilestonesPtr& track : tracks)
            if (tier++ <= played) sum += waitingOn(track);
        return sum;
    };
    return waiting(_freeMilestones) + (_row->getInt(CollectorEditionBought) > 0 ? waiting(_paidMilestones) : 0);
}

AlertDesignerPass::AlertDesignerPass()
    : _row(followRow("event_seasons", Constants::DesignerPass::EventSeasonRowId)),
      _basicTrackRewards(follow(Constants::DesignerPass::EventSeasonFreeMilestoneId)),
      _premiumTrackRewards(follow(Constants::DesignerPass::EventSeasonPaidMilestoneId)) {
    updateCount();
}
int32_t AlertDesignerPass::tabulateCount() {
    using namespace Constants::DesignerPass;
    // Either key opens the premium track; without a row it stays closed.
    bool owned = _row && (_row->getInt(HasBundleKey) > 0 || _row->getInt(HasPassKey) > 0);
    return waitingOn(_basicTrackRewards) + (owned ? waitingOn(_premiumTrackRewards) : 0);
}
