#include "tests/support/folders.hpp"

const char* const builtContentFolder = CONTENT_FOLDER;
const char* const sourcesFolder = HOME_FOLDER;
const char* const packsFolder = PACKS_FOLDER;
