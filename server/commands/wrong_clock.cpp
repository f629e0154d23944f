#include "server/commands/wrong_clock.hpp"

#include <algorithm>

#include "server/commands/command.hpp"
#include "server/definitions/schedule.hpp"

namespace {
constexpr int64_t aDay = 86400;

// Other than "last_claim_time" and the like.
constexpr std::string_view happened[] = {"time",     "send_time",   "read_time",
                                         "buy_time", "claim_time",  "sync_last",
                                         "full_at",  "rating_time", "alliance_last_created"};

struct Recurring {
    std::string_view rowSet, column;
    int64_t longest;  // that it ever lies ahead
};
constexpr Recurring recurring[] = {{"login_reward_groups_2", "next_claim_time", aDay},
                                   {"personal", "daily_spin_reset", aDay},
                                   {"personal", "next_webstore_free_claim", aDay},
                                   {"mission_groups", "last_reset_time", 0},
                                   {"puzzles", "end_time", 7 * aDay}};

int64_t putRight(std::string_view rowSet, std::string_view column, int64_t moment, int64_t now) {
    for (const Recurring& each : recurring)
        if (each.rowSet == rowSet && each.column == column)
            return moment > now + each.longest + slightlyAhead ? 0 : moment;
    bool past = column.starts_with("last_") || std::ranges::count(happened, column) > 0;
    return past ? std::min(moment, now) : moment;
}

void putRight(TabulonObject& object, int64_t now) {
    for (auto& [name, set] : object.rowSets())
        for (TabulonRow& row : set)
            for (auto& [column, value] : row.nativeData().copy())
                if (int64_t moment = value.integer(), right = putRight(name.view(), column.view(), moment, now);
                    right != moment)
                    row.set(column, right);
}

// They will begin once more. Prizes of contests stay, since nobody wins one twice.
void forgetFutureEvents(CommandCall& call) {
    for (TabulonRow& event : call.me()["scheduler_data"])
        if (Value turn = Timetable::find(call.definitions, event.getLong("type"));
            event.getBool("has_reset") && turn["start_time"].integer() > call.now + slightlyAhead)
            event.rowSet().delete_(&event);
}
}  // namespace

void comeBackFromTheFuture(CommandCall& call) {
    putRight(call.me(), call.now);
    if (TabulonObject* club = call.world.club()) putRight(*club, call.now);
    forgetFutureEvents(call);
}
