#include <emscripten.h>

#include <chrono>

// The standard library's own ask a C library that browsers don't have.
using namespace std::chrono;

system_clock::time_point system_clock::now() noexcept {
    constexpr double microseconds = 1e3;  // in one of the page's milliseconds
    return time_point(duration(static_cast<rep>(EM_ASM_DOUBLE(return Date.now()) * microseconds)));
}

steady_clock::time_point steady_clock::now() noexcept {
    constexpr double nanoseconds = 1e6;
    return time_point(duration(static_cast<rep>(emscripten_get_now() * nanoseconds)));
}
