#include "engine/files/desktop_folder.hpp"

#include <dirent.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>

#include "engine/files/whole_file.hpp"

// Browsers' standard libraries have no <filesystem> and no <fstream>.
namespace {
using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

void makeFolders(const std::string& path) {
    for (size_t at = path.find('/', 1); at != path.npos; at = path.find('/', at + 1))
        mkdir(path.substr(0, at).c_str(), 0777);  // the first write tells what is wrong
}

bool isFolder(const std::string& path) {
    struct stat facts;
    return lstat(path.c_str(), &facts) == 0 && S_ISDIR(facts.st_mode);
}

struct Entry {
    std::string name;
    bool isFolder, isFile;  // neither is a link
};

std::vector<Entry> entries(const std::string& folder) {
    std::vector<Entry> found;
    std::unique_ptr<DIR, int (*)(DIR*)> open(opendir(folder.c_str()), closedir);
    while (dirent* entry = open ? readdir(open.get()) : nullptr) {
        std::string name = entry->d_name;
        if (name == "." || name == "..") continue;
        // Most systems tell at once what it is, which saves a question for each of a thousand files.
        auto type = entry->d_type;
        found.push_back({name, type == DT_UNKNOWN ? isFolder(folder + '/' + name) : type == DT_DIR, type == DT_REG});
    }
    return found;
}

// Links are removed, not followed.
void removeAll(const std::string& path) {
    if (isFolder(path))
        for (const Entry& inside : entries(path)) removeAll(path + '/' + inside.name);
    std::remove(path.c_str());
}
}  // namespace

void DesktopFolder::keepPrivate() {
    makeFolders(_root + '/');
    struct stat facts;
    bool isEverybodys = stat(_root.c_str(), &facts) == 0 && (facts.st_mode & S_ISVTX) != 0;  // like /tmp
    if (!isEverybodys) chmod(_root.c_str(), 0700);
}

std::optional<std::string> DesktopFolder::load(const std::string& name, size_t offset, size_t size) {
    File file(std::fopen(full(name).c_str(), "rb"), std::fclose);
    std::string bytes(size, '\0');
    if (!file) return {};
    std::setvbuf(file.get(), nullptr, _IONBF, 0);  // one read is all there is to do
    if (offset > 0 && std::fseek(file.get(), static_cast<long>(offset), SEEK_SET) != 0) return {};
    if (std::fread(bytes.data(), 1, size, file.get()) != size) return {};
    return bytes;
}

std::optional<size_t> DesktopFolder::sizeOf(const std::string& name) {
    struct stat facts;
    if (stat(full(name).c_str(), &facts) != 0 || !S_ISREG(facts.st_mode)) return {};
    return static_cast<size_t>(facts.st_size);
}

std::optional<double> DesktopFolder::ageOf(const std::string& name) {
    struct stat facts;
    if (stat(full(name).c_str(), &facts) != 0) return {};
    // As the game's own clock: std::time still tells the last second for a moment.
    auto now = std::chrono::floor<std::chrono::seconds>(std::chrono::system_clock::now());
    return static_cast<double>(now.time_since_epoch().count() - facts.st_mtime);
}

std::string DesktopFolder::store(const std::string& name, std::string_view bytes, Disk disk) {
    WholeFile file(prepare(name), disk);
    return file.write(bytes) && file.finish() ? std::string() : file.error();
}

void DesktopFolder::drop(const std::string& name) {
    removeAll(full(name));
}

void DesktopFolder::rename(const std::string& from, const std::string& to) {
    std::rename(full(from).c_str(), full(to).c_str());
}

std::vector<std::string> DesktopFolder::names(const std::string& folder) {
    std::vector<std::string> found;
    for (const Entry& entry : entries(full(folder))) {
        std::string name = folder.empty() ? entry.name : folder + '/' + entry.name;
        if (entry.isFolder)
            for (std::string& inside : names(name)) found.push_back(std::move(inside));
        else if ((entry.isFile || sizeOf(name)) && !name.ends_with(WholeFile::unfinished))
            found.push_back(std::move(name));
    }
    return found;
}

std::string DesktopFolder::prepare(const std::string& name) {
    makeFolders(full(name));
    return full(name);
}
