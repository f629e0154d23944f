#pragma once

#include <map>
#include <optional>
#include <set>

#include "engine/files/folder.hpp"

// The content packs that the build has made, each with the version that follows from what it holds. Only these are
// handed out: an address is looked up among them and never becomes the name of a file.
class PackShelf {
public:
    PackShelf() = default;
    explicit PackShelf(Folder& folder);  // of "NAME.pack"; it must outlive the shelf

    // Looks again when the build has made others; says whether they differ.
    bool refresh();

    const std::map<std::string, int>& versions() const { return _versions; }
    // For "/assetBundles/APP/NAME/VERSION/PLATFORM/NAME"; all platforms get the same. Beside them lie the pictures
    // of those who have no photo: "/clients/art/avatar.png".
    std::optional<std::string> fetch(std::string_view path) const;

private:
    void look();

    Folder* _folder = nullptr;
    double _changed = 0;
    std::map<std::string, int> _versions;
    std::set<std::string, std::less<>> _pictures;
};
