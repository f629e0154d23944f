#pragma once

#include <span>

struct TextCharacter;

// Arabic and Hebrew are read from the right, but numbers and other words among them are not. Takes a line whose
// characters stand one after the other from the left, and moves them to where a reader looks for them.
void putInReadingOrder(std::span<TextCharacter> line);
