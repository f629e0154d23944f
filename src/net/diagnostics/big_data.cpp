#include "net/diagnostics/big_data.hpp"

#include <algorithm>

#include "base/life/world.hpp"
#include "base/value/json.hpp"
#include "common/settings/settings.hpp"
#include "net/commands/connection.hpp"

namespace {
struct State {
    List events, stats;
    std::optional<List> allowed;  // names of statistics
};
PerWorld<State> state;
}  // namespace

void BigData::Log(const Text& eventType, const Map& data) {
    state->events.add(Map{{"_type", eventType}, {"data", Json::write(data)}});
    if (ServerRequest::QueueEmpty()) ServerBase::EmptyRequest();
}
bool BigData::HasPendingEvents() {
    return !state->events.empty();
}
List BigData::PopEvents() {
    return std::exchange(state->events, List());
}

void StatsLog::Log(const Text& statName) {
    if (!state->allowed) {
        Value lists = Helpers::settingJson("client_stats_allowed");
        if (const List* names = lists["Stat"].ifList()) state->allowed = *names;
    }
    if (state->allowed && std::count(state->allowed->begin(), state->allowed->end(), Value(statName)))
        state->stats.add(statName);
}
bool StatsLog::HasPendingStats() {
    return !state->stats.empty();
}
List StatsLog::PopEvents() {
    return std::exchange(state->stats, List());
}
