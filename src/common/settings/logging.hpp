#pragma once

#include <string_view>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/value.hpp"

// What the game tells its developers. Nothing is written unless the player's record has "verbose" set to 1; a message
// with a category needs "log_" + category as well. What must always be seen, such as a fault in a table, goes through
// the engine's Log.
namespace Helpers {
void Log(std::string_view message, std::string_view category = {});
void LogWarning(std::string_view message, std::string_view category = {});
void LogError(std::string_view message, std::string_view category = {});
inline const PerWorld<Event<std::string_view>> OnLogError;  // also when the line is not written
void LogFormat(LogKind kind, std::string_view message, std::string_view category = {});

// Which list of the setting "BigData_logs" decides whether an event is sent; Modals has none.
enum class Log_type { QA, Metrics, Client, Spins, Modals };

// An event for the game's own analytics, sent with the next request; `data` also gets the platform and the build.
void BigDataLog(Log_type type, std::string_view eventType, std::string_view suffix = {}, Map data = {});

// Named watches, which go on where they were stopped.
void StartStopWatch(std::string_view name);
enum class StopWatchOutput { None, Log };
void StopStopWatch(std::string_view name, StopWatchOutput output = StopWatchOutput::Log);
void DisplayStopWatchStats(std::string_view name);

void Dump(const Map& map);
// Whether there is nothing where something should be; then it also logs "<name> is null!".
template <class T>
bool NullCheck(const T& value, std::string_view name) {
    if (value) return false;
    Log(std::string(name) + " is null!");
    return true;
}

// To the page of the game's server that keeps such texts for its developers.
void ServerQuickLog(const Text& text);
}  // namespace Helpers
