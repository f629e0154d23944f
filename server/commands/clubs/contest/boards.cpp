// The boards on which clubs are listed: one for each week, and one for all time.
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/clubs/contest/club_contest.hpp"
#include "server/commands/command.hpp"
#include "server/commands/others.hpp"

namespace {
constexpr int64_t longestBoard = 50, weeksToLeafBack = 12;

// The device learns the club's name and medals; the best of these is its badge.
Map describeClub(CommandCall& call, const Standings::Line& line) {
    const StoredObjects::Name club{"alliance", std::to_string(line.id)};
    Map entry{{"objectid", line.id}, {"rank", line.place}, {"score", line.score}};
    int64_t best = 0;
    // A club is stored as rows of several row sets; only two of them matter here.
    for (const StoredObjects::Row& row : call.store.objects.load(club)) {
        if (row.rowSet == "alliances") entry.set("name", tellColumns(call, club, row, {"name", "regular"})["name"]);
        if (row.rowSet != "club_rewards") continue;
        int64_t medal = tellColumns(call, club, row, {"tier", "count"})["tier"].integer();
        // The lowest tier is the best medal, and 0 means that none was seen yet: tiers 3, 1 and 2
        // leave 1.
        best = best == 0 ? medal : std::min(best, medal);
    }
    if (TypeRowPtr medal = TypeSelect::Select("club_rewards", static_cast<int32_t>(best)))
        entry.set("best", medal->getString("badge"));
    return entry;
}

List describeClubs(CommandCall& call, const std::vector<Standings::Line>& lines) {
    List clubs;
    for (const Standings::Line& line : lines) clubs.add(describeClub(call, line));
    return clubs;
}

void tellWeek(CommandCall& call, const ClubWeek& week, int64_t ago) {
    std::optional<Club> mine = Club::mine(call);
    ClubContest contest(call, week);
    // Brings the stored scores up to date before it returns, so the lines must be read after it.
    Standings standings = contest.standings();
    std::vector<Standings::Line> best = standings.lines(1, std::clamp<int64_t>(call.number("amount"), 1, longestBoard));
    std::optional<Standings::Line> own = mine ? standings.lineOf(mine->id()) : std::nullopt;
    call.reply.set("startTime", week.start);
    call.reply.set("endTime", week.end);
    // -1 means that there is nothing further to leaf to: no earlier week from 12 weeks back, no
    // later one from the running week.
    call.reply.set("prev_event_id", ago < weeksToLeafBack ? week.before(call).id : -1);
    call.reply.set("next_event_id", ago > 0 ? week.after(call).id : -1);
    call.reply.set("scores", describeClubs(call, best));
    // A player without a line of his own counts as in the list. With 50 lines shown, place 50
    // gives 1 and place 51 gives 0.
    call.reply.set("in_top", !own || own->place <= std::ssize(best) ? 1 : 0);
    if (own) call.reply.set("me", describeClub(call, *own));
}

// The running week, or one so many weeks before it.
void tellRunningEvent(CommandCall& call) {
    TypeRowPtr event = call.needRow("events", "eventId");
    int64_t ago = call.number("offset");
    call.need(event->getString("object") == "alliance" && call.number("byType") == 1 && ago >= 0 &&
              ago <= weeksToLeafBack);
    ClubWeek week = ClubWeek::now(call);
    // Each week is found from the start of the one after it, so there is no jumping; the check
    // above also bounds the number of lookups.
    for (int64_t i = 0; i < ago; ++i) week = week.before(call);
    tellWeek(call, week, ago);
}

void tellEvent(CommandCall& call) {
    ClubWeek week = ClubWeek::now(call);
    int64_t ago = 0;
    // Counts the steps back, because tellWeek needs the distance to choose the neighbours. An id
    // that the walk does not meet, such as that of a later week, is refused below.
    for (; week.id != call.number("eventId") && ago <= weeksToLeafBack; ++ago) week = week.before(call);
    call.need(week.id == call.number("eventId"));
    tellWeek(call, week, ago);
}

void tellAllTime(CommandCall& call) {
    List leaders = describeClubs(call, Standings(call.store.scores, ClubContest::allTime()).lines(1, longestBoard));
    // The clubs were described for what that tells the device about them; the list itself keeps
    // just id and rank.
    for (Value& leader : leaders.items()) leader = Map{{"objectid", leader["objectid"]}, {"rank", leader["rank"]}};
    call.reply.set("leaders", leaders);
}

// The first two differ in how they name a week: by its offset from the running one, or by its id.
const Command boardCommands[] = {
    {"EventLeaders", tellRunningEvent},
    {"EventsLeaders", tellEvent},
    {"ClubLeaders", tellAllTime},
};
}  // namespace
