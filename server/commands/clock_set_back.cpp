#include "server/commands/clock_set_back.hpp"

#include <algorithm>

#include "server/commands/command.hpp"
#include "server/commands/gifts/gifts.hpp"
#include "server/definitions/schedule.hpp"

namespace {
// Other than "last_claim_time", "next_claim_time" and the like.
constexpr std::string_view moments[] = {
    "time",        "send_time",     "read_time",   "buy_time",         "claim_time",
    "create_time", "creation_time", "rank_time",   "joined",           "sync_last",
    "full_at",     "first_session", "rating_time", "daily_spin_reset", "alliance_last_created"};

bool isMoment(std::string_view rowSet, std::string_view column) {
    if (rowSet == "puzzles" && column == "end_time") return true;  // no new one comes before
    if (column == "description_private_timestamp" || column == "alliance_news_seen") return true;  // of a club's note
    return column.starts_with("last_") || column.starts_with("next_") || std::ranges::count(moments, column) > 0;
}

void putRight(TabulonObject& object, int64_t now) {
    for (auto& [name, set] : object.rowSets())
        for (TabulonRow& row : set)
            for (auto& [column, value] : row.nativeData().copy())
                if (isMoment(name.view(), column.view()) && value.integer() >= now) row.set(column, now - 1);
}

// They will begin and end once more, and so does what each has cut short; only rooms stand as they are. Prizes of
// contests stay, since nobody wins one twice.
void beginFutureEventsAnew(CommandCall& call) {
    TabulonRowSet* events = call.me()["scheduler_data"];
    for (TabulonRow& event : events) {
        Value turn = Timetable::find(call.definitions, event.getLong("type"));
        if (!event.getBool("has_reset") || turn["start_time"].integer() <= call.now) continue;
        Value running = Timetable::current(call.definitions, turn["thread"].integer(), call.now);
        TabulonRowPtr cutShort = events->get(running["id"].integer());
        if (cutShort && cutShort->getInt("season") == 0) cutShort->set("has_reset", 0);
        event.set("has_reset", 0);
        if (event.getInt("season") != 0) event.set("season", 0);  // or its own beginning would find it open, and end it
        for (TabulonRow* row : {&event, cutShort.get()})
            if (row && row->getBool("has_ended")) row->set("has_ended", 0);
    }
}
}  // namespace

void comeBackFromTheFuture(CommandCall& call) {
    beginBoughtGifts(call);
    putRight(call.me(), call.now);
    if (TabulonObject* club = call.world.club()) putRight(*club, call.now);
    beginFutureEventsAnew(call);
}
