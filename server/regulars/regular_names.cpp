#include "server/regulars/regular_names.hpp"

#include <algorithm>

#include "base/text/strings.hpp"
#include "base/value/json.hpp"

namespace {
constexpr std::string_view shelf = "Shelf ";

// The text that begins behind `start` belongs to a key under which players write.
bool isTyped(std::string_view json, size_t start) {
    std::string_view before = json.substr(0, start);
    before = before.substr(0, before.find_last_not_of("\\\": ") + 1);
    return std::ranges::any_of(std::initializer_list<std::string_view>{"message", "body", "description"},
                               [before](std::string_view key) { return before.ends_with(key); });
}
}  // namespace

std::string RegularNames::translate(std::string_view name) const {
    size_t at = name.find(shelf);
    if (at == std::string_view::npos) return std::string(name);
    std::string_view animal = name.substr(0, at), number = name.substr(at + shelf.size());
    if (number.empty() || number.find_first_not_of("0123456789") != std::string_view::npos) return std::string(name);
    if (animal.ends_with(", ")) animal.remove_suffix(2);
    for (auto& [id, row] : _definitions.rows("_regular_names")) {
        if (row["animal"].text() != animal) continue;
        Value languages = Json::read(row["name"].text());
        if (!languages[_language].none()) return Strings::replace(languages[_language].text(), "{0}", number);
    }
    return std::string(name);
}

std::string RegularNames::translateAll(std::string json) const {
    if (_language == "en") return json;
    for (size_t from = 0, at; (at = json.find(shelf, from)) != std::string::npos;) {
        size_t start = json.rfind('"', at) + 1;
        from = std::min(json.find_first_of("\"\\", at), json.size());
        std::string name = json.substr(start, from - start), own = isTyped(json, start) ? name : translate(name);
        json.replace(start, name.size(), own);
        from = start + own.size();
    }
    return json;
}
