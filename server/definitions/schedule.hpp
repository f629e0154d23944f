#pragma once

#include "server/definitions/definitions.hpp"

// What is on and when: events, puzzles and the like come again and again, by the table "_schedule", so that there is
// always something, whenever this server runs. A thread that is not "active" keeps its turns, but is not played: only
// `current` knows of it. A row without `every_days` comes once, in place of what its thread would have on those days.
namespace Timetable {
// An occurrence's id is its number times this, and that of its row.
inline constexpr int32_t idsOfATurn = 1000;
// A day, counted from 1970, of a cell that says it so or as a date, 2027-03-04. 0 for what is neither.
int64_t dayOf(const Value& cell);
// Everything that lies at least partly between the two moments, as clients are told of it.
List between(const Definitions& definitions, int64_t from, int64_t until);
// By the id that they were told, whenever it is or was on: a map as above, or none.
Value find(const Definitions& definitions, int64_t id);
// The one of that thread whose turn it is now, or none.
Value current(const Definitions& definitions, int64_t thread, int64_t now);
}  // namespace Timetable
