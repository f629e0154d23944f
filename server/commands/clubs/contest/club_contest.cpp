/*
 * Works out each club's score for a week, ranks the clubs and hands out prizes once the week is
 * over. A score is the stored part that people brought in plus the regulars' part, computed anew
 * from the clock, and the sum is written to the week's board, from which places are read. Closing
 * goes through all weeks not yet closed, writes the final scores, awards medals and crowns, and
 * pays the members. The last closed week is noted in the store, and both the closing and the
 * payment of latecomers depend on that note.
 */
#include "server/commands/clubs/contest/club_contest.hpp"

#include <algorithm>
#include <ranges>

#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/settling.hpp"
#include "server/regulars/regulars.hpp"

// Scores

int64_t ClubContest::until() const {
    // For a week that is over the regulars' score stops growing at its end, however late it is
    // asked for.
    return std::min(_call->now, _week.end);
}

// A shelf's nine score for it also when one of them has given up the chair.
int64_t ClubContest::scoreOfShelf(int64_t shelf) const {
    int64_t score = _call->store.scores.of(_week.byPeople(), shelf).value_or(0);
    for (const Regular& regular : Regulars::membersOf(shelf)) score += _week.scoreOf(regular, _week.start, until());
    return score;
}

int64_t ClubContest::scoreOf(const Club& club) const {
    if (club.shelf()) return scoreOfShelf(club.id());
    int64_t score = _call->store.scores.of(_week.byPeople(), club.id()).value_or(0);
    // A regular who joined in mid-week scores from then on, one who joined earlier from the start
    // of the week.
    for (auto& [member, regular] : club.regulars())
        score += _week.scoreOf(regular, std::max(_week.start, member->getLong("joined")), until());
    return score;
}

void ClubContest::write(int64_t club, int64_t score) const {
    Scores& scores = _call->store.scores;
    // A missing score differs from every number, so even a 0 is stored and puts the club on the
    // board.
    if (scores.of(_week.board(), club) != score) scores.set(_week.board(), club, score);
}

// Regulars play for every club, also while none of its people look.
Standings ClubContest::standings() const {
    // A founded club's score depends on the regulars it has when asked, so after the end the
    // stored one stands. A shelf's can be worked out again at any time.
    bool runs = _call->now < _week.end;
    for (int64_t id : Club::all(*_call)) {
        if (Regulars::isClub(id))
            write(id, scoreOfShelf(id));
        else if (std::optional<Club> founded = runs ? Club::find(*_call, id) : std::nullopt)
            write(id, scoreOf(*founded));
    }
    return {_call->store.scores, _week.board()};
}

// The end of a week

TypeRowPtr ClubContest::prizeFor(int64_t place) {
    // Rows are tried in table order, and a last_place of 0 has no limit: with 1, 3 and 0, place 2
    // gets the second row and place 40 the third.
    for (TypeRow& prize : TypeSelect::Select("club_rewards"))
        if (int32_t last = prize.getInt("last_place"); last == 0 || place <= last) return prize.shared();
    return nullptr;
}

namespace {
// Not a club, but the object that holds the note on the last closed week.
const StoredObjects::Name everyClub{"alliance", "0"};

int64_t lastClosedWeek(CommandCall& call) {
    return call.store.objects.columns(everyClub, "_closed")["week"].integer();
}
}  // namespace

void ClubContest::closeWhatIsOver(CommandCall& call) {
    constexpr size_t mostWeeks = 12;
    int64_t closed = lastClosedWeek(call);
    auto note = [&](int64_t week) {
        call.store.objects.save(everyClub, {"_closed", "", Json::write(Map{{"week", week}})});
    };
    ClubWeek running = ClubWeek::now(call);
    if (closed > running.id) return note(running.before(call).id);  // the clock ran ahead then
    std::vector<ClubContest> over;
    // After a long time without anybody the first of them counts, too: people have only played in that one.
    for (ClubWeek week = running.before(call); week.id > closed && (closed > 0 || over.size() < mostWeeks);
         week = week.before(call)) {
        // Replaces the oldest week found so far once there are 13. Of 20 open weeks the 12 latest
        // remain, and the 20th back; the seven between are skipped.
        if (over.size() > mostWeeks) over.pop_back();
        over.emplace_back(call, week);
    }
    if (over.empty()) return;

    std::vector<Club> all;
    for (int64_t id : Club::all(call))
        if (std::optional<Club> club = Club::findInContest(call, id)) all.push_back(*club);
    // The list runs from the latest week to the oldest. Walking it backwards lets a later week's
    // crown overwrite an earlier one.
    for (const ClubContest& contest : over | std::views::reverse) contest.close(all);
    // Closed clubs still take part in the weeks above, so they are dropped only afterwards.
    for (Club& club : all)
        if (club.closed()) club.forget();
    // The front is the latest week, so one note covers them all.
    note(over.front()._week.id);
}

void ClubContest::close(std::vector<Club>& clubs) const {
    // All scores must be written before any place is read, or clubs would be ranked against
    // outdated ones.
    for (const Club& club : clubs) write(club.id(), scoreOf(club));
    Standings last(_call->store.scores, _week.board());
    for (Club& club : clubs)
        if (std::optional<Standings::Line> line = last.lineOf(club.id())) award(club, *line);
}

void ClubContest::award(Club& club, const Standings::Line& line) const {
    TypeRowPtr prize = prizeFor(line.place);
    if (!prize) return;
    if (line.score > 0) {
        TabulonRowPtr medals = club.rows()["club_rewards"]->getOrCreate(prize->id());
        medals->set("tier", prize->id());
        medals->set("count", medals->getInt("count") + 1);
        _call->store.scores.add(allTime(), club.id(), prize->getInt("worth"));
    }

    // One week's length after the end: a week from 1000 to 1700 crowns until 2400. If that has
    // passed already, nobody is crowned.
    int64_t crownEnds = 2 * _week.end - _week.start;
    bool crowned = line.place == 1 && line.score > 0 && crownEnds > _call->now;
    for (TabulonRow& member : &club.members()) {
        bool regular = Regular::find(member.getLong("userid")).has_value();
        if (crowned && (regular || deedsOf(member) > 0))
            _call->world.user(member.getString("userid")).defaultRow()->set("club_badge_until", crownEnds);
        if (!regular) pay(club, member, *prize, line);
    }
    // Those who have left can get the prize, but no crown.
    for (TabulonRow& gone : &club.leftThisWeek()) pay(club, gone, *prize, line);
}

void ClubContest::pay(const Club& club, const TabulonRow& member, const TypeRow& prize,
                      const Standings::Line& line) const {
    int64_t deeds = deedsOf(member);
    if (deeds == 0) return;
    TabulonRowPtr won = _call->world.user(member.getString("userid"))["club_prizes"]->getOrCreate(_week.id);
    // Compared from left to right: 3 deeds for a club with 900 points outweigh 2 for one with
    // 5000, but any club that scored outweighs one that did not. An equal result leaves the row as
    // it is.
    auto weight = [](int64_t score, int64_t done) { return std::tuple(score > 0, done, score); };
    if (weight(won->getLong("score"), won->getLong("deeds")) >= weight(line.score, deeds)) return;
    for (auto& [column, value] : Map{{"schedule_id", _week.id},
                                     {"deeds", deeds},
                                     {"prize", prize.id()},
                                     {"rank", line.place},
                                     {"score", line.score},
                                     {"club", club.rows().name()}})
        won->set(column, value);
}

void ClubContest::payLatecomer(const Club& club, const TabulonRow& member) const {
    // The deed must be counted before this call, and the member must be the caller, whose claim is
    // checked next. While the week is not closed, the closing will pay him.
    if (deedsOf(member) != 1 || lastClosedWeek(*_call) < _week.id) return;
    if (_call->me().personal()->getLong(claimedWeek) == _week.id) return;
    write(club.id(), scoreOf(club));
    std::optional<Standings::Line> line = Standings(_call->store.scores, _week.board()).lineOf(club.id());
    if (TypeRowPtr prize = line ? prizeFor(line->place) : nullptr) pay(club, member, *prize, *line);
}

// Balls and collections. One is enough; a chair alone is not.
int64_t ClubContest::deedsOf(const TabulonRow& member) const {
    // A count belongs to the week noted beside it. With called 7 for week 41 and claim_count 2 for
    // week 42, week 42 has 2 deeds.
    auto counted = [&](const char* count, const char* schedule) {
        return member.getLong(schedule) == _week.id ? member.getLong(count) : 0;
    };
    return counted("called", "called_schedule") + counted("claim_count", "claim_schedule");
}

namespace {
// Whoever comes first after the end closes the week for all.
const Settling closeClubWeeks("club_contest", [](CommandCall& call, Elapsed) {
    // Somebody who has left his club since can still set off the closing.
    bool hadClub = call.me().personal()->getLong("club_card_schedule") != 0;
    if (hadClub || call.me().getInt("alliance") != 0) ClubContest::closeWhatIsOver(call);
});
}  // namespace
