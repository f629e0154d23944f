#pragma once

#include <string_view>

#include "base/value/value.hpp"

// The texts that the game brings along, `texts/*.tsv` in its content: one line for each text, with its key and the text
// in every language. The client shows them until the server's table "localizations_2" is there, and the practice server
// makes that table from them.
namespace GameTexts {
// By key; each is a map from the code of a language to the text, as are the lines of other tables of this form.
Map read(std::string_view file);
// Of all files; read once.
const Map& all();
}  // namespace GameTexts
