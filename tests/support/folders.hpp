#pragma once

// Where the build that made this program has its things.
extern const char* const builtContentFolder;
extern const char* const sourcesFolder;  // holds "server" and "content"
extern const char* const packsFolder;    // as the build has made them for the server
