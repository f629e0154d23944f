#pragma once

#include "data/types/type_row.hpp"

namespace Zolvane::Tutorial {
// The row of "tutorial_speakers" for an id as authors write it; "default" is the first. None, and an error line, when
// there is no such speaker.
TypeRowPtr speakerRow(const Text& speaker);
Text speakerName(const TypeRowPtr& speaker);  // in the player's language
}  // namespace Zolvane::Tutorial
