#pragma once

#include "base/value/text.hpp"

class InputField;

// What the player has written and not sent stands in the field again when he comes back, until it is sent or the game
// ends. A name stands for one text, such as a letter to somebody. False when there was none.
bool keepDraft(InputField& field, const Text& name);
void forgetDraft(const Text& name);
