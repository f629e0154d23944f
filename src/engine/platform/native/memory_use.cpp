#include "engine/platform/memory_use.hpp"

#ifdef __linux__
#include <malloc.h>
#include <unistd.h>

#include <cstdio>
#endif

MemoryUse MemoryUse::now() {
    MemoryUse use;
#ifdef __GLIBC__
    struct mallinfo2 heap = mallinfo2();
    use.used = static_cast<int64_t>(heap.uordblks + heap.hblkhd);
    use.reserved = static_cast<int64_t>(heap.arena + heap.hblkhd);
#endif
#ifdef __linux__
    if (std::FILE* file = std::fopen("/proc/self/statm", "r")) {
        long long all = 0, resident = 0;
        if (std::fscanf(file, "%lld %lld", &all, &resident) == 2) use.resident = resident * sysconf(_SC_PAGESIZE);
        std::fclose(file);
    }
#endif
    return use;
}
