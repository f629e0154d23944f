#pragma once

#include <optional>
#include <vector>

#include "data/types/type_row.hpp"
#include "framework/states/state_machine.hpp"

// One entry of the server's calendar, such as a live event or a part of one. It waits, runs and ends by the server's
// clock, whatever screen is open. All times are whole server seconds.
class ScheduledItem : public StateMachine {
public:
    explicit ScheduledItem(Map row);

    int id() const { return integer("id"); }
    int series() const { return integer("series"); }  // 0 unless it is one occurrence of many
    int threadTypeId() const { return integer("thread"); }
    TypeRowPtr thread() const;  // what kind of events it belongs to, from "scheduler_threads"; or none
    int triggerTypeId() const { return integer("trigger"); }
    TypeRowPtr trigger() const;  // from "scheduler_triggers"
    int typeId() const { return integer("type_id"); }
    Text category() const;
    int64_t startTime() const { return _start; }
    int64_t endTime() const { return _end; }
    // Read anew each time; none when it is no JSON object.
    std::optional<Map> data() const;
    const Map& rowData() const { return _row; }

    bool started() const;
    bool active() const;  // the last second included
    bool ended() const;
    int64_t timeLeft() const;        // 0 unless it is active
    int64_t timeUntilStart() const;  // 0 once it has started

    ScheduledItem* parent() const { return _parent; }
    const std::vector<ScheduledItem*>& children() const { return _children; }

    class StatePending;
    class StateActive;
    class StateEnded;

private:
    friend struct Schedule;
    void begin();  // its first state
    int integer(std::string_view key) const;

    Map _row;
    int64_t _start, _end;
    ScheduledItem* _parent = nullptr;
    std::vector<ScheduledItem*> _children;
};
