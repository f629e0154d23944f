#include "engine/packs/pack.hpp"

#include <algorithm>
#include <charconv>

#include "base/codec/digest.hpp"
#include "base/log/log.hpp"
#include "engine/files/file_name.hpp"

std::shared_ptr<const ContentPack> ContentPack::open(Folder& folder, std::string_view name, std::string& error) {
    auto pack = std::make_shared<ContentPack>();
    pack->_folder = &folder;
    pack->_name = name;
    pack->_archive = folder.exists(name);
    if (pack->_archive) {
        auto files = PackArchive::index(folder, name, error);
        if (!files) return nullptr;
        pack->_files = std::move(*files);
    } else {
        for (auto& path : folder.list(name)) pack->_files.push_back({path.substr(name.size() + 1)});
        if (pack->_files.empty()) {
            error = "there is no such pack";
            return nullptr;
        }
    }
    for (size_t i = 0; i < pack->_files.size(); ++i) pack->_objects.emplace(FileName::stem(pack->_files[i].path), i);
    return pack;
}

const PackArchive::File* ContentPack::find(std::string_view object, std::string_view type) const {
    auto [first, last] = _objects.equal_range(std::string(object));
    for (; first != last; ++first)
        if (type.empty() || FileName::type(_files[first->second].path) == type) return &_files[first->second];
    return nullptr;
}

std::optional<std::string> ContentPack::read(std::string_view object, std::string_view type) const {
    const PackArchive::File* file = find(object, type);
    if (!file) {
        Log::error("the pack " + _name + " has no " + std::string(object) + ' ' + std::string(type));
        return {};
    }
    if (!_archive) return _folder->read(_name + '/' + file->path);
    if (auto bytes = readChecked(*file)) return bytes;
    Log::error(file->path + " is damaged in the pack " + _name);
    return {};
}

std::optional<std::string> ContentPack::readChecked(const PackArchive::File& file) const {
    auto bytes = _folder->readPart(_name, file.offset, file.size);
    return bytes && Digest::sha256(*bytes) == file.digest ? bytes : std::nullopt;
}

bool ContentPack::intact() const {
    return !_archive || std::ranges::all_of(_files, [this](auto& file) { return readChecked(file).has_value(); });
}

int ContentPack::version() const {
    std::string all;
    for (const PackArchive::File& file : _files) all += file.path + file.digest;
    std::string digest = Digest::sha256(all);
    int number = 0;
    std::from_chars(digest.data(), digest.data() + 7, number, 16);
    return number + 1;
}

std::string ContentPack::path(std::string_view object, std::string_view type) const {
    const PackArchive::File* file = find(object, type);
    return file ? file->path : std::string();
}
