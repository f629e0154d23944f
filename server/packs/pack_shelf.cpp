#include "server/packs/pack_shelf.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "engine/files/file_name.hpp"
#include "engine/packs/pack.hpp"

namespace {
// When the last of its files was written, in whole seconds.
double newestIn(Folder& folder) {
    double newest = 0, now = Clock::current().deviceUtc();
    for (const std::string& file : folder.list())
        newest = std::max(newest, std::floor(now - folder.age(file).value_or(now)));
    return newest;
}
}  // namespace

PackShelf::PackShelf(Folder& folder) : _folder(&folder), _changed(newestIn(folder)) {
    look();
}

bool PackShelf::refresh() {
    constexpr double aBuildPauses = 5;
    double change = _folder ? newestIn(*_folder) : 0;
    if (change <= _changed || change > Clock::current().deviceUtc() - aBuildPauses) return false;
    _changed = change;
    auto former = std::exchange(_versions, {});
    look();
    return _versions != former;
}

void PackShelf::look() {
    for (const std::string& file : _folder->list()) {
        if (file.starts_with("clients/art/")) _pictures.insert("/" + file);
        if (FileName::type(file) != "pack") continue;
        std::string error;
        if (auto pack = ContentPack::open(*_folder, file, error))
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
