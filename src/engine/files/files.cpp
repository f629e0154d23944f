#include "engine/files/files.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "engine/files/memory_folder.hpp"

namespace {
struct Folders {
    std::unique_ptr<Folder> persistent = std::make_unique<MemoryFolder>();
    std::unique_ptr<Folder> resources = std::make_unique<MemoryFolder>();
    std::unique_ptr<Folder> cache = std::make_unique<MemoryFolder>();
};
PerWorld<Folders> folders;
}  // namespace

Folder& Files::persistent() {
    return *folders->persistent;
}
Folder& Files::resources() {
    return *folders->resources;
}
Folder& Files::cache() {
    return *folders->cache;
}

void Files::usePersistent(std::unique_ptr<Folder> folder) {
    folders->persistent = std::move(folder);
}
void Files::useResources(std::unique_ptr<Folder> folder) {
    folders->resources = std::move(folder);
    folders->resources->protect();
}
void Files::useCache(std::unique_ptr<Folder> folder) {
    folders->cache = std::move(folder);
}

Value Files::readJson(Folder& folder, std::string_view name) {
    auto text = folder.read(name);
    if (!text) return {};
    Json::Error error;
    Value value = Json::read(*text, &error);
    if (error.message.empty()) return value;
    Log::error(std::string(name) + ", line " + std::to_string(error.line) + ": " + error.message);
    folder.setAside(name);
    return {};
}
