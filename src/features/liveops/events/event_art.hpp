#pragma once

#include "base/value/value.hpp"

class Object;

// The hero, the emblem and the scene of an event. Their addresses follow from the "acronym" and the "bundle"
// in a dialog's data.
namespace EventArt {
inline constexpr std::string_view GenericMascotPath = R"(["{0}","{1}_Character"])";
inline constexpr std::string_view GenericLogoPathPME = R"(["{0}","PM_{1}_Logo"])";
inline constexpr std::string_view GenericLogoPathVV = R"(["{0}_lobby","VV_{1}_Logo"])";
inline constexpr std::string_view GenericBackgroundPath = R"(["{0}","PM_{1}_Event"])";  // of its card

Text address(std::string_view format, const Map& data);  // empty when the data does not say
// In place of whoever stands there. Nothing happens without an address or an anchor.
void showMascot(const Text& address, Object* anchor);
}  // namespace EventArt
