#include "server/commands/clubs/club_week.hpp"

#include <algorithm>

#include "base/life/guard.hpp"
#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/definitions/schedule.hpp"

namespace {
ClubWeek clubWeekAt(CommandCall& call, int64_t moment) {
    constexpr int64_t clubs = 5;
    Value turn = Timetable::current(call.definitions, clubs, moment);
    if (turn.none()) throw GameError("the calendar has no week of clubs");
    return {turn["id"].integer(), turn["start_time"].integer(), turn["end_time"].integer(),
            static_cast<int32_t>(turn["type_id"].integer())};
}
}  // namespace

ClubWeek ClubWeek::now(CommandCall& call) {
    return clubWeekAt(call, call.now);
}
ClubWeek ClubWeek::before(CommandCall& call) const {
    return clubWeekAt(call, start - 1);
}
ClubWeek ClubWeek::after(CommandCall& call) const {
    return clubWeekAt(call, end + 1);
}

Map ClubWeek::told() const {
    return {{"id", id}, {"type_id", collection}, {"start_time", start}, {"end_time", end}};
}

int64_t ClubWeek::pointsFor(CommandCall& call, int64_t turnedIn) {
    int64_t gone = call.now - now(call).start;
    for (TypeRow& day : TypeSelect::Select("club_collection_points")) {
        if (day.getInt64("cut_off") < gone) continue;
        Value points = Json::read(day.getString("points"));
        if (const List* list = points.ifList(); list && !list->empty())
            return (*list)[std::min<size_t>(static_cast<size_t>(turnedIn), list->size() - 1)].integer();
    }
    return 0;
}
