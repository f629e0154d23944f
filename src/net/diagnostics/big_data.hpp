#pragma once

#include "base/value/value.hpp"

// Events for the game's own analytics. They wait here for the next request that takes them along, and call for one when
// none is waiting. Helpers::BigDataLog decides which events are wanted.
namespace BigData {
void Log(const Text& eventType, const Map& data = {});
bool HasPendingEvents();
List PopEvents();  // each a map with "_type" and, as JSON in a text, "data"
}  // namespace BigData

// Counts of what players do, by name, which travel in the same way. The setting "client_stats_allowed" lists the names.
namespace StatsLog {
void Log(const Text& statName);
bool HasPendingStats();
List PopEvents();
}  // namespace StatsLog
