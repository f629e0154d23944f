#include "base/life/found.hpp"

#include <algorithm>
#include <string>
#include <string_view>

#include "base/life/guard.hpp"

void nothingFound(const std::type_info& pointer) {
    std::string_view digits = "0123456789", name = pointer.name();  // "P6Object"
    name.remove_prefix(std::min(name.find_first_of(digits), name.size()));
    name.remove_prefix(std::min(name.find_first_not_of(digits), name.size()));
    throw GameError("there is no " + std::string(name) + " to read");
}
