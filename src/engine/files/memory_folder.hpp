#pragma once

#include <map>

#include "engine/files/folder.hpp"

// A folder that leaves nothing behind: for tests, and for whoever has no disk. It can play a full one.
class MemoryFolder : public Folder {
public:
    void setFull(bool full) { _full = full; }

protected:
    std::optional<std::string> load(const std::string& name, size_t offset, size_t size) override;
    std::optional<size_t> sizeOf(const std::string& name) override;
    std::optional<double> ageOf(const std::string& name) override;
    std::string store(const std::string& name, std::string_view bytes, Disk disk) override;
    void drop(const std::string& name) override;
    void rename(const std::string& from, const std::string& to) override;
    std::vector<std::string> names(const std::string& folder) override;
    std::string prepare(const std::string&) override { return {}; }

private:
    struct File {
        std::string bytes;
        double written;
    };
    std::map<std::string, File> _files;
    bool _full = false;
};
