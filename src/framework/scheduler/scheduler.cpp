/*
 * Keeps the client's calendar and refreshes it from the server. Bootstrap() makes the first
 * request and sets up a check each minute; Renew() decides whether another request is due, and
 * UpdateSchedule() merges the reply through Schedule::take() before it raises an event. The
 * queries read the same per-world Schedule, so what they return grows with each merge and never
 * shrinks.
 */
#include "framework/scheduler/scheduler.hpp"

#include <array>
#include <unordered_map>

#include "base/text/format.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "framework/core/ticking_timer.hpp"
#include "net/commands/live/schedule.hpp"
#include "net/pipeline/server_time.hpp"

struct Schedule {
    bool fetched = false, initialized = false, asking = false;
    int32_t updated = 0;  // when
    // Owns the items. The map below and the parent links hold plain pointers to them, which stay
    // valid because nothing here removes an item.
    std::vector<std::shared_ptr<ScheduledItem>> items;
    std::unordered_map<int, ScheduledItem*> byId;

    void take(const List& rows);
    void link(ScheduledItem& item);
};

namespace {
PerWorld<Schedule> schedule;
constexpr int threeDays = 259'200;
}  // namespace

// Items that are known are left as they are.
void Schedule::take(const List& rows) {
    for (const Value& row : rows) {
        if (!row.ifMap()) continue;
        auto item = std::make_shared<ScheduledItem>(*row.ifMap());
        // An id that is already known keeps its first row and its running state, so changed times
        // in a later reply have no effect on it.
        if (byId.contains(item->id())) continue;
        item->begin();
        byId[item->id()] = item.get();
        items.push_back(item);
    }
    // Linking waits until all rows are in, as a child may come before its parent. Older items are
    // tried again too, so a parent that arrives with a later reply still gets its children.
    for (auto& item : items) link(*item);
}

void Schedule::link(ScheduledItem& item) {
    int id = item.integer("parent");
    ScheduledItem* parent = id > 0 ? Scheduler::FindItemBySchedulerId(id) : nullptr;
    // The check for an existing parent keeps repeated passes from adding the same child twice.
    if (!parent || parent == &item || item._parent) return;
    item._parent = parent;
    parent->_children.push_back(&item);
}

void Scheduler::Bootstrap(Action onEnd) {
    constexpr double aMinute = 60;
    // The flag is set before the request goes out, so a second call returns at once even while the
    // first reply is still awaited.
    if (std::exchange(schedule->fetched, true)) return onEnd ? onEnd() : void();
    TickingTimer(nullptr, aMinute, &Scheduler::Renew);
    UpdateSchedule(hindsight(), foresight(), std::move(onEnd));
}

void Scheduler::Renew() {
    // With the default foresight of 259200 seconds, a new request is due after 86400, one day. A
    // failed fetch leaves `updated` as it was, 0 if none has succeeded, so the next check asks
    // again; `asking` prevents a second request while one is open.
    if (schedule->fetched && !schedule->asking && ServerTime::Now() - schedule->updated > foresight() / 3)
        UpdateSchedule(hindsight(), foresight(), {});
}

void Scheduler::UpdateSchedule(int hindsight, int foresight, Action onEnd) {
    schedule->asking = true;
    ServerBase::SchedulerSync(hindsight, foresight, [onEnd = std::move(onEnd)](const ServerRequest& reply) {
        schedule->asking = false;
        const List* rows = reply["schedule"].ifList();
        if (rows && reply.wasSuccessful()) {
            schedule->take(*rows);
            schedule->updated = ServerTime::Now();
            // The rows are merged and the flag is set before either event, so handlers find the
            // new items and Initialized() already true.
            std::exchange(schedule->initialized, true) ? (*OnRenewed)() : (*OnInitialized)();
        }
        // Runs after a failed reply as well, so that whoever waits for the calendar is not held up
        // by it.
        if (onEnd) onEnd();
    });
}

bool Scheduler::Initialized() {
    return schedule->initialized;
}
int Scheduler::hindsight() {
    return Helpers::settingInt("bootstrap_scheduler_hindsight", threeDays);
}
int Scheduler::foresight() {
    return Helpers::settingInt("bootstrap_scheduler_foresight", threeDays);
}

// Queries

std::vector<ScheduledItem*> Scheduler::ScheduledItems() {
    std::vector<ScheduledItem*> all;
    for (auto& item : schedule->items) all.push_back(item.get());
    return all;
}

ScheduledItem* Scheduler::FindItemBySchedulerId(int id) {
    auto found = schedule->byId.find(id);
    return found == schedule->byId.end() ? nullptr : found->second;
}

std::vector<ScheduledItem*> Scheduler::GetAllScheduledItemForThread(int threadId, bool excludeEnded) {
    return GetAllScheduledItemForThread(threadId, foresight(), excludeEnded);
}

std::vector<ScheduledItem*> Scheduler::GetAllScheduledItemForThread(int threadId, int lookaheadThreshold,
                                                                    bool excludeEnded) {
    // Only warns: the search below still uses the threshold as given, on whatever items have been
    // fetched.
    if (foresight() < lookaheadThreshold)
        Helpers::LogWarning(
            Format::compose("[Scheduler]: Requested look ahead threshold {0} is higher than the set foresight "
                            "of {1}. Will only get scheduled items up to {1}",
                            std::array<Value, 2>{lookaheadThreshold, foresight()}));
    std::vector<ScheduledItem*> found;
    // Started items count as 0 seconds away, so they pass any threshold from 0 up, and ended ones
    // stay in unless excludeEnded is set.
    for (auto& item : schedule->items)
        if (item->threadTypeId() == threadId && item->timeUntilStart() <= lookaheadThreshold &&
            !(excludeEnded && item->ended()))
            found.push_back(item.get());
    return found;
}
