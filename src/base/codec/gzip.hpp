#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// Packing with gzip, for files and the wire, and, quickly rather than tightly, with zlib, for pictures.
namespace Gzip {
std::string pack(std::string_view bytes);
std::string packZlib(std::string_view bytes);

constexpr size_t usualLimit = size_t{256} << 20;

// Reads both forms. Nothing comes back when the bytes are damaged, cut short, or would unpack to more than the limit.
std::optional<std::string> unpack(std::string_view packed, size_t limit = usualLimit);
}  // namespace Gzip
