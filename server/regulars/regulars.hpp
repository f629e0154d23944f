#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "server/store/scores.hpp"

// One of the neighbours whom the game plays, so that nobody is alone at home. Nothing of a regular runs or is kept: all
// is a function of the clock, and asking twice gives the same answer. Moments are seconds since 1970.
class Regular {
public:
    static constexpr int count = 120;
    static const std::vector<Regular>& all();
    static std::optional<Regular> find(int64_t id);

    int64_t id() const { return firstId + _number; }
    std::string name() const;     // "Inkblot Ida"
    std::string picture() const;  // a path on this server
    int level() const { return 7 + 17 * _number % 40; }
    int skill() const { return 37 * _number % 100; }  // at bingo
    int shelf() const { return _number / toAShelf + 1; }
    // The shelf's club. The last of each shelf, a Toad, has none, 0, and is free for the clubs that players found.
    int64_t club() const;
    bool leadsClub() const { return _number % toAShelf == 0; }

    // In for two hours of every day; about ten always are. Whatever a regular does happens in such a visit.
    bool present(int64_t now) const { return lastSeen(now) == now; }
    int64_t lastSeen(int64_t now) const;
    int64_t nextSeen(int64_t moment) const;                            // that moment, or the begin of the next visit
    int64_t duringVisit(int64_t day, std::string_view purpose) const;  // some moment of that day's visit
    Map notice(std::string_view cmd) const;  // as players' games tell each other what they have done

    // Scored between two moments: round by round, while the regular is in.
    int64_t points(int64_t from, int64_t until) const { return scored(Talent::Bingo, from, until); }
    int64_t salonPoints(int64_t from, int64_t until) const { return points(from, until) / 600; }
    int64_t stylePoints(int64_t from, int64_t until) const { return scored(Talent::Crafting, from, until) / 600; }

    // What the regular does for a club after one moment, up to and with another: two to six balls a day, and how many
    // collections, one every other week.
    struct Call {
        int64_t time;
        int32_t ball;
    };
    static constexpr int64_t usualCalls = 4;  // a day
    std::vector<Call> calls(int64_t from, int64_t until) const;
    int64_t collections(int64_t from, int64_t until) const;
    int64_t lastCollection(int64_t now) const;  // when it was

    // From 0 to below 1, and always the same for one day and purpose: in place of dice.
    double chance(int64_t day, std::string_view purpose) const;

private:
    static constexpr int64_t firstId = 900001;
    static constexpr int toAShelf = 10;
    enum class Talent : uint8_t { Bingo, Crafting };
    explicit Regular(int number) : _number(number) {}
    int64_t arrival() const;  // seconds after midnight
    int64_t scored(Talent talent, int64_t from, int64_t until) const;
    int64_t scoredOnDay(Talent talent, int64_t day, int64_t secondsGone) const;
    int64_t scoredOnDaysBefore(Talent talent, int64_t day) const;
    int64_t collectionOf(int64_t fortnight) const;  // its moment

    int _number;  // from 0
};

namespace Regulars {
// The shelves are clubs, open to all. Those of players take other ids.
inline constexpr int64_t firstClub = 9001, lastClub = 9012;
inline bool isClub(int64_t id) {
    return id >= firstClub && id <= lastClub;
}

std::string nameOf(int64_t club);

std::vector<Regular> present(int64_t now);
std::vector<Regular> membersOf(int64_t club);

// For Standings: all of them, with their points of that kind between the moments.
using Points = int64_t (Regular::*)(int64_t from, int64_t until) const;
std::vector<Scores::Entry> rivals(int64_t from, int64_t until, Points points = &Regular::points);
// The nineteen of a league, 1 to 8, in the week that begins on that day. The higher the league, the fewer play badly.
std::vector<Regular> inLeague(int league, int64_t day);
}  // namespace Regulars
