#pragma once

#include <algorithm>
#include <cstddef>

// So many seconds words stay that go by themselves: time to see that they are there, and then to read them.
inline double secondsToRead(size_t letters) {
    constexpr double looking = 1.5, lettersASecond = 12, least = 3;
    return std::max(least, looking + static_cast<double>(letters) / lettersASecond);
}
