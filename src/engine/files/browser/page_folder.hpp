#pragma once

#include "engine/files/folder.hpp"

// The player's own folder in a browser: its local storage, which has what was written the moment it was written, even
// when the page is closed right then. It holds a few megabytes; what no longer fits lasts as long as the page.
class PageFolder : public Folder {
protected:
    std::optional<std::string> load(const std::string& name, size_t offset, size_t size) override;
    std::optional<size_t> sizeOf(const std::string& name) override;
    std::optional<double> ageOf(const std::string& name) override;
    std::string store(const std::string& name, std::string_view bytes, Disk disk) override;
    void drop(const std::string& name) override;
    void rename(const std::string& from, const std::string& to) override;
    std::vector<std::string> names(const std::string& folder) override;
    std::string prepare(const std::string&) override { return {}; }
};
