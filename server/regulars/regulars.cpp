#include "server/regulars/regulars.hpp"

#include <algorithm>
#include <array>

#include "base/time/random.hpp"

namespace {
constexpr int64_t anHour = 3600, aDay = 24 * anHour, aVisit = 2 * anHour, aFortnight = 14 * aDay;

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

std::string Regular::picture() const {
    constexpr int64_t pictures = 16;
    int64_t number = id() % pictures + 1;
    return "clients/art/avatar-" + std::string(number < 10 ? "0" : "") + std::to_string(number) + ".png";
}

Map Regular::notice(std::string_view cmd) const {
    return {{"cmd", cmd}, {"from", std::to_string(id())}, {"_n", name()}, {"_p", picture()}};
}

int64_t Regular::club() const {
    bool toad = _number % toAShelf == toAShelf - 1;
    return toad ? 0 : Regulars::firstClub + shelf() - 1;
}

int64_t Regular::arrival() const {
    return 7 * _number % 24 * anHour;
}

int64_t Regular::lastSeen(int64_t now) const {
    int64_t sinceArrival = (now - arrival() + aDay) % aDay;
    return now - std::max<int64_t>(0, sinceArrival - (aVisit - 1));
}

int64_t Regular::scoredOnDay(Talent talent, int64_t day, int64_t secondsGone) const {
    bool plays = talent == Talent::Bingo;
    int skill = (plays ? 37 * _number : 61 * _number + 40) % 100;
    int64_t pastMidnight = std::max<int64_t>(0, arrival() + aVisit - aDay);  // of the visit that began the day before
    int64_t played = std::min(secondsGone, pastMidnight) + std::clamp<int64_t>(secondsGone - arrival(), 0, aVisit);
    auto whole = static_cast<int64_t>((2000 + 300 * skill) * (0.5 + chance(day, plays ? "points" : "style")));
    return whole * played / aVisit;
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
    constexpr int64_t aDayLong = 4, apart = aDay / aDayLong;
    constexpr const char* moments[] = {"call 1", "call 2", "call 3", "call 4"};
    constexpr const char* balls[] = {"ball 1", "ball 2", "ball 3", "ball 4"};
    std::vector<Call> made;
    for (int64_t day = from / aDay; day <= until / aDay; ++day)
        for (int64_t nth = 0; nth < aDayLong; ++nth) {
            auto at = static_cast<int64_t>((static_cast<double>(nth) + chance(day, moments[nth])) * apart);
            int64_t time = day * aDay + at;
            if (from < time && time <= until)
                made.push_back({time, 1 + static_cast<int32_t>(75 * chance(day, balls[nth]))});
        }
    return made;
}

int64_t Regular::collectionOf(int64_t fortnight) const {
    return fortnight * aFortnight + static_cast<int64_t>(chance(fortnight, "collection") * aFortnight);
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

std::vector<Scores::Entry> Regulars::rivals(int64_t from, int64_t until) {
    std::vector<Scores::Entry> entries;
    for (const Regular& regular : Regular::all()) entries.push_back({regular.id(), regular.points(from, until)});
    return entries;
}

std::vector<Scores::Entry> Regulars::salonRivals(int64_t from, int64_t until) {
    std::vector<Scores::Entry> entries;
    for (const Regular& regular : Regular::all()) entries.push_back({regular.id(), regular.salonPoints(from, until)});
    return entries;
}

std::vector<Scores::Entry> Regulars::styleRivals(int64_t from, int64_t until) {
    std::vector<Scores::Entry> entries;
    for (const Regular& regular : Regular::all()) entries.push_back({regular.id(), regular.stylePoints(from, until)});
    return entries;
}

std::vector<Scores::Entry> Regulars::leagueRivals(int league, int64_t from, int64_t until) {
    constexpr size_t toALeague = 19;
    std::vector<Regular> drawn = Regular::all();
    std::string purpose = "league " + std::to_string(league);
    std::ranges::sort(drawn, {}, [&](const Regular& regular) { return regular.chance(from / aDay, purpose); });

    std::vector<Scores::Entry> entries;
    for (size_t i = 0; i < toALeague; ++i)
        entries.push_back({drawn[i].id(), drawn[i].points(from, until) * (2 + league) / 10});
    return entries;
}
