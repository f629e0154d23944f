#include <map>

#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/contests/contest.hpp"
#include "server/commands/others.hpp"
#include "server/regulars/regulars.hpp"

namespace {
constexpr int64_t daysOfASeason = 28, aDay = 86400;

Scores::Board honoursBoard(int64_t day) {
    return {"honours/" + std::to_string(day / daysOfASeason)};
}

int32_t worthOf(std::string_view table, int32_t id) {
    TypeRowPtr row = TypeSelect::Select(table, id);
    return row ? row->getInt("points") : 0;
}

// The regulars are honoured for their places among themselves.
std::vector<Scores::Entry> honouredRegulars(int64_t lastDay) {
    Contest::Tiers tiers(*TypeSelect::Select("tournaments", Contest::daily), Regular::count);
    std::map<int64_t, int64_t> sums;
    for (int64_t day = lastDay - lastDay % daysOfASeason; day <= lastDay; ++day) {
        std::vector<Scores::Entry> field = Regulars::rivals(day * aDay, (day + 1) * aDay);
        std::ranges::sort(field, &Scores::Entry::before);
        for (int64_t place = 1; const Scores::Entry& regular : field) {
            const Standings::Line line{place++, regular.id, regular.score};
            const Contest::Tier* tier = tiers.wonBy(line);
            sums[regular.id] +=
                worthOf("tiered_rewards", tier ? tier->id : 0) + worthOf("tournament_ribbons", Honours::ribbonOf(line));
        }
    }
    std::vector<Scores::Entry> all;
    for (auto [id, sum] : sums) all.push_back({id, sum});
    return all;
}

void tellClubOf(CommandCall& call, int64_t player) {
    Value main = call.store.objects.columns({"user", std::to_string(player)}, "users");
    StoredObjects::Name club{"alliance", Convert::text(main["alliance"]).string()};
    StoredObjects::Row row{"alliances", "", call.store.objects.row(club, "alliances", "")};
    bool own = call.world.club() && call.world.club()->id() == club.id;  // of that he knows all
    if (!row.data.empty() && !own) tellColumns(call, club, row, {"name"});
}

void tellTopPlayers(CommandCall& call) {
    constexpr int64_t topPlayers = 1, most = 100;
    call.need(call.number("boardType") == topPlayers);
    int64_t yesterday = call.today() - 1;
    Standings standings(call.store.scores, honoursBoard(yesterday), honouredRegulars(yesterday));
    auto describe = [&](const Standings::Line& line) {
        Map entry = describeEntrant(call, line);
        tellClubOf(call, line.id);
        entry.set("isMe", line.id == call.player());
        return entry;
    };
    List scores;
    for (const Standings::Line& line : standings.lines(1, std::min(call.number("limit"), most)))
        scores.add(describe(line));
    call.reply.set("scores", scores);
    call.reply.set(
        "myRecord",
        describe(standings.lineOf(call.player()).value_or(Standings::Line{standings.size() + 1, call.player(), 0})));
}

const Command topPlayersCommand("PELeaderboardsTop", tellTopPlayers);
}  // namespace

int32_t Honours::ribbonOf(const Standings::Line& line) {
    TypeRowPtr ribbon = line.score > 0 ? TypeSelect::Select("tournament_ribbons", line.place) : nullptr;
    return ribbon ? ribbon->id() : 0;
}

void Honours::add(CommandCall& call, int64_t day, int32_t tier, int32_t ribbon) {
    call.store.scores.add(honoursBoard(day), call.player(),
                          worthOf("tiered_rewards", tier) + worthOf("tournament_ribbons", ribbon));
}
