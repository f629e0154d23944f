#include "server/packs/pack_shelf.hpp"

#include "base/text/strings.hpp"
#include "engine/files/file_name.hpp"
#include "engine/packs/pack.hpp"

PackShelf::PackShelf(Folder& folder) : _folder(&folder) {
    for (const std::string& file : folder.list()) {
        if (file.starts_with("clients/art/")) _pictures.insert("/" + file);
        if (FileName::type(file) != "pack") continue;
        std::string error;
        if (auto pack = ContentPack::open(folder, file, error))
            _versions.emplace(FileName::stem(file), pack->version());
        else
            Log::error(file + ": " + error);
    }
}

std::optional<std::string> PackShelf::fetch(std::string_view path) const {
    if (_pictures.contains(path)) return _folder->read(path.substr(1));

    enum Part { Root, Shelf, App, Name, Version, Platform, File, Count };
    std::vector<std::string_view> parts = Strings::split(path, "/");
    if (parts.size() != Count || parts[Shelf] != "assetBundles" || parts[File] != parts[Name]) return std::nullopt;
    auto found = _versions.find(std::string(parts[Name]));
    if (found == _versions.end() || std::to_string(found->second) != parts[Version]) return std::nullopt;
    return _folder->read(found->first + ".pack");
}
