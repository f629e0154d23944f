#include "common/rules/milestones.hpp"

#include "base/log/log.hpp"
#include "common/base/conversions.hpp"
#include "common/rules/bingo_round.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/user/user.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/live/operations.hpp"
#include "net/pipeline/server_time.hpp"

MilestoneTrack* Helpers::getCurrentRewardMilestone(const std::vector<int32_t>& listMilestones,
                                                   int32_t& currentDisplayedTier) {
    currentDisplayedTier = 0;
    for (int32_t id : listMilestones) {
        MilestoneTrack* track = TrackLink::current().milestones(id);
        if (track && ToInt32(track->currentProgress()) < track->lastTarget()) return track;
        ++currentDisplayedTier;
    }
    return nullptr;
}

bool Helpers::completeAllMilestoneTiers(const std::vector<int32_t>& listMilestones, int32_t collected) {
    return std::all_of(listMilestones.begin(), listMilestones.end(), [&](int32_t id) {
        MilestoneTrack* track = TrackLink::current().milestones(id);
        return !track || collected >= track->lastTarget();
    });
}

ScheduledOperation* Helpers::FindRewardMilestonesLiveOps() {
    auto* round = Context::Get<IBingoRound>();
    ScheduledOperation* event = round ? round->liveOp() : nullptr;
    const ClassInfo* wanted = ClassInfo::find("RewardMilestonesLiveOperation");
    if (event && !wanted) Log::missing("class", "RewardMilestonesLiveOperation");
    return event && wanted && event->classInfo() && event->classInfo()->is(*wanted) ? event : nullptr;
}

void Helpers::setInactiveNotif() {
    ScheduledOperation* event = FindRewardMilestonesLiveOps();
    auto* hall = event ? Context::Get<BingoHallInvoker>() : nullptr;
    MonoModal* room = hall ? hall->roomModal() : nullptr;
    if (!room || !room->data()) return;
    const Map& data = *room->data();
    if (!data.has("notif_id") || !data.has("notif_interval") || !data.has("notif_req")) return;
    Server::LiveOpsUpdateInactiveNotif(Convert::text(data["notif_id"]), Convert::text(data["notif_interval"]),
                                       Convert::text(data["notif_req"]), std::to_string(event->endTime()));
}

bool Helpers::IsEnchantedPassReadyToRenew() {
    constexpr int32_t groups[] = {21, 22, 23}, fourDays = 4 * 24 * 60 * 60;
    TabulonRowSet* passes = Game::Me() ? Game::Me()->getRowSet("login_reward_groups_2") : nullptr;
    int32_t now = ServerTime::Now(), end = 0;
    for (int32_t group : groups) {
        TabulonRowPtr pass = passes ? passes->where("type_id", "=", group)->first() : nullptr;
        if (pass && pass->getInt("end_time") > now) end = pass->getInt("end_time");
    }
    return end - now < fourDays;
}
