#pragma once

#include <string_view>

// How a sound begins that came from outside and was decoded by the page: stereo samples of 16 bits follow.
namespace PageSound {
inline constexpr std::string_view mark = "decoded sound\n\n\n";  // keeps the samples aligned
inline constexpr int rate = 44100;
}  // namespace PageSound
