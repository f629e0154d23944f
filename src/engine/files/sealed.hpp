#pragma once

#include <optional>
#include <string>
#include <string_view>

// How a file is kept whose damage must be noticed: its first line is a digest of all that follows. A word that only the
// game knows, added to the digest, also tells what was changed by another hand.
namespace Sealed {
std::string seal(std::string_view bytes, std::string_view word = {});
// The bytes in it, for as long as the file lives; none when it was cut, emptied or changed.
std::optional<std::string_view> open(std::string_view file, std::string_view word = {});
}  // namespace Sealed
