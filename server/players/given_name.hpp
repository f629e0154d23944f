#pragma once

#include <string>

#include "server/definitions/definitions.hpp"

// What somebody is called until he has a name of his own: a flower and his number, "Cornflower 1". The flowers are
// texts of the game, which the setting "default_names" lists.
namespace GivenName {
std::string any(const Definitions& definitions, int64_t player);  // in English: nobody knows his language yet
// The same flower in another language. A name that was not given stays as it is, and so do all where the game does not
// speak that language.
std::string translated(const Definitions& definitions, int64_t player, std::string_view name, const Text& language);
}  // namespace GivenName
