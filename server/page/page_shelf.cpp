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
                                                               {"wasm", "application/wasm"},
                                                               {"webmanifest", "application/manifest+json"}};
    auto found = types.find(FileName::type(path));
    return found == types.end() ? "application/octet-stream" : found->second;
}
}  // namespace

void PageShelf::look() {
    std::vector<std::string> names = _folder->list();
    _names = {names.begin(), names.end()};
}

std::optional<Answer> PageShelf::fetch(const Question& question) {
    if (!_folder || !question.path.starts_with('/')) return {};
    std::string name = question.path.substr(1);
    if (name.empty()) {
        name = "index.html";
        look();
    }
    if (!_names.contains(name)) return {};

    std::string packed = name + ".br";
    bool isPacked = question.takesBrotli && _names.contains(packed);
    std::optional<std::string> bytes = _folder->read(isPacked ? packed : name);
    if (!bytes) return {};
    Answer answer{.body = "", .type = typeOf(name), .packed = isPacked ? "br" : "", .tag = Digest::md5(*bytes)};
    if (question.knownTag == answer.tag)
        answer.status = 304;
    else
        answer.body = std::move(*bytes);
    return answer;
}
