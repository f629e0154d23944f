#pragma once

#include <memory>
#include <string>

#include "base/value/value.hpp"

class TabulonML;
class TabulonObject;

// What the readers of columns need of the rules language and of the texts.
namespace neighbours {
bool mayBeLookUp(const Value& value);  // a map, or a text that looks like one
Value lookUp(const Value& value);
std::string languageCode();
Text localized(const Text& key, const List& parameters);
std::shared_ptr<TabulonML> makeZML(const Text& text, float level, TabulonObject* who);
int setting(std::string_view name);  // 0 when there is none
double runCurve(const Text& text, double level);
}  // namespace neighbours
