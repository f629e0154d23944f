#include "engine/packs/archive.hpp"

#include <charconv>
#include <set>

#include "base/codec/digest.hpp"
#include "base/life/guard.hpp"
#include "base/value/json.hpp"
#include "engine/files/file_name.hpp"

namespace {
// "marigale pack 1\n", the size of the index in 8 hexadecimal digits, its digest in 64.
constexpr std::string_view mark = "marigale pack 1\n";
constexpr size_t sizeDigits = 8, digestDigits = 64, headSize = mark.size() + sizeDigits + digestDigits;

// Objects are found by stem and type.
std::string objectName(std::string_view path) {
    return std::string(FileName::stem(path)) + '.' + std::string(FileName::type(path));
}

std::optional<std::vector<PackArchive::File>> files(const Value& index, size_t offset, size_t end) {
    std::vector<PackArchive::File> files;
    const List* list = index["files"].ifList();
    if (!list) return {};
    for (const Value& entry : *list) {
        int64_t size = entry["size"].integer(-1);
        if (!FileName::safe(entry["path"].text()) || size < 0 || static_cast<size_t>(size) > end - offset) return {};
        files.push_back({std::string(entry["path"].text()), offset, static_cast<size_t>(size),
                         std::string(entry["digest"].text())});
        offset += static_cast<size_t>(size);
    }
    if (offset != end) return {};
    return files;
}
}  // namespace

std::string PackArchive::make(const std::vector<std::pair<std::string, std::string>>& files) {
    List entries;
    std::string content;
    std::set<std::string> objects;
    for (auto& [path, bytes] : files) {
        if (!FileName::safe(path)) throw GameError("unfit for a pack: " + path);
        if (!objects.insert(objectName(path)).second) throw GameError("two files are the object " + objectName(path));
        entries.add(Map{{"path", path}, {"size", bytes.size()}, {"digest", Digest::sha256(bytes)}});
        content += bytes;
    }
    std::string index = Json::write(Map{{"files", entries}});
    char size[sizeDigits + 1];
    std::snprintf(size, sizeof size, "%08zx", index.size());
    return std::string(mark) + size + Digest::sha256(index) + index + content;
}

std::optional<std::vector<PackArchive::File>> PackArchive::index(Folder& folder, std::string_view name,
                                                                 std::string& error) {
    error = "the pack is damaged";
    size_t whole = folder.size(name).value_or(0);
    std::string head = folder.readPart(name, 0, headSize).value_or("");
    if (!head.starts_with(mark)) return {};
    size_t size = 0;
    const char* digits = head.data() + mark.size();
    auto read = std::from_chars(digits, digits + sizeDigits, size, 16);
    if (read.ptr != digits + sizeDigits || size > whole - headSize) return {};

    std::string index = folder.readPart(name, headSize, size).value_or("");
    if (Digest::sha256(index) != std::string_view(head).substr(mark.size() + sizeDigits)) return {};
    auto found = files(Json::read(index), headSize + size, whole);
    if (found) error.clear();
    return found;
}
