#pragma once

#include <string>
#include <string_view>
#include <vector>

// Cutting and joining texts. The parts point into the text they were cut from.
namespace Strings {
// Without the white space around it.
std::string_view trim(std::string_view text);
// Without any of these ASCII characters around it.
std::string_view trim(std::string_view text, std::string_view characters);

// Keeps empty parts; an empty text is one empty part.
std::vector<std::string_view> split(std::string_view text, std::string_view separator);
// At any of these ASCII characters.
std::vector<std::string_view> splitAtAny(std::string_view text, std::string_view characters);

template <class Parts>
std::string join(const Parts& parts, std::string_view separator) {
    std::string joined;
    bool first = true;
    for (const auto& part : parts) {
        if (!first) joined += separator;
        first = false;
        joined += std::string_view(part);
    }
    return joined;
}

std::string replace(std::string_view text, std::string_view what, std::string_view by);
}  // namespace Strings
