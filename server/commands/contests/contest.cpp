#include "server/commands/contests/contest.hpp"

#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/regulars/regulars.hpp"

namespace {
TabulonRowPtr careerIn(CommandCall& call, const TypeRow& type) {
    return call.me()["_tournaments"]->getOrCreate(type.id());
}

TypeRowPtr leagueRow(const TypeRow& type, int32_t league) {
    return TypeSelect::Select("tournament_leagues")
        ->where("tournament_id", "=", type.id())
        ->where("league_id", "=", league)
        ->first();
}
}  // namespace

Contest::Contest(CommandCall& call, const TypeRow& type, int64_t turn)
    : _call(&call),
      _type(&type),
      _turn(turn),
      _league(leagueRow(type, 1) ? std::max(1, careerIn(call, type)->getInt("league")) : 0) {}

Contest Contest::running(CommandCall& call, const TypeRow& type) {
    int64_t turn = (call.today() - type.getInt("first_day")) / type.getInt("days");
    TabulonRowPtr career = careerIn(call, type);
    if (int64_t open = career->getLong("open_turn"); open > 0 && open < turn) Contest(call, type, open).close();
    return {call, type, turn};
}

std::vector<Contest> Contest::allRunning(CommandCall& call) {
    std::vector<Contest> all;
    for (TypeRow& type : TypeSelect::Select("tournaments")) all.push_back(running(call, type));
    return all;
}

int64_t Contest::start() const {
    return (_type->getInt("first_day") + _turn * _type->getInt("days")) * 86400;
}

int64_t Contest::end() const {
    return start() + _type->getInt("days") * int64_t{86400};
}

int64_t Contest::room() const {
    return _league ? _call->player() : 0;
}

Scores::Board Contest::board() const {
    return {"tournament/" + std::to_string(id()) + "/" + std::to_string(room())};
}

bool Contest::mayJoin() const {
    return _type->getZML("join_req")->canAfford();
}

std::optional<int64_t> Contest::score() const {
    return _call->store.scores.of(board(), _call->player());
}

void Contest::addPoints(int64_t points) {
    _call->store.scores.add(board(), _call->player(), points);
    careerIn(*_call, *_type)->set("open_turn", _turn);
}

Standings Contest::standings() const {
    int64_t until = std::min(_call->now, end());
    return {_call->store.scores, board(),
            _league ? Regulars::leagueRivals(_league, start(), until) : Regulars::rivals(start(), until)};
}

bool Contest::rises(const Standings::Line& line) const {
    return _league && line.score > 0 && line.place <= leagueRow(*_type, _league)->getInt("promoted");
}

std::vector<Contest::Tier> Contest::tiers(int64_t entrants) const {
    std::vector<Tier> all;
    for (const TypeRowPtr& tier :
         TypeSelect::Select("tiered_rewards")->where("group_id", "=", _type->getInt("reward_id"))->sort("rank")) {
        int64_t last = tier->getInt("cohort_max");
        all.push_back({tier->id(), tier->getString("cohort_method") == "Percent" ? last * entrants / 100 : last});
    }
    return all;
}

void Contest::close() {
    TabulonRowPtr career = careerIn(*_call, *_type);
    career->set("open_turn", 0);
    Standings last = standings();
    std::optional<Standings::Line> line = last.lineOf(_call->player());
    if (!line || line->score < 1) return;
    if (rises(*line)) career->set("league", _league + 1);
    if (_type->id() == daily && 2 * line->place <= last.size()) countDeed(*_call, "top_half");

    std::vector<Tier> all = tiers(last.size());
    auto won = std::ranges::find_if(all, [&](const Tier& tier) { return line->place <= tier.lastPlace; });
    if (won == all.end()) return;
    TabulonRowPtr prize = _call->me()["tournament_prizes"]->getOrCreate(id());
    for (auto& [column, value] :
         Map{{"end", end()}, {"rank", line->place}, {"tier_id", won->id}, {"ribbon_id", 0}, {"claimed", 0}})
        prize->set(column, value);
}
