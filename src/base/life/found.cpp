#include "base/life/found.hpp"

#include <string>

#include "base/life/guard.hpp"

void nothingFound(const std::type_info& what) {
    std::string name = what.name();  // some compilers put its length before it
    throw GameError("there is no " + name.substr(name.find_first_not_of("0123456789")) + " to read");
}
