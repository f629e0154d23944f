#pragma once

#include <string>

#include "base/value/text.hpp"

class InputField;

// What the player has written and not sent stands in the field again when he comes back, also after the game was
// killed behind another app. A name stands for one text, such as a letter to somebody. False when the field is empty.
bool keepDraft(InputField& field, const Text& name);
void forgetDraft(const Text& name);
void forgetAllDrafts();  // of this player, who goes

// For a field in which now one text is written and now another.
std::string draftOf(const Text& name);
void setDraft(const Text& name, const std::string& words);
