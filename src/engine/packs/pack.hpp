#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/packs/archive.hpp"

// Content that is fetched when it is needed: templates, pictures with their atlases, sounds. Its objects are found by
// name, "fox" for "characters/fox.json", and by type where several share a name. A pack is an archive or a folder.
class ContentPack {
public:
    // None, and the reason in `error`, when there is no such pack or it is damaged.
    static std::shared_ptr<const ContentPack> open(Folder& folder, std::string_view name, std::string& error);

    bool has(std::string_view object, std::string_view type = {}) const { return find(object, type) != nullptr; }
    // None, and a log line, when there is no such object or it is damaged.
    std::optional<std::string> read(std::string_view object, std::string_view type = {}) const;
    // The object's file within the pack.
    std::string path(std::string_view object, std::string_view type = {}) const;

    bool intact() const;  // reads all of it

    const std::string& name() const { return _name; }
    // Positive, and another one whenever an archive holds anything else.
    int version() const;
    const std::vector<PackArchive::File>& files() const { return _files; }

private:
    const PackArchive::File* find(std::string_view object, std::string_view type) const;
    std::optional<std::string> readChecked(const PackArchive::File& file) const;

    Folder* _folder = nullptr;
    std::string _name;
    bool _archive = false;
    std::vector<PackArchive::File> _files;
    std::unordered_multimap<std::string, size_t> _objects;  // by stem
};
