#pragma once

#include <cstddef>
#include <string_view>

// Chooses one of so many lines, by chance: none comes again before all have come, and later on not before half of the
// others. The device remembers what it has said of the list with this name, so that no new day begins with the same.
size_t nextLine(std::string_view list, size_t count);
