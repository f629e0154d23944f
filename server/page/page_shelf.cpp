#include "server/page/page_shelf.hpp"

#include "base/codec/digest.hpp"
#include "engine/files/file_name.hpp"

namespace {
std::string typeOf(std::string_view path) {
    static const std::map<std::string_view, const char*> types{{"html", "text/html; charset=utf-8"},
                                                               {"js", "text/javascript"},
                                                               {"json", "application/json"},
                                                               {"png", "image/png"},
                                                               {"svg", "image/svg+xml"},
                                                               {"wasm", "application/wasm"}};
    auto found = types.find(FileName::type(path));
    return found == types.end() ? "application/octet-stream" : found->second;
}
}  // namespace

PageShelf::PageShelf(Folder& folder) : _folder(&folder) {
    constexpr std::string_view packed = ".gz", first = "index.html";
    for (const std::string& name : folder.list()) {
        bool isPacked = name.ends_with(packed);
        std::string path = "/" + name.substr(0, name.size() - (isPacked ? packed.size() : 0));
        File& file = _files[path];
        if (file.packed) continue;
        file = {name, Digest::md5(folder.read(name).value_or("")), isPacked};
        if (name == first) _files["/"] = file;
    }
}

std::optional<Answer> PageShelf::fetch(const Question& question) const {
    auto found = _files.find(question.path);
    if (found == _files.end()) return {};
    const File& file = found->second;
    Answer answer{"", 200, typeOf(question.path == "/" ? file.name : question.path)};
    answer.packed = file.packed;
    answer.tag = file.tag;
    if (question.knownTag == file.tag) {
        answer.status = 304;
        return answer;
    }
    answer.body = _folder->read(file.name).value_or("");
    return answer;
}
