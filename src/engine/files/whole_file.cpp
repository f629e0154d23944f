#include "engine/files/whole_file.hpp"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

namespace {
// What a folder lists is written apart from its files. Not every system lets one ask for that.
void forceFolderOf(const std::string& path) {
    size_t end = path.rfind('/');
    int folder = open(end == path.npos ? "." : path.substr(0, end + 1).c_str(), O_RDONLY);
    if (folder < 0) return;
    fsync(folder);
    close(folder);
}
}  // namespace

WholeFile::WholeFile(std::string path, Disk disk)
    : _path(std::move(path)),
      _temporary(_path + std::string(unfinished)),
      _disk(disk),
      _file(std::fopen(_temporary.c_str(), "wb")) {
    if (!_file) fail();
}

WholeFile::~WholeFile() {
    if (!_file) return;
    std::fclose(_file);
    std::remove(_temporary.c_str());
}

bool WholeFile::write(std::string_view bytes) {
    if (!_file) return false;
    return std::fwrite(bytes.data(), 1, bytes.size(), _file) == bytes.size() || fail();
}

bool WholeFile::finish() {
    if (!_file) return false;
    // The disk may turn out to be full only now, when the last buffer is written.
    if (std::fflush(_file) != 0 || (_disk == Disk::Sure && fsync(fileno(_file)) != 0)) return fail();
    bool closed = std::fclose(_file) == 0;
    _file = nullptr;
    if (!closed || std::rename(_temporary.c_str(), _path.c_str()) != 0) return fail();
    if (_disk == Disk::Sure) forceFolderOf(_path);
    return true;
}

bool WholeFile::fail() {
    _error = std::strerror(errno);
    if (_file) std::fclose(_file);
    _file = nullptr;
    std::remove(_temporary.c_str());
    return false;
}
