#include "engine/files/folder.hpp"

#include <algorithm>

#include "base/log/log.hpp"
#include "engine/files/file_name.hpp"

namespace {
bool accept(std::string_view name) {
    if (FileName::safe(name)) return true;
    Log::error("refused the file name \"" + std::string(name.substr(0, 200)) + "\"");
    return false;
}
}  // namespace

bool Folder::exists(std::string_view name) {
    return size(name).has_value();
}

std::optional<std::string> Folder::read(std::string_view name) {
    if (!accept(name)) return {};
    auto bytes = sizeOf(std::string(name));
    return bytes ? load(std::string(name), 0, *bytes) : std::nullopt;
}

std::optional<std::string> Folder::readPart(std::string_view name, size_t offset, size_t size) {
    if (!accept(name)) return {};
    auto bytes = sizeOf(std::string(name));
    if (!bytes || offset > *bytes || size > *bytes - offset) return {};
    return load(std::string(name), offset, size);
}

std::optional<size_t> Folder::size(std::string_view name) {
    return accept(name) ? sizeOf(std::string(name)) : std::nullopt;
}

std::optional<double> Folder::age(std::string_view name) {
    return accept(name) ? ageOf(std::string(name)) : std::nullopt;
}

bool Folder::mayChange(std::string_view name) const {
    if (!accept(name)) return false;
    if (_protected) Log::error(std::string(name) + " came with the game and is not changed");
    return !_protected;
}

bool Folder::write(std::string_view name, std::string_view bytes, Disk disk) {
    if (!mayChange(name)) return false;
    std::string error = store(std::string(name), bytes, disk);
    if (error.empty()) return true;
    Log::error("could not write " + std::string(name) + ": " + error);
    return false;
}

void Folder::remove(std::string_view name) {
    if (mayChange(name)) drop(std::string(name));
}

void Folder::setAside(std::string_view name) {
    if (!exists(name) || _protected) return;
    Log::warning(std::string(name) + " was set aside");
    rename(std::string(name), std::string(name) + ".damaged");
}

std::vector<std::string> Folder::list(std::string_view folder) {
    if (!folder.empty() && !accept(folder)) return {};
    std::vector<std::string> found = names(std::string(folder));
    std::sort(found.begin(), found.end());
    return found;
}

std::string Folder::path(std::string_view name) {
    return mayChange(name) ? prepare(std::string(name)) : std::string();
}
