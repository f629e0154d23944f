#pragma once

#include "base/value/text.hpp"

// How characters are told to move. Authors write a mood, "Thoughtful"; each puppet has a clip for it.
// Empty for "None" and for no mood at all; an unknown one is an error line, too.
Text clipOfMood(const Text& mood);
