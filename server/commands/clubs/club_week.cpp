/*
 * Finds weeks of clubs in the timetable and works out what collections score in them. A week is
 * looked up by a moment inside it, so its neighbours are reached by stepping just past its start
 * or end. Points come from a table of days whose cut-offs count from the start of the week:
 * people's collections are priced one at a time, those of regulars in bulk for each day.
 */
#include "server/commands/clubs/club_week.hpp"

#include <algorithm>

#include "base/life/guard.hpp"
#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/definitions/schedule.hpp"
#include "server/definitions/short_rule.hpp"
#include "server/regulars/regulars.hpp"

namespace {
ClubWeek clubWeekAt(CommandCall& call, int64_t moment) {
    constexpr int64_t clubs = 5;
    Value turn = Timetable::current(call.definitions, clubs, moment);
    if (turn.none()) throw GameError("the calendar has no week of clubs");
    return {turn["id"].integer(), turn["start_time"].integer(), turn["end_time"].integer(),
            static_cast<int32_t>(turn["type_id"].integer())};
}

// The list's last entry stands for all further collections.
int64_t pointsOn(const TypeRow& day, int64_t turnedIn) {
    Value points = Json::read(day.getString("points"));
    const List* list = points.ifList();
    if (!list || list->empty()) return 0;
    // With points [30, 20, 10] a first collection (turnedIn 0) scores 30, and a sixth scores 10.
    return (*list)[std::min<size_t>(static_cast<size_t>(turnedIn), list->size() - 1)].integer();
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

Text ClubWeek::keyOf(int32_t keepsake) const {
    return TabulonRowSet::toKey({keepsake, id});
}

List ClubWeek::payoutOf(int32_t keepsake) const {
    return *ShortRule::read("club_collection_items/" + keyOf(keepsake).string() + " += 1");
}

int64_t ClubWeek::keepsakesOf(CommandCall& call, int32_t keepsake) const {
    TabulonRowPtr owned = call.me()["club_collection_items"]->getKey(keyOf(keepsake));
    int64_t count = owned ? owned->getLong("amount") : 0;
    // The quotes keep a key from being found inside a longer one.
    const std::string named = "\"" + keyOf(keepsake).string() + "\"";
    for (TabulonRow& letter : call.me()["messages"])
        count += letter.getInt("att_opened") == 0 &&
                 letter.getString("attachment").string().find(named) != std::string::npos;
    return count;
}

int64_t ClubWeek::pointsFor(int64_t moment, int64_t turnedIn) const {
    // The first day whose cut-off is not yet past decides, so the rows must come in ascending
    // order. After the last cut-off a collection scores nothing.
    for (TypeRow& day : TypeSelect::Select("club_collection_points"))
        if (day.getInt64("cut_off") >= moment - start) return pointsOn(day, turnedIn);
    return 0;
}

int64_t ClubWeek::scoreOf(const Regular& regular, int64_t from, int64_t until) const {
    int64_t score = 0, morning = start;
    for (TypeRow& day : TypeSelect::Select("club_collection_points")) {
        int64_t evening = start + day.getInt64("cut_off");
        // Cuts the day to the span asked for. A day that lies wholly outside gives a reversed
        // span, and only a positive count scores.
        int64_t collections = regular.collections(std::max(from, morning), std::min(until, evening));
        if (collections > 0) score += collections * pointsOn(day, 0);
        morning = evening;
    }
    return score;
}

int64_t ClubWeek::usualPoints() {
    int64_t sum = 0, days = 0;
    for (TypeRow& day : TypeSelect::Select("club_collection_points")) {
        sum += pointsOn(day, 0);
        ++days;
    }
    // Rounds down; the 1 avoids a division by zero when the table is empty.
    return sum / std::max<int64_t>(1, days);
}
