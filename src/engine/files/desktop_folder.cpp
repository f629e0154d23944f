#include "engine/files/desktop_folder.hpp"

#include <chrono>
#include <filesystem>
#include <fstream>

#include "engine/files/whole_file.hpp"

namespace fs = std::filesystem;

void DesktopFolder::keepPrivate() {
    std::error_code ignored;  // the first write tells
    fs::create_directories(_root, ignored);
    fs::permissions(_root, fs::perms::owner_all, ignored);
}

std::optional<std::string> DesktopFolder::load(const std::string& name, size_t offset, size_t size) {
    std::ifstream file(full(name), std::ios::binary);
    std::string bytes(size, '\0');
    file.seekg(static_cast<std::streamoff>(offset));
    file.read(bytes.data(), static_cast<std::streamsize>(size));
    if (!file) return {};
    return bytes;
}

std::optional<size_t> DesktopFolder::sizeOf(const std::string& name) {
    std::error_code error;
    if (!fs::is_regular_file(full(name), error)) return {};
    auto bytes = fs::file_size(full(name), error);
    return error ? std::nullopt : std::optional<size_t>(bytes);
}

std::optional<double> DesktopFolder::ageOf(const std::string& name) {
    std::error_code error;
    auto written = fs::last_write_time(full(name), error);
    if (error) return {};
    return std::chrono::duration<double>(fs::file_time_type::clock::now() - written).count();
}

std::string DesktopFolder::store(const std::string& name, std::string_view bytes) {
    WholeFile file(prepare(name));
    return file.write(bytes) && file.finish() ? std::string() : file.error();
}

void DesktopFolder::drop(const std::string& name) {
    std::error_code ignored;
    fs::remove_all(full(name), ignored);  // removes links, does not follow them
}

void DesktopFolder::rename(const std::string& from, const std::string& to) {
    std::error_code ignored;
    fs::rename(full(from), full(to), ignored);
}

std::vector<std::string> DesktopFolder::names(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code error;
    for (fs::recursive_directory_iterator at(full(folder), error), end; !error && at != end; at.increment(error)) {
        std::string name = at->path().lexically_relative(_root).generic_string();
        if (at->is_regular_file(error) && !name.ends_with(WholeFile::unfinished)) names.push_back(std::move(name));
    }
    return names;
}

std::string DesktopFolder::prepare(const std::string& name) {
    std::error_code ignored;  // the write that follows tells
    fs::create_directories(fs::path(full(name)).parent_path(), ignored);
    return full(name);
}
