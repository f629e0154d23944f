#pragma once

#include <cstdio>
#include <string>
#include <string_view>

#include "engine/files/disk.hpp"

// Writes a file under another name and renames it when it is complete, so that a crash, a full disk or a lost
// connection leaves the old file as it was. So does a power cut, unless the disk is spared. Knows nothing of
// the game's state: backends' threads use it too.
class WholeFile {
public:
    explicit WholeFile(std::string path, Disk disk = Disk::Sure);
    ~WholeFile();  // what was not finished leaves nothing behind
    WholeFile(const WholeFile&) = delete;
    WholeFile& operator=(const WholeFile&) = delete;

    bool write(std::string_view bytes);
    bool finish();
    const std::string& error() const { return _error; }

    static constexpr std::string_view unfinished = ".part";

private:
    bool fail();

    std::string _path, _temporary, _error;
    Disk _disk;
    std::FILE* _file;
};
