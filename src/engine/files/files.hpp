#pragma once

#include <memory>

#include "base/value/value.hpp"
#include "engine/files/folder.hpp"

// The three folders of the game. Until the platform names its own they are in memory, so a test leaves nothing behind.
namespace Files {
Folder& persistent();  // the player's own: settings, kept rows
Folder& resources();   // came with the game; nobody writes here
Folder& cache();       // may be gone at any start

void usePersistent(std::unique_ptr<Folder> folder);
void useResources(std::unique_ptr<Folder> folder);
void useCache(std::unique_ptr<Folder> folder);

// A JSON file, or none. One that is no JSON is logged and set aside, and the game goes on without it.
Value readJson(Folder& folder, std::string_view name);
}  // namespace Files
