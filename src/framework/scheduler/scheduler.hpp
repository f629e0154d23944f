#pragma once

#include "base/life/world.hpp"
#include "framework/scheduler/scheduled_item.hpp"

// The client's copy of the server's calendar, fetched at start, and again by a game that runs for days. One that does
// not come is asked for again after a minute. Items are kept for as long as the game runs.
namespace Scheduler {
using ScheduledItem = ::ScheduledItem;

inline const PerWorld<Event<>> OnInitialized;  // the first calendar has come
inline const PerWorld<Event<>> OnRenewed;      // a later one has
// The item is still in the state that it is about to leave. One that is already under way when it comes is not
// announced.
inline const PerWorld<Event<ScheduledItem&>> OnBecameActive;
inline const PerWorld<Event<ScheduledItem&>> OnBecameEnded;

// Fetches the calendar the first time. Calls back when that has ended, well or not, and at once every other time.
void Bootstrap(Action onEnd);
void UpdateSchedule(int hindsight, int foresight, Action onEnd);
// Fetches it again when a good part of what it told of has passed, or when it has never come. Each minute looks.
void Renew();
bool Initialized();

// How many seconds back and ahead the server is asked for, by the settings "bootstrap_scheduler_hindsight" and
// "bootstrap_scheduler_foresight".
int hindsight();
int foresight();

// All in the order they came.
std::vector<ScheduledItem*> ScheduledItems();
ScheduledItem* FindItemBySchedulerId(int id);
// Those of one thread that have started or will within so many seconds.
std::vector<ScheduledItem*> GetAllScheduledItemForThread(int threadId, bool excludeEnded);
std::vector<ScheduledItem*> GetAllScheduledItemForThread(int threadId, int lookaheadThreshold, bool excludeEnded);
}  // namespace Scheduler
