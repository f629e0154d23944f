#pragma once

#include <memory>
#include <string>

#include "base/value/value.hpp"

class TabulonML;
class TabulonObject;

// What a column may be beyond its plain value: a rule, a curve, a lookup that is resolved when it is read, a text in
// the player's language. The readers of rows come here; the rules language itself builds on them.
namespace Rules {
// A map, or a text that looks like one: nothing else can be a lookup.
bool mayBeLookUp(const Value& value);
Value lookUp(const Value& value);

// For the preferred player when there is no object.
std::shared_ptr<TabulonML> make(const Text& text, float level, TabulonObject* who);
double progress(TabulonML& rule);
double runCurve(const Text& text, double level);

Text languageCode();
Text localized(const Text& key, const List& parameters);

int32_t setting(std::string_view name);  // 0 when there is none
}  // namespace Rules
