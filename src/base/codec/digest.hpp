#pragma once

#include <string>
#include <string_view>

// Digests of bytes, as lower-case hexadecimal digits.
namespace Digest {
std::string md5(std::string_view bytes);
std::string sha256(std::string_view bytes);
}  // namespace Digest
