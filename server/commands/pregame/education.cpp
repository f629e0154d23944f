#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/liveops/calendar.hpp"
#include "server/definitions/schedule.hpp"

namespace {
// The running event has been explained to the player. One without tiers is named by 0. All have the same pages, so it
// is counted how often he has seen them.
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
    TabulonRowPtr explained = call.me()["stats"]->getOrCreate("events_explained");
    explained->set("c", explained->getInt("c") + 1);
}

// Who has something explained to him for the first time may get something for his attention.
void educationSeen(CommandCall& call) {
    CalendarEntry::needRunning(call).mine(call)->set("has_seen", 1);
    std::string id = std::to_string(call.number("educationId"));
    const Value& education = call.definitions.rows("_educations")[id];
    if (education.none()) return;
    std::string paid = "education_" + id;
    if (call.me().personal()->getBool(paid)) return;
    call.me().personal()->set(paid, 1);
    call.reward(education["payout"]);
}

const Command educationCommands[] = {
    {"LiveOpsEducationSeen", educationSeen},
    {"LiveOpsPremiumEducationSeen", premiumEducationSeen},
};
}  // namespace
