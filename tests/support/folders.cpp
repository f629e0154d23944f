#include "tests/support/folders.hpp"

#include <cstdlib>

const char* const builtContentFolder = CONTENT_FOLDER;
const char* const sourcesFolder = HOME_FOLDER;
const char* const packsFolder = PACKS_FOLDER;

// What tests write into testing::TempDir() lies in their own build, so that those of two never meet.
__attribute__((constructor)) static void writeBesideTheBuild() {
    setenv("TEST_TMPDIR", SCRATCH_FOLDER, 0);
}
