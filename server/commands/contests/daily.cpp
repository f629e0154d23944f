#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/contests/contest.hpp"
#include "server/commands/missions/deeds.hpp"

// The day's contest: where a player stands, and how a round's points move him.
namespace {
using Line = Standings::Line;

// Who has not scored yet stands behind everybody.
struct DailyField {
    DailyField(const Contest& contest, int64_t player)
        : standings(contest.standings()),
          listed(standings.lineOf(player)),
          entrants(listed ? standings.sizeFrom(*listed) : standings.size() + 1),
          mine(listed.value_or(Line{entrants, player, 0})),
          players(standings.playingOf(entrants)),
          tiers(contest.type(), players),
          tier(tiers.of(mine)) {}

    // The first is within the first hundredth, however few have played.
    int64_t percent(int64_t place) const {
        return place == 1 ? 1 : std::min<int64_t>(100, (100 * place + players - 1) / players);
    }
    std::vector<Line> at(int64_t place) { return place < 1 ? std::vector<Line>() : standings.lines(place, 1); }
    // What the standings find a line's neighbours by.
    static Line seat(const std::optional<Line>& line, int64_t place) {
        return line ? Line{place, line->id, line->score} : Line{place, INT64_MAX, 0};
    }

    Standings standings;
    std::optional<Line> listed;
    int64_t entrants;
    Line mine;
    int64_t players;  // of whom a tier is a share
    Contest::Tiers tiers;
    const Contest::Tier* tier;
};

void setAll(Map& reply, const Map& more) {
    for (auto& [key, value] : more) reply.set(key, value);
}

void dailyTournamentInfo(CommandCall& call) {
    constexpr int64_t neighbours = 10, leaders = 50;
    call.needPlayer("userId");
    Contest contest = Contest::today(call);
    DailyField field(contest, call.number("userId"));
    call.need(field.tier);

    // Each with the tier that it would win.
    auto entries = [&](const std::vector<Line>& lines) {
        List list;
        for (const Line& line : lines) {
            Map entry = describeEntrant(call, line);
            if (const Contest::Tier* tier = field.tiers.of(line))
                entry.set(line.place <= field.mine.place ? "tier_up_id" : "tier_down_id", tier->id);
            list.add(entry);
        }
        return list;
    };
    Line seat = DailyField::seat(field.listed, field.mine.place);
    std::vector<Line> nearby = field.standings.ahead(seat, neighbours);
    nearby.push_back(field.mine);
    std::ranges::copy(field.standings.behind(seat, neighbours), std::back_inserter(nearby));
    const Contest::Tier *up = field.tiers.above(*field.tier), *down = field.tiers.below(*field.tier);
    int64_t placeUp = up ? up->lastPlace : 0, placeDown = down ? field.tier->lastPlace + 1 : 0;
    setAll(call.reply, {{"tournamentId", contest.id()},
                        {"type", Contest::daily},
                        {"end", contest.end()},
                        {"rank", field.mine.place},
                        {"nearby", entries(nearby)},
                        {"leaders", entries(field.standings.lines(1, leaders))},
                        {"myTier", field.mine.score > 0 ? field.tier->id : 0},
                        {"nextTierId", up ? up->id : 0},
                        {"nextTierRank", placeUp},
                        {"tierUp", entries(field.at(placeUp))},
                        {"prevTierId", down ? down->id : 0},
                        {"prevTierRank", placeDown},
                        {"tierDown", entries(field.at(placeDown))}});
}

// A film doubles the points of a round once: "doubled" says how many of those in hand have been.
int64_t notDoubled(CommandCall& call) {
    TabulonRowPtr points = pointsInHand(call);
    return std::max<int64_t>(0, points->getLong("amount") - points->getLong("doubled"));
}

// Those around his old and his new place, with a mark at each. Of a long climb only the beginning and the end.
List peopleAround(CommandCall& call, DailyField& field, const std::optional<Line>& before, int64_t placeBefore) {
    constexpr int64_t around = 4, atEachEnd = 10;
    int64_t passed = placeBefore - field.mine.place;
    Line seat = DailyField::seat(field.listed, field.mine.place);
    List people;
    auto add = [&](const std::vector<Line>& lines) {
        for (const Line& line : lines) people.add(describeEntrant(call, line));
    };
    add(field.standings.ahead(seat, around));
    people.add(Map{{"meAfter", 1}});
    add(field.standings.behind(seat, std::min(passed, atEachEnd)));
    add(field.standings.ahead(DailyField::seat(before, placeBefore + 1), std::min(passed - atEachEnd, atEachEnd)));
    people.add(Map{{"mePrev", 1}});
    add(field.standings.behind(DailyField::seat(before, placeBefore), around));
    return people;
}

// The points go into each tournament that is open to him. What he says they are counts for nothing.
void scorePoints(CommandCall& call) {
    call.now = momentOfPoints(call);
    Contest contest = Contest::today(call);
    std::optional<Line> before = contest.standings().lineOf(call.player());
    if (int64_t won = pointsInHand(call)->getLong("amount"); won > 0) {
        for (Contest& each : Contest::allRunning(call))
            if (!each.countedCurrency() && each.mayJoin()) each.addPoints(won);
        pointsInHand(call)->set("counted", notDoubled(call));
        for (const char* column : {"amount", "doubled"}) pointsInHand(call)->set(column, 0);
    }

    DailyField field(contest, call.player());
    call.need(field.tier);
    int64_t placeBefore = before ? before->place : field.entrants;
    const Contest::Tier* up = field.tiers.above(*field.tier);
    std::vector<Line> toPass = field.at(up ? up->lastPlace : 0);
    setAll(call.reply, {{"type", Contest::daily},
                        {"end", contest.end()},
                        {"players", field.entrants},
                        {"myRankPrev", placeBefore},
                        {"myRankAfter", field.mine.place},
                        {"myScorePrev", before ? before->score : 0},
                        {"myScoreAfter", field.mine.score},
                        {"rank_percent_prev", field.percent(placeBefore)},
                        {"rank_percent", field.percent(field.mine.place)},
                        {"next_tier_id", up ? up->id : 0},
                        {"nextTierScore", toPass.empty() ? 0 : toPass[0].score + 1 - field.mine.score},
                        {"people", peopleAround(call, field, before, placeBefore)}});
}

// Of anybody, for his profile. Who has not played today has none.
void tellTier(CommandCall& call) {
    call.needPlayer("userId");
    DailyField field(Contest::today(call), call.number("userId"));
    TypeRowPtr tier =
        field.mine.score > 0 && field.tier ? TypeSelect::Select("tiered_rewards", field.tier->id) : nullptr;
    call.reply.set("myTierRank", tier ? tier->getInt("rank") : 0);
}

// Once for each film that he has watched for it, and no more than he has in hand or has just had counted.
void doublePoints(CommandCall& call) {
    constexpr int32_t placement = 4;
    TabulonRowPtr film = call.me()["ad_placements"]->getOrCreate(placement), points = pointsInHand(call);
    int64_t more = call.number("points");
    call.need(film->getInt("amount") > 0 && more > 0 && more <= std::max(notDoubled(call), points->getLong("counted")));
    film->set("amount", 0);
    if (points->getInt("amount") == 0) points->set("last_won", call.now);
    points->set("counted", 0);
    points->set("amount", points->getLong("amount") + more);
    points->set("doubled", points->getLong("amount"));
    countDeed(call, "score_points", more);
    call.reply.set("tourneyPoints", more);
}

const Command dailyCommands[] = {
    {"DailyTournamentInfo", dailyTournamentInfo},
    {"DailyTournamentMyRank", tellTier},
    {"DailyTournamentScoring", scorePoints},
    {"DailyTournamentPointsDoubled", doublePoints},
};
}  // namespace
