// Linked into every program of a sanitizer build.

// Closing the window unloads the graphics driver. What it still held at the end would then be reported as hundreds of
// leaks of an unknown module, so nothing is ever unloaded.
extern "C" int dlclose(void*) { return 0; }
