#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/files/desktop_folder.hpp"

// What lies around the file of a database: its log, copies of the last few starts, and whatever was damaged and set
// aside. Knows nothing of what is in them.
class DatabaseFile {
public:
    explicit DatabaseFile(const std::string& path);
    ~DatabaseFile();
    DatabaseFile(const DatabaseFile&) = delete;

    // Whether no other server has it open. Until this one shares it, others that start wait.
    bool isOurs() const { return _isOurs; }
    void share();

    // As they are, damaged or not; empty when there are none.
    std::string read() { return _folder.read(_name).value_or(""); }
    std::string readLog() { return _folder.read(_name + "-wal").value_or(""); }
    size_t size() { return _folder.size(_name).value_or(0); }
    bool isEmptied() { return _folder.size(_name) == size_t{0} && !readCopies().empty(); }

    // The new file takes the place of the old one and its log. These are kept under a name that was free.
    void replace(std::string_view bytes);
    // Does so for a new file that was written when the power was cut. To be called before the database is opened.
    void finishReplacing();

    std::vector<std::string> readCopies();  // the newest first
    void keepCopy(std::string_view bytes);
    // Of a database as it was before a newer server changed its form. It stays until dropCopies().
    void keepForm(size_t form, std::string_view bytes) { _folder.write(formName(form), bytes); }
    std::string wayBackTo(size_t form);  // what to do to have it again, to end an error with; empty when there is none
    void dropCopies();

private:
    std::string copyName(int age) const { return _name + ".copy-" + std::to_string(age); }
    std::string formName(size_t form) const { return _name + ".form-" + std::to_string(form); }
    void rename(const std::string& from, const std::string& to) const;

    static constexpr int oldestCopy = 3;  // 0 is one that is being written
    std::string _parent, _name;
    DesktopFolder _folder;
    int _lock;
    bool _isOurs;
};
