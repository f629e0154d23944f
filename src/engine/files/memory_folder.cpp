#include "engine/files/memory_folder.hpp"

#include "base/time/clock.hpp"

std::optional<std::string> MemoryFolder::load(const std::string& name, size_t offset, size_t size) {
    return _files.at(name).bytes.substr(offset, size);
}

std::optional<size_t> MemoryFolder::sizeOf(const std::string& name) {
    auto found = _files.find(name);
    return found == _files.end() ? std::nullopt : std::optional(found->second.bytes.size());
}

std::optional<double> MemoryFolder::ageOf(const std::string& name) {
    auto found = _files.find(name);
    return found == _files.end() ? std::nullopt : std::optional(Clock::current().utc() - found->second.written);
}

std::string MemoryFolder::store(const std::string& name, std::string_view bytes, Disk) {
    if (_full) return "the disk is full";
    _files[name] = {std::string(bytes), Clock::current().utc()};
    return {};
}

void MemoryFolder::drop(const std::string& name) {
    std::erase_if(_files, [&](auto& file) { return file.first == name || file.first.starts_with(name + "/"); });
}

void MemoryFolder::rename(const std::string& from, const std::string& to) {
    _files[to] = std::move(_files[from]);
    _files.erase(from);
}

std::vector<std::string> MemoryFolder::names(const std::string& folder) {
    std::vector<std::string> names;
    for (auto& [name, file] : _files)
        if (folder.empty() || name.starts_with(folder + "/")) names.push_back(name);
    return names;
}
