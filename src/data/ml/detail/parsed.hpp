#pragma once

#include "base/value/value.hpp"

// The JSON in a text, as Json::read gives it, but only parsed once: screens ask for the same rules again and again. It
// is shared: copy what you change.
Value parsedJson(const Text& text);
