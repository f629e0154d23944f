/*
 * Answers questions about scheduled events from the server's own timetable. A CalendarEntry wraps
 * one item of it, and commands get theirs by id through need or needRunning. Shared rules ask
 * through OperationLink instead, which answerFromCalendar points to a CalendarAnswers that reads
 * the timetable at the first question and keeps the entries.
 */
#include "server/commands/liveops/calendar.hpp"

#include <deque>

#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "framework/scheduler/scheduler.hpp"
#include "net/pipeline/server_time.hpp"
#include "server/commands/command.hpp"
#include "server/definitions/schedule.hpp"

// The data is JSON inside a text column. It is read from _item, as the parameter has been moved
// from by then, so _item must stay declared before _data.
CalendarEntry::CalendarEntry(Value item) : _item(std::move(item)), _data(Json::read(_item["data"].text())) {}

CalendarEntry CalendarEntry::need(CommandCall& call, std::string_view parameter) {
    Value item = Timetable::find(call.definitions, call.number(parameter));
    call.need(!item.none());
    return CalendarEntry(item);
}
CalendarEntry CalendarEntry::needRunning(CommandCall& call, std::string_view parameter) {
    call.need(need(call, parameter).active());
    return need(call, parameter);
}

// Gives null when the entry names no row for this table.
TypeRowPtr CalendarEntry::typeRow(std::string_view table) const {
    const Value& id = _data["typeTables"][table];
    return id.none() ? nullptr : TypeSelect::Select(table, id);
}
// Creates the row when the player has none yet, so even a mere look leaves one behind.
TabulonRowPtr CalendarEntry::mine(CommandCall& call) const {
    return call.me()["scheduler_data"]->getOrCreate(id());
}

// Both ends belong to it: from 100 to 200 it runs at 100 and at 200, and has ended at 201.
bool CalendarEntry::active() const {
    return startTime() <= ServerTime::Now() && !ended();
}
bool CalendarEntry::ended() const {
    return endTime() < ServerTime::Now();
}
// "preview_time" goes before "promoTime" when the data has both.
int32_t CalendarEntry::promoTime() const {
    return Convert::needInteger32(_data[_data["preview_time"].none() ? "promoTime" : "preview_time"]);
}
int32_t CalendarEntry::firstTypeId() const {
    const Map* rows = _data["typeTables"].ifMap();
    return rows && !rows->empty() ? Convert::needInteger32(rows->at(0).value) : 0;
}

namespace {
// Knows as much of the calendar as a device that starts now. Most commands never ask, and nothing is read for them.
class CalendarAnswers : public OperationLink {
public:
    explicit CalendarAnswers(const Definitions& definitions) : _definitions(definitions) {}

    bool operationsCreated() override { return true; }
    Operations operationsOfThread(int32_t thread) override {
        return where([=](CalendarEntry& entry) { return entry.thread() == thread; });
    }
    Operations operationsOfCategory(const Text& category) override {
        return where([&](CalendarEntry& entry) { return entry.category() == category.view(); });
    }
    // Finds only what lies within the window that where has loaded.
    ScheduledOperation* operation(int32_t id) override {
        return ScheduledOperation::Named(id, where([](CalendarEntry&) { return true; }));
    }

private:
    Operations where(const std::function<bool(CalendarEntry&)>& passes) {
        int64_t now = ServerTime::Now();
        // Read once, around the time of the first question; later questions use the same entries.
        if (_entries.empty())
            for (const Value& item :
                 Timetable::between(_definitions, now - Scheduler::hindsight(), now + Scheduler::foresight()))
                _entries.emplace_back(item);
        Operations found;
        for (CalendarEntry& entry : _entries)
            if (passes(entry)) found.push_back(&entry);
        return found;
    }

    const Definitions& _definitions;
    // A deque, because the answers point into it and adding at its end moves no entry. Those
    // pointers last only as long as this object.
    std::deque<CalendarEntry> _entries;
};
}  // namespace

void answerFromCalendar(const Definitions& definitions) {
    OperationLink::use<CalendarAnswers>(definitions);
}
