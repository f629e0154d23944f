#include <algorithm>

#include "base/value/convert.hpp"
#include "features/liveops/rollcalls/roll_call_limits.hpp"
#include "server/commands/command.hpp"
#include "server/commands/liveops/calendar.hpp"
#include "server/definitions/schedule.hpp"

// What all live operations and roll calls tell the server.
namespace {
void schedulerSync(CommandCall& call) {
    constexpr int64_t furthest = 60 * 86400;
    int64_t from = call.now - std::clamp<int64_t>(call.number("hindsight"), 0, furthest);
    int64_t until = call.now + std::clamp<int64_t>(call.number("foresight"), 0, furthest);
    call.reply.set("schedule", Timetable::between(call.definitions, from, until));
}

// Only for what a player has seen, and what the entry allows: the same row says whether he was reset, or has paid.
void schedulerSetFlag(CommandCall& call) {
    constexpr int64_t lateness = 3 * 86400;
    CalendarEntry entry = CalendarEntry::need(call);
    call.need(call.now >= entry.startTime() - entry.promoTime() && call.now <= entry.endTime() + lateness);
    constexpr std::string_view ofAll[] = {"announced", "has_seen", "tutorialSeen"};
    const Value& flag = call.parameters["flag"];
    bool allowed = std::ranges::count(ofAll, flag.text()) > 0;
    if (const List* more = entry.data()["allowable_flags"].ifList())
        allowed = allowed || std::find(more->begin(), more->end(), flag) != more->end();
    std::optional<int32_t> value = Convert::integer32(call.parameters["value"]);
    call.need(allowed && value);
    entry.mine(call)->set(flag.text(), *value);
}

// Whether this is a show or only an attempt follows from the player's row, as it did on his device.
void rollCall(CommandCall& call) {
    using Verdict = RollCallLimits::Verdict;
    RollCallLimits limits(call.needRow("roll_calls", "rollCall"));
    call.need(limits.row()->getZML("active")->canAfford());
    TabulonRowSet& rows = *call.me()["roll_calls"];
    constexpr int32_t showsThisSession = 0;  // which only the device knows
    Verdict verdict = limits.judge(rows.get(limits.row()->id()).get(), showsThisSession);
    call.need(verdict != Verdict::Pass);

    TabulonRowPtr seen = rows.getOrCreate(limits.row()->id());
    if (verdict == Verdict::OnlyCount) return seen->set("attempts_current", seen->getInt("attempts_current") + 1);
    seen->set("attempts_current", 0);
    seen->set("seen_total", seen->getInt("seen_total") + 1);
    seen->set("last_seen_time", call.now);
}

// The practice server writes to nobody, but knows when it would remind him of an event: one wish for each player, the
// newest. On an event's last day there is none.
void updateInactiveNotif(CommandCall& call) {
    int64_t interval = call.number("interval"), endTime = call.number("endTime");
    call.need(interval > 0 && endTime > call.now);
    if (interval >= endTime - call.now) return;
    call.me().personal()->set("inactive_notif", call.number("notifId"));
    call.me().personal()->set("inactive_notif_time", call.now + interval);
}

const Command operationCommands[] = {
    {"SchedulerSync", schedulerSync},
    {"SchedulerSetFlag", schedulerSetFlag},
    {"RollCall", rollCall},
    {"LiveOpsUpdateInactiveNotif", updateInactiveNotif},
};
}  // namespace
