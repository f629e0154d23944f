#pragma once

#include <span>

struct TextCharacter;

// Arabic and Hebrew are read from the right, but numbers and other words among them are not. Takes a line whose
// characters stand one after the other from the left, and moves them to where a reader looks for them. What a player
// has typed begins on the side of its first letter. A line of the game's own begins at the left, whoever's name comes
// first, unless it has no other letters.
void putInReadingOrder(std::span<TextCharacter> line, bool typed);
