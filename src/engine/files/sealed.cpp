#include "engine/files/sealed.hpp"

#include "base/codec/digest.hpp"

namespace {
std::string sealOf(std::string_view bytes, std::string_view word) {
    return word.empty() ? Digest::md5(bytes) : Digest::md5(std::string(bytes).append(word));
}
}  // namespace

std::string Sealed::seal(std::string_view bytes, std::string_view word) {
    return sealOf(bytes, word).append("\n").append(bytes);
}

std::optional<std::string_view> Sealed::open(std::string_view file, std::string_view word) {
    size_t end = file.find('\n');
    if (end == file.npos) return {};
    std::string_view line = file.substr(0, end), bytes = file.substr(end + 1);
    if (line.ends_with('\r')) line.remove_suffix(1);
    return line == sealOf(bytes, word) ? std::optional(bytes) : std::nullopt;
}
