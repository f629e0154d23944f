/*
 * Looks after the files beside a database by renaming them within one folder, under a lock on that
 * folder. Replacing goes through a ".mended" file, whose presence means that the work is not
 * finished, so it can be taken up again at the next start.
 */
#include "server/store/database_file.hpp"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdio>

#include "base/life/guard.hpp"
#include "base/log/log.hpp"

// "data/game.db" gives "data" and "game.db"; without a slash the folder is "." and the whole path
// is the name. The lock is on the folder, as the file itself may be renamed.
DatabaseFile::DatabaseFile(const std::string& path)
    : _parent(path.find('/') == path.npos ? "." : path.substr(0, path.rfind('/'))),
      _name(path.substr(path.rfind('/') + 1)),
      _folder(_parent),
      _lock(open(_parent.c_str(), O_RDONLY | O_CLOEXEC)),
      _isOurs(flock(_lock, LOCK_EX | LOCK_NB) == 0) {
    if (!_isOurs) share();
}

DatabaseFile::~DatabaseFile() {
    if (_lock >= 0) close(_lock);
}

void DatabaseFile::share() {
    // Waits while another holds the lock alone; for the one that does, it lets the others in.
    flock(_lock, LOCK_SH);
}

void DatabaseFile::rename(const std::string& from, const std::string& to) const {
    // A file that is not there is passed over, as "-shm" often is.
    std::rename((_parent + '/' + from).c_str(), (_parent + '/' + to).c_str());
}

void DatabaseFile::replace(std::string_view bytes) {
    if (!_folder.write(_name + ".mended", bytes)) throw GameError("the database is damaged and cannot be mended");
    finishReplacing();
}

// The log goes first: the new file must never meet it.
void DatabaseFile::finishReplacing() {
    if (!_folder.exists(_name + ".mended")) return;
    std::string aside = _name + ".damaged";
    for (int i = 2; _folder.exists(aside); ++i) aside = _name + ".damaged-" + std::to_string(i);
    for (const char* part : {"-wal", "-shm", ""}) rename(_name + part, aside + part);
    // Comes last: if the power is cut before it, ".mended" is still there and the next start
    // repeats the rest.
    rename(_name + ".mended", _name);
    Log::warning("the damaged database is kept as " + aside);
}

std::vector<std::string> DatabaseFile::readCopies() {
    std::vector<std::string> copies;
    for (int age = 0; age <= oldestCopy; ++age)
        if (std::optional<std::string> copy = _folder.read(copyName(age))) copies.push_back(std::move(*copy));
    return copies;
}

void DatabaseFile::keepCopy(std::string_view bytes) {
    if (!_folder.write(copyName(0), bytes)) return;  // the older ones stay
    // From the oldest on: 2 replaces 3, 1 becomes 2, and 0 becomes 1, which leaves 0 free for the
    // next.
    for (int age = oldestCopy; age > 0; --age) rename(copyName(age - 1), copyName(age));
}

std::string DatabaseFile::wayBackTo(size_t form) {
    if (!_folder.exists(formName(form))) return {};
    // Under that name, finishReplacing() puts it in place at the next start.
    return ". To go back to what it was before, rename " + _parent + '/' + formName(form) + " to " + _name +
           ".mended and start again";
}

void DatabaseFile::dropCopies() {
    for (const std::string& file : _folder.list())
        for (const char* kind : {".copy-", ".form-", ".damaged"})
            if (file.starts_with(_name + kind)) _folder.remove(file);
}
