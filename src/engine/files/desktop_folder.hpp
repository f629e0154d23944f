#pragma once

#include "engine/files/folder.hpp"

// A folder of the file system. It is made when something is first written into it.
class DesktopFolder : public Folder {
public:
    explicit DesktopFolder(std::string root) : _root(std::move(root)) {}

    void keepPrivate();  // makes it now, for its owner alone

protected:
    std::optional<std::string> load(const std::string& name, size_t offset, size_t size) override;
    std::optional<size_t> sizeOf(const std::string& name) override;
    std::optional<double> ageOf(const std::string& name) override;
    std::string store(const std::string& name, std::string_view bytes, Disk disk) override;
    void drop(const std::string& name) override;
    void rename(const std::string& from, const std::string& to) override;
    std::vector<std::string> names(const std::string& folder) override;
    std::string prepare(const std::string& name) override;

private:
    std::string full(const std::string& name) const { return _root + "/" + name; }
    std::string _root;
};
