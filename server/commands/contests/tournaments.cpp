#include <algorithm>

#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/contests/contest.hpp"

// What devices ask about any tournament: which run, who leads, how one has ended, and its prize.
namespace {
constexpr int64_t longestList = 100;

Text objectData(CommandCall& call, const Contest& contest, int64_t id) {
    if (contest.forClubs()) {
        const StoredObjects::Name club{"alliance", std::to_string(id)};
        return Json::write(Map{{"name", call.store.objects.columns(club, "alliances")["name"]}});
    }
    Map entrant = describeEntrant(call, {0, id, 0});
    return Json::write(Map{{"userid", entrant["userid"]}, {"name", entrant["name"]}});
}

Contest needContest(CommandCall& call) {
    std::vector<Contest> all = Contest::allRunning(call);
    auto found = std::ranges::find(all, call.number("tournament_id"), &Contest::id);
    call.need(found != all.end());
    return *found;
}

Map describeJoin(CommandCall& call, const Contest& contest) {
    return {{"tournament_id", contest.id()},
            {"object_id", contest.entrant()},
            {"object_data", objectData(call, contest, contest.entrant())},
            {"score", contest.score().value_or(0)},
            {"league", contest.league()},
            {"room", contest.room()}};
}

void syncTournaments(CommandCall& call) {
    List tournaments, joins;
    for (const Contest& contest : Contest::allRunning(call)) {
        tournaments.add(Map{{"id", contest.id()},
                            {"type", contest.type().id()},
                            {"start_time", contest.start()},
                            {"end_time", contest.end()},
                            {"created_time", contest.start()},
                            {"started_time", contest.start()},
                            {"ended_time", 0},
                            {"paid_time", 0}});
        if (contest.joined()) joins.add(describeJoin(call, contest));
    }
    call.reply.set("tournaments", tournaments);
    call.reply.set("joins", joins);
}

void joinTournament(CommandCall& call) {
    constexpr int joinedBefore = -4;
    Contest contest = needContest(call);
    call.need(contest.mayJoin() && contest.entrant() != 0);
    contest.joined() ? call.refuse(joinedBefore) : contest.addPoints(0);
    call.reply.set("joined", "1");
    call.reply.set("join", describeJoin(call, contest));
}

Map describePromotions(const Contest& contest, Standings& standings) {
    List players;
    Map promoted;
    for (const Standings::Line& line : standings.lines(1, longestList)) {
        players.add(line.id);
        if (contest.rises(line))
            promoted.set(std::to_string(line.id), Map{{"objectId", line.id}, {"toLeague", contest.league() + 1}});
    }
    return {{"tournamentId", contest.id()},
            {"tournamentTypeId", contest.type().id()},
            {"tournamentLeagueId", contest.league()},
            {"roomId", contest.room()},
            {"players", players},
            {"promotedPlayers", promoted},
            {"demotedPlayers", Map()}};
}

void tournamentInfo(CommandCall& call) {
    Contest contest = needContest(call);
    Standings standings = contest.standings();
    auto describe = [&, entrants = standings.size()](const Standings::Line& line) {
        return Map{{"object_id", line.id},
                   {"object_data", objectData(call, contest, line.id)},
                   {"score", line.score},
                   {"rank", line.place},
                   {"absoluteRank", line.place},
                   {"totalJoinedUsers", entrants},
                   {"me", line.id == contest.entrant() ? 1 : 0}};
    };
    int64_t limit = call.number("limit");
    List leaders, friends;
    for (const Standings::Line& line : standings.lines(1, limit < 1 ? longestList : std::min(limit, longestList)))
        leaders.add(describe(line));
    call.reply.set("tournament_id", contest.id());
    call.reply.set("tournament_type", contest.type().id());
    call.reply.set("league", contest.league());
    call.reply.set("leaders", leaders);
    std::optional<Standings::Line> mine = standings.lineOf(contest.entrant());
    if (mine) call.reply.set("me", describe(*mine));
    if (call.number("getPromotions") == 1) call.reply.set("promotions", describePromotions(contest, standings));
    if (call.number("getFriends") != 1 || contest.forClubs()) return;
    std::vector<Standings::Line> circle;
    if (mine) circle.push_back(*mine);
    for (TabulonRow& known : call.me().getRowSet("friends"))
        if (auto line = standings.lineOf(known.getLong("userid"))) circle.push_back(*line);
    std::ranges::sort(circle, {}, &Standings::Line::place);
    for (const Standings::Line& line : circle) friends.add(describe(line));
    call.reply.set("friends", friends);
}

// With the ribbon or the seal that his place has won.
Map describeWinner(CommandCall& call, const Contest& contest, const Contest::Tiers& tiers,
                   const Standings::Line& line) {
    Map entrant = describeEntrant(call, line);
    int32_t ribbon = contest.type().id() == Contest::daily ? Honours::ribbonOf(line) : 0;
    if (ribbon != 0)
        entrant.set("best", "r" + std::to_string(ribbon));
    else if (const Contest::Tier* tier = tiers.wonBy(line))
        entrant.set("best", "t" + std::to_string(tier->id));
    return entrant;
}

// He can leaf back as far as his own list of prizes goes.
void tellResults(CommandCall& call) {
    std::optional<Contest> contest = Contest::find(call, call.number("tournament_id"));
    call.need(contest && !contest->forClubs());
    int64_t running = Contest::running(call, contest->type()).id(), lowest = running - 1;
    for (TabulonRow& prize : call.me()["tournament_prizes"])
        if (prize.getInt("tournament_type") == contest->type().id())
            lowest = std::min(lowest, prize.getLong("tournament_id"));

    Standings standings = contest->standings();
    Contest::Tiers tiers(contest->type(), standings.playingOf(standings.size()));
    List leaders;
    for (const Standings::Line& line : standings.lines(1, longestList))
        leaders.add(describeWinner(call, *contest, tiers, line));
    call.reply.set("leaders", leaders);
    call.reply.set("lowestId", lowest);
    call.reply.set("curTourn", running);
    call.reply.set("tournament_type", contest->type().id());
    call.reply.set("league", contest->league());
    call.reply.set("start", contest->start());
    call.reply.set("end", contest->end());
    std::optional<Standings::Line> mine = standings.lineOf(call.player());
    if (!mine) return;
    call.reply.set("myScore", describeWinner(call, *contest, tiers, *mine));
    call.reply.set("myRank", mine->place);
}

// Of one tournament, or of all.
void payPrizes(CommandCall& call) {
    TabulonMLPtr due = TabulonML::Make(List());
    for (TabulonRow& prize : call.me()["tournament_prizes"]) {
        bool meant =
            call.parameters["tournamentId"].none() || (call.number("tournamentId") == prize.getLong("tournament_id") &&
                                                       call.number("tierId") == prize.getInt("tier_id"));
        if (meant) due->merge(takePrize(prize));
    }
    call.need(!due->tokens().empty());
    call.reward(due->asArray());
}

const Command tournamentCommands[] = {
    {"TournamentsSync", syncTournaments},
    {"TournamentsJoin", joinTournament},
    {"TournamentsInfo", tournamentInfo},
    {"DailyTournamentRankHistoric", tellResults},
    {"DailyTournamentRefresh", Contest::closeWhatIsOver},
    {"DailyTournamentPayTier", payPrizes},
};
}  // namespace
