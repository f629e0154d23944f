#include "server/commands/contests/contest.hpp"

#include <cmath>

#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/commands/others.hpp"
#include "server/commands/passes/unclaimed.hpp"
#include "server/commands/settling.hpp"
#include "server/regulars/regulars.hpp"

namespace {
constexpr int64_t aDayLong = 86400;

int64_t runningTurn(const TypeRow& type, int64_t moment) {
    return (moment / aDayLong - type.getInt("first_day")) / std::max(1, type.getInt("days"));
}

TabulonRowPtr careerIn(CommandCall& call, const TypeRow& type) {
    return call.me()["_tournaments"]->getOrCreate(type.id());
}

TypeRowPtr leagueRow(const TypeRow& type, int32_t league) {
    return TypeSelect::Select("tournament_leagues")
        ->where("tournament_id", "=", type.id())
        ->where("league_id", "=", league)
        ->first();
}

// Who does not fetch a prize himself gets it in the lobby after a week, with all else that he has left behind.
void putPrizesInOrder(CommandCall& call) {
    constexpr int64_t waitsFor = 7 * aDayLong, listedFor = 30 * aDayLong;
    TabulonRowSet* prizes = call.me()["tournament_prizes"];
    for (TabulonRow& prize : prizes) {
        int64_t age = call.now - prize.getLong("end");
        if (age >= waitsFor) Unclaimed::layBy(call, *takePrize(prize));
        if (age > listedFor) prizes->delete_(&prize);
    }
}

void noteWhatHeHasSeen(CommandCall& call, Elapsed time) {
    for (TabulonRow& career : call.me()["_tournaments"]) {
        TypeRowPtr type = TypeSelect::Select("tournaments", career.getInt("tournament_type"));
        if (type && time.times(type->getInt("days") * aDayLong, type->getInt("first_day") * aDayLong) > 0)
            career.set("last_seen", time.from);
    }
}

const Settling closeContests("contests", [](CommandCall& call, Elapsed time) {
    noteWhatHeHasSeen(call, time);
    Contest::closeWhatIsOver(call);
    if (time.times(aDayLong) > 0) putPrizesInOrder(call);
});

const Hearing<Paid> countCurrencies([](CommandCall& call, const Paid& paid) {
    for (const TabulonMLPtr& token : paid.rule->tokens()) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        if (!cell || cell->rowSet() != "currencies" || cell->data()["operator"].text() != "+=") continue;
        int32_t currency = Helpers::ToInt32(cell->data()["rowKey"]);
        if (currency == Constants::Currencies::TournamentPointsId) pointsInHand(call)->set("last_won", call.now);
        for (TypeRow& type : TypeSelect::Select("tournaments"))
            if (type.getInt("counts") == currency) Contest::running(call, type).addPoints(std::lround(cell->target()));
    }
});
}  // namespace

Contest::Contest(CommandCall& call, const TypeRow& type, int64_t turn) : _call(&call), _type(&type), _turn(turn) {
    if (!leagueRow(type, 1)) return;
    TabulonRowPtr played = call.me()["tournament_prizes"]->get(id());
    _league = std::max(1, (played ? played : careerIn(call, type))->getInt("league"));
}

Contest Contest::running(CommandCall& call, const TypeRow& type) {
    return {call, type, runningTurn(type, call.now)};
}

Contest Contest::today(CommandCall& call) {
    return running(call, *TypeSelect::Select("tournaments", daily));
}

std::vector<Contest> Contest::allRunning(CommandCall& call) {
    std::vector<Contest> all;
    for (TypeRow& type : TypeSelect::Select("tournaments")) all.push_back(running(call, type));
    return all;
}

std::optional<Contest> Contest::find(CommandCall& call, int64_t id) {
    for (const Contest& now : allRunning(call))
        if (int64_t first = now.type().getInt("first_id"); first <= id && id <= now.id())
            return Contest(call, now.type(), id - first);
    return {};
}

int64_t Contest::start() const {
    return (_type->getInt("first_day") + _turn * _type->getInt("days")) * aDayLong;
}

int64_t Contest::end() const {
    return start() + _type->getInt("days") * aDayLong;
}

int64_t Contest::room() const {
    return _league ? _call->player() : 0;
}

int64_t Contest::entrant() const {
    return forClubs() ? _call->me().getInt("alliance") : _call->player();
}

Scores::Board Contest::board() const {
    return {"tournament/" + std::to_string(id()) + "/" + std::to_string(room()), forClubs() ? "alliance" : "user"};
}

// The board of clubs holds what people have won for them; this comes on top.
int64_t Contest::pointsOfRegulars(int64_t club, int64_t until) const {
    int64_t sum = 0;
    if (Regulars::isClub(club)) {
        for (const Regular& regular : Regulars::membersOf(club)) sum += regular.stylePoints(start(), until);
        return sum;
    }
    for (const StoredObjects::Row& row : _call->store.objects.load({"alliance", std::to_string(club)}))
        if (auto regular = Regular::find(Convert::parseInteger(row.key).value_or(0));
            regular && row.rowSet == "members")
            sum += regular->stylePoints(std::max(start(), Json::read(row.data)["joined"].integer()), until);
    return sum;
}

std::vector<Scores::Entry> Contest::clubs(int64_t until) const {
    constexpr int64_t most = 500;
    std::vector<Scores::Entry> entries = _call->store.scores.best(board(), most);
    for (int64_t shelf = Regulars::firstClub; shelf <= Regulars::lastClub; ++shelf)
        if (std::ranges::count(entries, shelf, &Scores::Entry::id) == 0) entries.push_back({shelf, 0});
    for (Scores::Entry& club : entries) club.score += pointsOfRegulars(club.id, until);
    return entries;
}

void Contest::keepForClub(CommandCall& call, int64_t club, const Regular& regular, int64_t joined) {
    for (const Contest& contest : allRunning(call))
        if (contest.forClubs() && call.store.scores.of(contest.board(), club))
            call.store.scores.add(contest.board(), club,
                                  regular.stylePoints(std::max(contest.start(), joined), call.now));
}

bool Contest::mayJoin() const {
    return _type->getZML("join_req")->canAfford();
}

std::optional<int64_t> Contest::score() const {
    return _call->store.scores.of(board(), entrant());
}

// The others' devices don't know yet that their club takes part.
void Contest::tellClub() {
    for (TabulonRow& member : (*_call->world.club())["members"])
        if (member.rowKey() != _call->me().id())
            _call->pushes.push_back({member.getLong("userid"), "system", {{"cmd", "tournamentSync"}}});
}

void Contest::addPoints(int64_t points) {
    if (entrant() == 0) return;
    if (forClubs() && !joined()) tellClub();
    _call->store.scores.add(board(), entrant(), points);
    if (points > 0) careerIn(*_call, *_type)->set("open_turn", _turn);
}

int64_t Contest::lastMoment() const {
    constexpr int64_t aNight = 10 * 3600;
    if (_call->now < end()) return _call->now;
    TabulonRowPtr prize = _call->me()["tournament_prizes"]->get(id());
    int64_t seen = (prize ? prize : careerIn(*_call, *_type))->getLong("last_seen");
    return end() - aNight <= seen && seen < end() ? seen : end();
}

Standings Contest::standings() const {
    int64_t until = lastMoment();
    constexpr int32_t stylePoints = 220;
    if (forClubs()) return {_call->store.scores, {}, clubs(until)};
    if (countedCurrency()) {
        auto points = countedCurrency() == stylePoints ? &Regular::stylePoints : &Regular::salonPoints;
        return {_call->store.scores, board(), Regulars::rivals(start(), until, points)};
    }
    std::vector<Regular> rivals = _league ? Regulars::inLeague(_league, start() / aDayLong) : Regular::all();
    return {_call->store.scores, board(), keepingStep(rivals, until)};
}

// What a good regular scores on that day: as much as the player on a usual day of his last week, and more or less by
// luck. A day without him counts half, and one great evening does not raise all others.
int64_t Contest::paceOn(int64_t day) const {
    constexpr int64_t aWeek = 7, farthest = 60;
    constexpr double ofNewcomers = 1000;
    TypeRowPtr dailyType = TypeSelect::Select("tournaments", daily);
    double logarithms = 0, played = 0;
    for (int64_t ago = 1; ago <= aWeek || (played == 0 && ago <= farthest); ++ago)
        if (int64_t score = Contest(*_call, *dailyType, day - ago).score().value_or(0); score > 0) {
            logarithms += std::log(score);
            ++played;
        }
    double usual = played > 0 ? std::exp(logarithms / played) * (aWeek + played) / (2 * aWeek) : ofNewcomers;
    double luck = 0.4 + 1.2 * Regular::all().front().chance(day, "pace/" + _call->me().id().string());
    return std::lround(usual * luck);
}

// A regular's points of a day are the same in each contest.
std::vector<Scores::Entry> Contest::keepingStep(const std::vector<Regular>& rivals, int64_t until) const {
    constexpr int64_t ofAGoodOne = 28'000, step = 5;  // as rounds pay
    std::vector<Scores::Entry> entries;
    for (const Regular& regular : rivals) entries.push_back({regular.id(), 0});
    for (int64_t morning = start(); morning < until; morning += aDayLong) {
        int64_t pace = paceOn(morning / aDayLong), evening = std::min(until, morning + aDayLong);
        for (size_t i = 0; i < rivals.size(); ++i)
            entries[i].score += rivals[i].points(morning, evening) * pace / ofAGoodOne / step * step;
    }
    return entries;
}

bool Contest::rises(const Standings::Line& line) const {
    return _league && line.score > 0 && line.place <= leagueRow(*_type, _league)->getInt("promoted");
}

Contest::Tiers::Tiers(const TypeRow& type, int64_t players) {
    for (const TypeRowPtr& tier :
         TypeSelect::Select("tiered_rewards")->where("group_id", "=", type.getInt("reward_id"))->sort("rank")) {
        bool share = tier->getString("cohort_method") == "Percent";
        int64_t last =
            share ? std::lround(100 * tier->getFloat("cohort_max")) * players / 100 : tier->getInt("cohort_max");
        _all.push_back({tier->id(), std::max<int64_t>(last, 1)});
    }
}

const Contest::Tier* Contest::Tiers::at(int64_t place) const {
    auto found = std::ranges::find_if(_all, [=](const Tier& tier) { return place <= tier.lastPlace; });
    return found == _all.end() ? nullptr : &*found;
}

// Closing

TabulonRowPtr pointsInHand(CommandCall& call) {
    return call.me()["currencies"]->getOrCreate(Constants::Currencies::TournamentPointsId);
}

int64_t momentOfPoints(CommandCall& call) {
    TabulonRowPtr points = pointsInHand(call);
    int64_t won = points->getInt("amount") > 0 ? points->getLong("last_won") : 0;
    return won > 0 ? won : call.now;
}

// A turn for which points are still to come is not over yet.
void Contest::closeWhatIsOver(CommandCall& call) {
    for (TabulonRow& career : call.me()["_tournaments"]) {
        TypeRowPtr type = TypeSelect::Select("tournaments", career.getInt("tournament_type"));
        int64_t open = career.getLong("open_turn");
        if (type && open > 0 && open < runningTurn(*type, momentOfPoints(call))) Contest(call, *type, open).close();
    }
}

// Whoever is closed first is paid by the points that are there. Others may still hand in some of that day, and come to
// the same place: both prizes stay, since nobody loses one that he was shown.
void Contest::close() {
    TabulonRowPtr career = careerIn(*_call, *_type);
    career->set("open_turn", 0);
    if (_call->me()["tournament_prizes"]->get(id())) return;  // the clock was set back into a turn that had its prize
    if (countedCurrency()) return;
    Standings last = standings();
    std::optional<Standings::Line> line = last.lineOf(_call->player());
    if (!line || line->score < 1) return;

    int64_t players = last.playingOf(last.size());
    Tiers tiers(*_type, players);
    int32_t tier = tiers.wonBy(*line) ? tiers.wonBy(*line)->id : 0, ribbon = 0;
    if (rises(*line)) career->set("league", _league + 1);
    if (_type->id() == daily) {
        ribbon = Honours::ribbonOf(*line);
        Honours::add(*_call, _turn, tier, ribbon);
        if (2 * line->place <= players) countEarlierDeed(*_call, "top_half", end() - 1);
    }

    TabulonRowPtr prize = _call->me()["tournament_prizes"]->getOrCreate(id());
    for (auto& [column, value] : Map{{"tournament_type", _type->id()},
                                     {"end", end()},
                                     {"last_seen", career->getLong("last_seen")},
                                     {"rank", line->place},
                                     {"tier_id", tier},
                                     {"ribbon_id", ribbon},
                                     {"league", _league},
                                     {"next_league", career->getInt("league")},
                                     {"claimed", 0}})
        prize->set(column, value);
}

TabulonMLPtr takePrize(TabulonRow& prize) {
    TabulonMLPtr payout = TabulonML::Make(List());
    TypeRowPtr tier = TypeSelect::Select("tiered_rewards", prize.getInt("tier_id"));
    if (!tier || prize.getBool("claimed")) return payout;
    prize.set("claimed", 1);
    payout->merge(tier->getZML("payout"));
    if (TypeRowPtr ribbon = TypeSelect::Select("tournament_ribbons", prize.getInt("ribbon_id")))
        payout->merge(ribbon->getZML("payout"));
    return payout;
}

// Entrants

Map describeEntrant(CommandCall& call, const Standings::Line& line) {
    Value name = line.id == call.player() ? Value(call.me().name()) : tellAbout(call, std::to_string(line.id))["name"];
    return {{"userid", std::to_string(line.id)},
            {"user_name", name},
            {"name", name},
            {"rank", line.place},
            {"score", line.score}};
}
