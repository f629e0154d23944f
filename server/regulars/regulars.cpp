#include "server/regulars/regulars.hpp"

#include <algorithm>
#include <array>

#include "base/time/random.hpp"

namespace {
constexpr int64_t aMinute = 60, anHour = 60 * aMinute, aDay = 24 * anHour, aVisit = 2 * anHour, aFortnight = 14 * aDay;

template <class Test>
std::vector<Regular> regularsWho(Test test) {
    std::vector<Regular> found;
    std::ranges::copy_if(Regular::all(), std::back_inserter(found), test);
    return found;
}
}  // namespace

const std::vector<Regular>& Regular::all() {
    static const std::vector<Regular> regulars = [] {
        std::vector<Regular> made;
        for (int number = 0; number < count; ++number) made.push_back(Regular(number));
        return made;
    }();
    return regulars;
}

std::optional<Regular> Regular::find(int64_t id) {
    if (id < firstId || id >= firstId + count) return {};
    return Regular(static_cast<int>(id - firstId));
}

Map Regular::notice(std::string_view cmd) const {
    return {{"cmd", cmd}, {"from", std::to_string(id())}, {"_n", name()}, {"_p", picture()}};
}

int64_t Regular::club() const {
    bool toad = _number % toAShelf == toAShelf - 1;
    return toad ? 0 : Regulars::firstClub + shelf() - 1;
}

int64_t Regular::arrival() const {
    return 7 * _number % 24 * anHour + 37 * _number % 60 * aMinute;
}

int64_t Regular::lastSeen(int64_t now) const {
    int64_t sinceArrival = (now - arrival() + aDay) % aDay;
    return now - std::max<int64_t>(0, sinceArrival - (aVisit - 1));
}

int64_t Regular::nextSeen(int64_t moment) const {
    return present(moment) ? moment : lastSeen(moment) + aDay - (aVisit - 1);
}

int64_t Regular::duringVisit(int64_t day, std::string_view purpose) const {
    return day * aDay + arrival() + static_cast<int64_t>(chance(day, purpose) * aVisit);
}

int64_t Regular::scoredOnDay(Talent talent, int64_t day, int64_t secondsGone) const {
    constexpr int64_t aRound = 4 * aMinute;
    bool plays = talent == Talent::Bingo;
    int64_t pastMidnight = std::max<int64_t>(0, arrival() + aVisit - aDay);  // of the visit that began the day before
    int64_t played = std::min(secondsGone, pastMidnight) + std::clamp<int64_t>(secondsGone - arrival(), 0, aVisit);
    int talented = plays ? skill() : (61 * _number + 40) % 100;
    auto whole = static_cast<int64_t>((2000 + 300 * talented) * (0.5 + chance(day, plays ? "points" : "style")));
    return whole * (played / aRound) / (aVisit / aRound);
}

// What is over never changes, so that a board of many years adds up each day once.
int64_t Regular::scoredOnDaysBefore(Talent talent, int64_t day) const {
    constexpr int64_t firstDay = 20454;  // 2026
    static thread_local std::array<std::vector<int64_t>, 2 * count> allSums;
    std::vector<int64_t>& sums = allSums[static_cast<size_t>(2 * _number + static_cast<int>(talent))];
    if (sums.empty()) sums.push_back(0);
    while (std::ssize(sums) <= day - firstDay)
        sums.push_back(sums.back() + scoredOnDay(talent, firstDay + std::ssize(sums) - 1, aDay));
    if (day >= firstDay) return sums[static_cast<size_t>(day - firstDay)];
    int64_t missing = 0;
    for (; day < firstDay; ++day) missing -= scoredOnDay(talent, day, aDay);
    return missing;
}

int64_t Regular::scored(Talent talent, int64_t from, int64_t until) const {
    if (until <= from) return 0;
    return scoredOnDaysBefore(talent, until / aDay) + scoredOnDay(talent, until / aDay, until % aDay) -
           scoredOnDaysBefore(talent, from / aDay) - scoredOnDay(talent, from / aDay, from % aDay);
}

std::vector<Regular::Call> Regular::calls(int64_t from, int64_t until) const {
    std::vector<Call> made;
    for (int64_t day = from / aDay - 1; day <= until / aDay; ++day) {  // a visit may last past midnight
        auto ofThatDay = static_cast<int64_t>(usualCalls - 2 + 5 * chance(day, "calls"));
        for (int64_t nth = 0; nth < ofThatDay; ++nth) {
            std::string call = "call " + std::to_string(nth);
            int64_t time = duringVisit(day, call);
            if (from < time && time <= until)
                made.push_back({time, 1 + static_cast<int32_t>(75 * chance(day, "ball of " + call))});
        }
    }
    return made;
}

// Never on the last day, so that no visit reaches into the next fortnight.
int64_t Regular::collectionOf(int64_t fortnight) const {
    constexpr int64_t days = aFortnight / aDay;
    auto day = static_cast<int64_t>(chance(fortnight, "collection") * (days - 1));
    return duringVisit(fortnight * days + day, "collection");
}

int64_t Regular::collections(int64_t from, int64_t until) const {
    int64_t sum = 0;
    for (int64_t nth = from / aFortnight; nth <= until / aFortnight; ++nth)
        sum += from < collectionOf(nth) && collectionOf(nth) <= until;
    return sum;
}

int64_t Regular::lastCollection(int64_t now) const {
    int64_t latest = collectionOf(now / aFortnight);
    return latest <= now ? latest : collectionOf(now / aFortnight - 1);
}

double Regular::chance(int64_t day, std::string_view purpose) const {
    auto seed = static_cast<uint64_t>(day * count + _number);
    for (char letter : purpose) seed = seed * 1099511628211u + static_cast<unsigned char>(letter);
    Random dice;
    dice.seed(seed);
    return dice.number();
}

std::vector<Regular> Regulars::present(int64_t now) {
    return regularsWho([&](const Regular& regular) { return regular.present(now); });
}

std::vector<Regular> Regulars::membersOf(int64_t club) {
    return regularsWho([&](const Regular& regular) { return club != 0 && regular.club() == club; });
}

std::vector<Scores::Entry> Regulars::rivals(int64_t from, int64_t until, Points points) {
    std::vector<Scores::Entry> entries;
    for (const Regular& regular : Regular::all()) entries.push_back({regular.id(), (regular.*points)(from, until)});
    return entries;
}

std::vector<Regular> Regulars::inLeague(int league, int64_t day) {
    constexpr int64_t toALeague = 19;
    constexpr int better = 6;  // by a league
    std::vector<Regular> drawn =
        regularsWho([&](const Regular& regular) { return regular.skill() >= better * (league - 1); });
    std::string purpose = "league " + std::to_string(league);
    std::ranges::sort(drawn, {}, [&](const Regular& regular) { return regular.chance(day, purpose); });
    drawn.erase(drawn.begin() + toALeague, drawn.end());
    return drawn;
}
