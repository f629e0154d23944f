// Linked into every program of a sanitizer build.

#include <cstdlib>

// The leak check reads what other threads hold, and crashes when one ends meanwhile. The software driver needs none: it
// draws on the thread that asks.
__attribute__((constructor)) static void drawWithoutThreads() {
    setenv("LP_NUM_THREADS", "0", 0);
    setenv("MESA_SHADER_CACHE_DISABLE", "true", 0);
}

// Closing the window unloads the graphics driver. What it still held at the end would then be reported as hundreds of
// leaks of an unknown module, so nothing is ever unloaded.
extern "C" int dlclose(void*) {
    return 0;
}

// What a desktop's message bus and its fonts keep for as long as the program runs.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libdbus\nleak:libfontconfig\nleak:libpango\n";
}
extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}

// The next test of a program needs the memory of the last one again, so none goes back to the system in between.
// Undefined behaviour arrives as an illegal instruction.
extern "C" const char* __asan_default_options() {
    return "handle_sigill=1:quarantine_size_mb=32:max_malloc_fill_size=0:malloc_context_size=12:"
           "allocator_release_to_os_interval_ms=-1";
}
