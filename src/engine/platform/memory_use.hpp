#pragma once

#include <cstdint>

// How much memory the program has, in bytes, as far as its platform tells: 0 is unknown.
struct MemoryUse {
    int64_t used = 0;      // by what the program has made
    int64_t reserved = 0;  // taken from the system, used or not
    int64_t resident = 0;  // as the system counts it

    static MemoryUse now();
};
