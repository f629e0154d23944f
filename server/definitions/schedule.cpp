#include "server/definitions/schedule.hpp"

namespace {
constexpr int64_t day = 86400, mostAtOnce = 500;
constexpr int64_t apart = 1000;  // ids of one row's occurrences: more than there are rows
}  // namespace

List Timetable::between(const Definitions& definitions, int64_t from, int64_t until) {
    List items;
    for (auto& [key, row] : definitions.rows("_schedule")) {
        int64_t pause = row["every_days"].integer() * day, length = row["days"].integer() * day;
        if (pause <= 0) continue;
        int64_t first = row["first_day"].integer() * day;
        for (int64_t number = std::max<int64_t>(0, (from - first - length) / pause); items.size() < mostAtOnce;
             ++number) {
            int64_t start = first + number * pause;
            if (start > until) break;
            if (start + length < from) continue;
            Map item{{"id", number * apart + row["id"].integer()}, {"parent", 0}};
            for (const char* column : {"thread", "trigger", "type_id", "category"}) item.set(column, row[column]);
            item.set("start_time", start);
            item.set("end_time", start + length - 1);
            item.set("data", row["data"]);
            items.add(item);
        }
    }
    return items;
}

Value Timetable::current(const Definitions& definitions, int64_t thread, int64_t now) {
    for (const Value& item : between(definitions, now, now))
        if (item["thread"].integer() == thread && item["start_time"].integer() <= now) return item;
    return {};
}
