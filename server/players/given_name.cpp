#include "server/players/given_name.hpp"

#include "base/time/random.hpp"
#include "base/value/json.hpp"

namespace {
// Each in all languages.
std::vector<Value> flowers(const Definitions& definitions) {
    std::vector<Value> found;
    const Value keys = Json::read(definitions.setting("default_names").text());
    if (!keys.ifList()) return found;
    for (const Value& key : *keys.ifList())
        for (auto& [id, row] : definitions.rows("localizations_2"))
            if (row["key"] == key) found.push_back(row);
    return found;
}

std::string numbered(const Value& flower, int64_t player) {
    return std::string(flower.text()) + " " + std::to_string(player);
}
}  // namespace

std::string GivenName::any(const Definitions& definitions, int64_t player) {
    std::vector<Value> all = flowers(definitions);
    if (all.empty()) return {};
    return numbered(all[static_cast<size_t>(Random::current().integer(0, std::ssize(all)))]["en"], player);
}

std::string GivenName::translated(const Definitions& definitions, int64_t player, std::string_view name,
                                  const Text& language) {
    for (const Value& flower : flowers(definitions))
        for (auto& [column, word] : *flower.ifMap())
            if (column.size() == 2 && numbered(word, player) == name && !flower[language].none())
                return numbered(flower[language], player);
    return std::string(name);
}
