#pragma once

#include "common/rules/word_filter.hpp"
#include "server/definitions/definitions.hpp"

// Whether a text holds words that nobody should have to read. For names, letters, descriptions and all else that other
// players will see; the game asks the same list before it sends.
WordFilter rudeWords(const Definitions& definitions);
bool isRude(const Definitions& definitions, std::string_view text);
