#include "server/commands/command.hpp"
#include "server/commands/liveops/calendar.hpp"
#include "server/definitions/schedule.hpp"

namespace {
// The running event has been explained to the player. One without tiers is named by 0.
void premiumEducationSeen(CommandCall& call) {
    bool found = false;
    for (const Value& item : Timetable::between(call.definitions, call.now, call.now)) {
        CalendarEntry event(item);
        if (!event.active() || !event.typeRow("lo_reward_milestones") ||
            event.data()["premium_milestone_id"].integer() != call.number("premiumMilestoneId"))
            continue;
        event.mine(call)->set("has_seen", 1);
        found = true;
    }
    call.need(found);
}

const Command educationCommand("LiveOpsPremiumEducationSeen", premiumEducationSeen);
}  // namespace
