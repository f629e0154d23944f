#pragma once

#include <optional>
#include <string>
#include <string_view>

// Bytes written as plain characters, and back. Nothing comes back from what is not well formed.
namespace Bytes {
// With "+", "/" and padding. White space is skipped when reading.
std::string toBase64(std::string_view bytes);
std::optional<std::string> fromBase64(std::string_view text);

// Lower-case digits; both cases are read.
std::string toHex(std::string_view bytes);
std::optional<std::string> fromHex(std::string_view text);
}  // namespace Bytes
