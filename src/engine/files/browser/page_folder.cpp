#include "engine/files/browser/page_folder.hpp"

#include <cstdlib>

#include "base/text/strings.hpp"

// See storage.js. Sizes are -1 for what is not there.
extern "C" {
double storedSize(const char* name);
double storedAge(const char* name);
void storedRead(const char* name, size_t offset, size_t size, char* to);
void storedWrite(const char* name, const char* bytes, size_t size);
void storedRemove(const char* name);
char* storedNames();  // one a line, to be freed
}

std::optional<std::string> PageFolder::load(const std::string& name, size_t offset, size_t size) {
    std::string bytes(size, '\0');
    storedRead(name.c_str(), offset, size, bytes.data());
    return bytes;
}

std::optional<size_t> PageFolder::sizeOf(const std::string& name) {
    double size = storedSize(name.c_str());
    return size < 0 ? std::nullopt : std::optional(static_cast<size_t>(size));
}

std::optional<double> PageFolder::ageOf(const std::string& name) {
    double age = storedAge(name.c_str());
    return age < 0 ? std::nullopt : std::optional(age);
}

std::string PageFolder::store(const std::string& name, std::string_view bytes, Disk) {
    storedWrite(name.c_str(), bytes.data(), bytes.size());
    return {};
}

void PageFolder::drop(const std::string& name) {
    storedRemove(name.c_str());
    for (const std::string& inside : names(name)) storedRemove(inside.c_str());
}

void PageFolder::rename(const std::string& from, const std::string& to) {
    auto bytes = read(from);
    if (bytes && store(to, *bytes, Disk::Sure).empty()) storedRemove(from.c_str());
}

std::vector<std::string> PageFolder::names(const std::string& folder) {
    std::unique_ptr<char, void (*)(void*)> list(storedNames(), std::free);
    std::vector<std::string> found;
    for (std::string_view rest = list.get(); !rest.empty();) {
        std::string_view name = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(name.size() + 1, rest.size()));
        if (folder.empty() || name.starts_with(folder + '/')) found.emplace_back(name);
    }
    return found;
}
