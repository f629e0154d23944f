#include "server/definitions/schedule.hpp"

#include <algorithm>
#include <chrono>
#include <limits>

#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"

namespace {
constexpr int64_t day = 86400;
constexpr size_t mostAtOnce = 500;
using Timetable::idsOfATurn;
constexpr int64_t never = 1'000'000'000'000;

// The occurrences of one row, counted from 0.
struct Turns {
    explicit Turns(const Value& scheduled)
        : row(scheduled),
          first(Timetable::dayOf(row["first_day"]) * day),
          pause(comesOnce() ? never : row["every_days"].integer() * day),
          length(row["days"].integer() * day) {}

    bool comesOnce() const { return row["every_days"].none(); }
    int64_t start(int64_t number) const { return first + number * pause; }
    int64_t firstAfter(int64_t moment) const {  // that is not over by then
        return moment < first + length ? 0 : (moment - first - length) / pause + 1;
    }
    Map item(int64_t number) const {
        Map item{{"id", number * idsOfATurn + row["id"].integer()}, {"series", row["id"]}, {"parent", parent(number)}};
        for (const char* column : {"thread", "trigger", "type_id", "category"}) item.set(column, row[column]);
        item.set("start_time", start(number));
        item.set("end_time", start(number) + length - 1);
        item.set("data", data(number));
        return item;
    }
    // A child keeps step with its parent: both have the same days.
    int64_t parent(int64_t number) const {
        return row["parent"].none() ? 0 : number * idsOfATurn + row["parent"].integer();
    }
    // Each occurrence of a leaderboard has a tournament of its own. Rows that take turns share a tournament's turns.
    Value data(int64_t number) const {
        Value written = row["first_tournament"].none() ? Value() : Json::read(Convert::text(row["data"]));
        if (!written.ifMap()) return row["data"];
        Map counted = *written.ifMap();
        counted.set("tournament_id", row["first_tournament"].integer() +
                                         number * std::max<int64_t>(1, row["tournament_step"].integer()));
        return Json::write(counted);
    }

    const Value& row;
    int64_t first, pause, length;
};

const Value& threadOf(const Definitions& definitions, const Value& row) {
    return definitions.rows("scheduler_threads")[Convert::text(row["thread"]).view()];
}
bool played(const Definitions& definitions, const Value& row) {
    return Turns(row).pause > 0 && threadOf(definitions, row)["active"].integer() == 1;
}

// The rows that come once. Where only one of a thread is on at a time, they take the place of what would be on then.
class Guests {
public:
    explicit Guests(const Definitions& definitions) : _definitions(definitions) {
        for (auto& [key, row] : definitions.rows("_schedule"))
            if (Turns turns(row); turns.comesOnce()) _guests.push_back(turns);
    }
    bool replace(const Turns& turns, int64_t number) const {
        int64_t start = turns.start(number);
        return !turns.comesOnce() && std::ranges::any_of(_guests, [&](const Turns& guest) {
            return guest.row["thread"] == turns.row["thread"] && start < guest.first + guest.length &&
                   guest.first < start + turns.length &&
                   threadOf(_definitions, turns.row)["_one_at_a_time"].integer() == 1;
        });
    }

private:
    const Definitions& _definitions;
    std::vector<Turns> _guests;
};
}  // namespace

int64_t Timetable::dayOf(const Value& cell) {
    std::vector<std::string_view> parts = Strings::split(cell.text(), "-");
    if (parts.size() != 3) return cell.integer();
    auto part = [&](size_t i) { return static_cast<int>(Convert::parseInteger(parts[i]).value_or(0)); };
    std::chrono::year_month_day date{std::chrono::year(part(0)), std::chrono::month(static_cast<unsigned>(part(1))),
                                     std::chrono::day(static_cast<unsigned>(part(2)))};
    return date.ok() ? std::chrono::sys_days(date).time_since_epoch().count() : 0;
}

List Timetable::between(const Definitions& definitions, int64_t from, int64_t until) {
    List items;
    Guests guests(definitions);
    for (auto& [key, row] : definitions.rows("_schedule")) {
        if (!played(definitions, row)) continue;
        Turns turns(row);
        for (int64_t number = turns.firstAfter(from); turns.start(number) <= until && items.size() < mostAtOnce;
             ++number)
            if (!guests.replace(turns, number)) items.add(turns.item(number));
    }
    return items;
}

Value Timetable::find(const Definitions& definitions, int64_t id) {
    constexpr int64_t last = std::numeric_limits<int32_t>::max();  // of ids, and of the clients' moments
    const Value& row = definitions.rows("_schedule")[std::to_string(id % idsOfATurn)];
    if (id > last || !played(definitions, row)) return {};
    Map item = Turns(row).item(id / idsOfATurn);
    return item["end_time"].integer() <= last ? Value(item) : Value();
}

Value Timetable::current(const Definitions& definitions, int64_t thread, int64_t now) {
    Guests guests(definitions);
    for (auto& [key, row] : definitions.rows("_schedule")) {
        Turns turns(row);
        if (row["thread"].integer() != thread || turns.pause <= 0) continue;
        int64_t number = turns.firstAfter(now);
        if (turns.start(number) <= now && !guests.replace(turns, number)) return turns.item(number);
    }
    return {};
}
