#include <algorithm>

#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/contests/contest.hpp"

// What devices ask about the daily contest and the league.
namespace {
constexpr int64_t longestList = 100;

// What anybody may know of an entrant.
Map profileOf(CommandCall& call, int64_t id) {
    Value row = Json::read(call.store.objects.row({"user", std::to_string(id)}, "users", ""));
    Map profile{{"userid", std::to_string(id)}};
    for (const char* column : {"name", "image", "level", "regular"})
        if (!row[column].none()) profile.set(column, row[column]);
    return profile;
}

Contest needContest(CommandCall& call) {
    std::vector<Contest> all = Contest::allRunning(call);
    auto found = std::ranges::find(all, call.number("tournament_id"), &Contest::id);
    call.need(found != all.end());
    return *found;
}

Map describeJoin(CommandCall& call, const Contest& contest) {
    return {{"tournament_id", contest.id()},
            {"object_id", call.player()},
            {"object_data", Json::write(profileOf(call, call.player()))},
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
    call.need(contest.mayJoin());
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
                   {"object_data", Json::write(profileOf(call, line.id))},
                   {"score", line.score},
                   {"rank", line.place},
                   {"absoluteRank", line.place},
                   {"totalJoinedUsers", entrants},
                   {"me", line.id == call.player() ? 1 : 0}};
    };
    int64_t limit = call.number("limit");
    List leaders, friends;
    for (const Standings::Line& line : standings.lines(1, limit < 1 ? longestList : std::min(limit, longestList)))
        leaders.add(describe(line));
    call.reply.set("tournament_id", contest.id());
    call.reply.set("tournament_type", contest.type().id());
    call.reply.set("league", contest.league());
    call.reply.set("leaders", leaders);
    if (auto mine = standings.lineOf(call.player())) call.reply.set("me", describe(*mine));
    if (call.number("getPromotions") == 1) call.reply.set("promotions", describePromotions(contest, standings));
    if (call.number("getFriends") != 1) return;
    for (TabulonRow& known : call.me().getRowSet("friends"))
        if (auto line = standings.lineOf(known.getLong("userid"))) friends.add(describe(*line));
    call.reply.set("friends", friends);
}

// Who has not scored yet stands behind everybody.
void tellDailyStanding(CommandCall& call, int64_t player) {
    constexpr int64_t neighbours = 10;
    Contest contest = Contest::running(call, *TypeSelect::Select("tournaments", Contest::daily));
    Standings standings = contest.standings();
    auto entry = [&](const Standings::Line& line) {
        Map described = profileOf(call, line.id);
        described.set("score", line.score);
        described.set("rank", line.place);
        return described;
    };
    auto entries = [&](int64_t first, int64_t most) {
        List list;
        for (const Standings::Line& line : standings.lines(first, most)) list.add(entry(line));
        return list;
    };
    std::optional<Standings::Line> line = standings.lineOf(player);
    int64_t entrants = standings.size() + !line, place = line ? line->place : entrants;
    List nearby = entries(std::max<int64_t>(1, place - neighbours), 2 * neighbours + 1);
    if (!line) nearby.add(entry({place, player, 0}));

    std::vector<Contest::Tier> tiers = contest.tiers(entrants);
    auto mine = std::ranges::find_if(tiers, [=](const Contest::Tier& tier) { return place <= tier.lastPlace; });
    call.need(mine != tiers.end());
    bool best = mine == tiers.begin(), last = mine + 1 == tiers.end();
    int64_t placeUp = best ? 0 : mine[-1].lastPlace, placeDown = last ? 0 : mine->lastPlace + 1;
    Map standing{{"tournamentId", contest.id()},
                 {"type", Contest::daily},
                 {"end", contest.end()},
                 {"rank", place},
                 {"nearby", nearby},
                 {"leaders", entries(1, 2 * neighbours)},
                 {"myTier", mine->id},
                 {"nextTierId", best ? 0 : mine[-1].id},
                 {"nextTierRank", placeUp},
                 {"tierUp", best ? List() : entries(placeUp, 1)},
                 {"prevTierId", last ? 0 : mine[1].id},
                 {"prevTierRank", placeDown},
                 {"tierDown", last ? List() : entries(placeDown, 1)}};
    for (auto& [key, value] : standing) call.reply.set(key, value);
}

void dailyTournamentInfo(CommandCall& call) {
    call.needPlayer("userId");
    tellDailyStanding(call, call.number("userId"));
}

// The points that his last rounds have paid go into each tournament that is open to him.
void scorePoints(CommandCall& call) {
    constexpr int32_t contestPoints = 11;
    TabulonRowPtr points = call.me()["currencies"]->getOrCreate(contestPoints);
    if (int64_t won = points->getLong("amount"); won > 0) {
        for (Contest& contest : Contest::allRunning(call))
            if (contest.mayJoin()) contest.addPoints(won);
        points->set("amount", 0);
    }
    tellDailyStanding(call, call.player());
}

// Of one tournament, or of all.
void payPrizes(CommandCall& call) {
    TabulonMLPtr due = TabulonML::Make(List());
    for (TabulonRow& prize : call.me()["tournament_prizes"]) {
        bool meant =
            call.parameters["tournamentId"].none() || call.number("tournamentId") == prize.getLong("tournament_id");
        TypeRowPtr tier = TypeSelect::Select("tiered_rewards", prize.getInt("tier_id"));
        if (!meant || !tier || prize.getBool("claimed")) continue;
        prize.set("claimed", 1);
        due->merge(tier->getZML("payout"));
    }
    call.need(!due->tokens().empty());
    call.reward(due->asArray());
}

const Command tournamentCommands[] = {
    {"TournamentsSync", syncTournaments},    {"TournamentsJoin", joinTournament},
    {"TournamentsInfo", tournamentInfo},     {"DailyTournamentInfo", dailyTournamentInfo},
    {"DailyTournamentScoring", scorePoints}, {"DailyTournamentPayTier", payPrizes},
};
}  // namespace
