// Linked into every program of a sanitizer build.

// Closing the window unloads the graphics driver. What it still held at the end would then be reported as hundreds of
// leaks of an unknown module, so nothing is ever unloaded.
extern "C" int dlclose(void*) { return 0; }

// What a desktop's message bus keeps for as long as the program runs.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus\n"; }
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
