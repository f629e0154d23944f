#include "server/players/prepared_players.hpp"

#include "base/life/guard.hpp"
#include "server/definitions/definitions.hpp"

namespace {
// Nulls stay, so that they still take away from what the result is laid over.
void layOver(Map into, const Map& above) {
    for (auto& [key, value] : above) {
        if (const Map* there = into[key.view()].ifMap(); there && value.ifMap())
            layOver(*there, *value.ifMap());
        else
            into.set(key, value.deepCopy());
    }
}

Map withoutNulls(const Map& map) {
    Map kept;
    for (auto& [key, value] : map)
        if (!value.none()) kept.set(key, value.ifMap() ? Value(withoutNulls(*value.ifMap())) : value.deepCopy());
    return kept;
}
}  // namespace

Map PreparedPlayers::read(const Definitions& definitions, std::string_view name, const Map& changes) {
    Map player = changes;
    std::vector<std::string> passed;
    for (std::string next(name); next != "new";) {
        if (std::ranges::count(passed, next)) throw GameError("the prepared player \"" + next + "\" extends itself");
        passed.push_back(next);
        Map below = definitions.aboutPlayers(next);
        if (!below.has("rows") && !below.has("extends"))
            throw GameError("there is no prepared player \"" + next + "\"");
        next = below["extends"].text("new");
        layOver(below, player);
        player = below;
    }
    return player;
}

Map PreparedPlayers::overlay(const Map& below, const Map& above) {
    Map both = withoutNulls(below);
    layOver(both, above);
    return withoutNulls(both);
}
