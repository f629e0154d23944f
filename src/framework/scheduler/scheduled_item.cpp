/*
 * Takes one calendar row through pending, active and ended by comparing its two parsed times with
 * the server clock. begin() chooses the first state; from there a one-second timer in the pending
 * and active states looks at the clock, raises the Scheduler event and then changes state. The
 * time queries compute their answers from the clock on each call, so they can run ahead of the
 * state until the next tick.
 */
#include "framework/scheduler/scheduled_item.hpp"

#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/scheduler/scheduler.hpp"
#include "net/pipeline/server_time.hpp"

// States

class ScheduledItem::StateEnded : public StateOf<ScheduledItem> {};

class ScheduledItem::StateActive : public StateOf<ScheduledItem> {
    void enter() override {
        // Covers an item whose end passed while it was still pending: it becomes active and ends
        // at once, with both events raised.
        if (_m->timeLeft() == 0) return end();
        _timer = TickingTimer(this, 1, [this] {
            // With an end of 100, timeLeft() is already 0 at second 100, so the state ends there,
            // while ended() turns true at 101.
            if (_m->timeLeft() < 1) end();
        });
    }
    void end() {
        (*Scheduler::OnBecameEnded)(*_m);
        toState<StateEnded>();
    }
    TickingTimer _timer;
};

class ScheduledItem::StatePending : public StateOf<ScheduledItem> {
    void enter() override {
        if (_m->timeUntilStart() == 0) return start();
        _timer = TickingTimer(this, 1, [this] {
            if (_m->timeUntilStart() < 1) start();
        });
    }
    void start() {
        (*Scheduler::OnBecameActive)(*_m);
        toState<StateActive>();
    }
    TickingTimer _timer;
};

// An item that is already over goes straight to ended, without raising OnBecameEnded.
void ScheduledItem::begin() {
    if (active())
        toState<StateActive>();
    else if (!started())
        toState<StatePending>();
    else
        toState<StateEnded>();
}

// The row

ScheduledItem::ScheduledItem(Map row)
    : _row(std::move(row)),
      _start(Convert::integer(_row["start_time"]).value_or(0)),
      _end(Convert::integer(_row["end_time"]).value_or(0)) {}

int ScheduledItem::integer(std::string_view key) const {
    return Convert::integer32(_row[key]).value_or(0);
}

TypeRowPtr ScheduledItem::thread() const {
    return TypeSelect::Select("scheduler_threads", threadTypeId());
}
TypeRowPtr ScheduledItem::trigger() const {
    return TypeSelect::Select("scheduler_triggers", triggerTypeId());
}

Text ScheduledItem::category() const {
    return Convert::text(_row["category"]);
}

// A missing or empty field gives an empty map, and text is parsed as JSON first. Anything that
// then is no object gives none, so callers can tell "no data" from unusable data.
std::optional<Map> ScheduledItem::data() const {
    const Value& stored = _row["data"];
    if (stored.none() || stored.text("-").empty()) return Map();
    Value read = stored.ifText() ? Json::read(stored.text()) : stored;
    return read.ifMap() ? std::optional(*read.ifMap()) : std::nullopt;
}

bool ScheduledItem::started() const {
    return ServerTime::Now() >= _start;
}
bool ScheduledItem::active() const {
    return started() && !ended();
}
bool ScheduledItem::ended() const {
    return _end < ServerTime::Now();
}
int64_t ScheduledItem::timeLeft() const {
    return active() ? _end - ServerTime::Now() : 0;
}
int64_t ScheduledItem::timeUntilStart() const {
    return std::max<int64_t>(0, _start - ServerTime::Now());
}
