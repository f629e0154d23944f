#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/files/folder.hpp"

// The form of a content pack in one file: a head with the size and digest of the index, the index as JSON, and then the
// files one after the other. The digests tell damage from content; what is cut short is noticed when it is opened.
namespace PackArchive {
struct File {
    std::string path;
    size_t offset = 0, size = 0;
    std::string digest = {};  // SHA-256; empty in a pack that is a folder
};

// Throws GameError when the paths are unfit or two files would be the same object.
std::string make(const std::vector<std::pair<std::string, std::string>>& files);

// None, and the reason in `error`, when the archive is damaged or names files outside of itself.
std::optional<std::vector<File>> index(Folder& folder, std::string_view name, std::string& error);
}  // namespace PackArchive
