/*
 * Finds template files by their short paths through an index that is made from a listing of the
 * resources. read() lists anew whenever it misses a path, paths() only while the index is empty.
 */
#include "engine/template/template_files.hpp"

#include <map>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/files/files.hpp"

namespace {
using FileIndex = std::map<std::string, std::string, std::less<>>;  // path → file
PerWorld<FileIndex> fileIndex;

const FileIndex& listAnew() {
    constexpr std::string_view folder = "templates/", ending = ".json";
    FileIndex& index = *fileIndex;
    index.clear();
    for (const std::string& file : Files::resources().list("templates")) {
        if (!file.ends_with(ending)) continue;
        // "templates/clubs/modal/modalClub.json" is cut to "clubs/modal/modalClub", then to
        // "modal/modalClub". Without a folder, find() gives npos, npos + 1 is 0 and nothing is
        // erased.
        std::string path = file.substr(folder.size(), file.size() - folder.size() - ending.size());
        path.erase(0, path.find('/') + 1);
        // emplace() does not replace, so the file listed first keeps the path.
        auto [place, isNew] = index.emplace(path, file);
        if (!isNew) Log::error(file + " has the path of " + place->second);
    }
    return index;
}
}  // namespace

std::optional<std::string> TemplateFiles::read(std::string_view path) {
    const FileIndex& index = fileIndex->contains(path) ? *fileIndex : listAnew();  // it may have been added since
    auto found = index.find(path);
    return found == index.end() ? std::nullopt : Files::resources().read(found->second);
}

std::vector<std::string> TemplateFiles::paths(std::string_view beginning) {
    std::vector<std::string> found;
    for (auto& [path, file] : fileIndex->empty() ? listAnew() : *fileIndex)
        if (path.starts_with(beginning)) found.push_back(path);
    return found;
}
