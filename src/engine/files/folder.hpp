#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/files/disk.hpp"

// A place for files, by relative names such as "packs/winter.pack". Names that would leave the folder are refused with
// a log line, whoever made them. A platform brings its own kind: see DesktopFolder and MemoryFolder.
class Folder {
public:
    virtual ~Folder() = default;

    bool exists(std::string_view name);
    std::optional<std::string> read(std::string_view name);  // none when there is no such file or it cannot be read
    std::optional<std::string> readPart(std::string_view name, size_t offset, size_t size);  // all of it, or none
    std::optional<size_t> size(std::string_view name);
    std::optional<double> age(std::string_view name);  // seconds since it was written

    // Whether a file that cannot be read yet is on its way, as in a browser; asking for it makes it come.
    virtual bool comes(std::string_view) { return false; }

    // All or nothing: when it fails, the old file stays. Makes the folders on the way.
    bool write(std::string_view name, std::string_view bytes, Disk disk = Disk::Sure);

    // A file, or a folder with all that is in it.
    void remove(std::string_view name);

    // Keeps a damaged file under another name, so that neither the game nor its next write trips over it.
    void setAside(std::string_view name);

    // The files in a folder and below it, in the order of their names. "" is everything.
    std::vector<std::string> list(std::string_view folder = {});

    // From now on nothing here is changed: for what came with the game, which may be somebody's work.
    void protect() { _protected = true; }

    // Where a backend may write the file itself; the folders on the way are there. Empty when it cannot.
    std::string path(std::string_view name);

protected:
    virtual std::optional<std::string> load(const std::string& name, size_t offset, size_t size) = 0;
    virtual std::optional<size_t> sizeOf(const std::string& name) = 0;
    virtual std::optional<double> ageOf(const std::string& name) = 0;
    // Gives the error, "" when done.
    virtual std::string store(const std::string& name, std::string_view bytes, Disk disk) = 0;
    virtual void drop(const std::string& name) = 0;
    virtual void rename(const std::string& from, const std::string& to) = 0;
    virtual std::vector<std::string> names(const std::string& folder) = 0;  // of a folder or, "", of all
    virtual std::string prepare(const std::string& name) = 0;

private:
    bool mayChange(std::string_view name) const;
    bool _protected = false;
};
