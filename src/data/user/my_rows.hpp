#pragma once

#include "data/live/row_set.hpp"

namespace Game {
// A set of rows of the player who is signed in; none while nobody is. It is an error to ask for one that he doesn't
// have.
Found<TabulonRowSet> MyRows(std::string_view name);
}  // namespace Game
