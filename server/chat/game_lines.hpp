#pragma once

#include "server/definitions/definitions.hpp"

// What a player's game says for him in his club, "Ann has joined", comes in his language. This is the same line in all
// languages, or as it came when it is none of the game's texts. They name him in {0}, and perhaps a number in {1}.
Value inAllLanguages(std::string_view line, std::string_view player, const Text& language,
                     const Definitions& definitions);
