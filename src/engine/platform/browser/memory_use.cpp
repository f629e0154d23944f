#include "engine/platform/memory_use.hpp"

#include <malloc.h>

MemoryUse MemoryUse::now() {
    struct mallinfo heap = mallinfo();
    return {heap.uordblks, heap.arena, heap.arena};
}
