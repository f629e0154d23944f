#pragma once

#include <cstdint>

namespace Localizations2 {
// Of one thing one speaks otherwise than of several: "1 ball left". In French also of none. A StringLocalized minds it
// by itself: when the first number among its values is 1, it shows the text of its key and "_one", if there is one.
bool SpeaksOfOne(int64_t number);
}  // namespace Localizations2
