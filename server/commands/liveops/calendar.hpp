#pragma once

#include "data/live/row.hpp"
#include "data/ml/features/feature_link.hpp"

class Definitions;
struct CommandCall;

// One occurrence in the calendar, as the server's commands and rules see it. It runs from its first second to its last,
// so that it does whenever a device says so.
class CalendarEntry : public ScheduledOperation {
public:
    explicit CalendarEntry(Value item);  // of the Timetable
    // The one whose id the parameter holds. These refuse the command when there is none, or when it does not run.
    static CalendarEntry need(CommandCall& call, std::string_view parameter = "schedulerId");
    static CalendarEntry needRunning(CommandCall& call, std::string_view parameter = "schedulerId");

    int32_t id() const override { return integer("id"); }
    int32_t series() const override { return integer("series"); }
    int32_t thread() const { return integer("thread"); }
    std::string_view category() const { return _item["category"].text(); }
    const Value& data() const { return _data; }
    TypeRowPtr typeRow(std::string_view table) const;  // that its data names, or none
    TabulonRowPtr mine(CommandCall& call) const;       // the player's row of "scheduler_data"

    bool active() const override;
    bool ended() const override;
    int32_t startTime() const override { return integer("start_time"); }
    int32_t endTime() const override { return integer("end_time"); }
    int32_t promoTime() const override;
    int32_t firstTypeId() const override;

private:
    int32_t integer(std::string_view key) const { return static_cast<int32_t>(_item[key].integer()); }

    Value _item, _data;
};

// Lets the rules of the current world ask about the calendar, as those on a device can.
void answerFromCalendar(const Definitions& definitions);
