/*
 * Serves a folder but holds back the names that begin with a given text. While travels is true,
 * comes() announces them and load() gives nothing for them; once a test sets it to false, they
 * load like the rest.
 */
#pragma once

#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "tests/support/folders.hpp"

// The game's content as a browser has it at first: what begins with `files` has yet to come.
class TravellingContent : public DesktopFolder {
public:
    static TravellingContent& use(const std::string& files, const std::string& folder = builtContentFolder) {
        auto made = std::make_unique<TravellingContent>(files, folder);
        // Taken before the move, so the test can still reach the content that Files then owns.
        TravellingContent& content = *made;
        Files::useResources(std::move(made));
        return content;
    }
    TravellingContent(std::string files, const std::string& folder) : DesktopFolder(folder), _files(std::move(files)) {}

    bool travels = true;
    bool comes(std::string_view name) override { return travels && name.starts_with(_files); }

protected:
    std::optional<std::string> load(const std::string& name, size_t offset, size_t size) override {
        return comes(name) ? std::nullopt : DesktopFolder::load(name, offset, size);
    }

private:
    std::string _files;
};
