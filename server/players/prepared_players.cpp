#include "server/players/prepared_players.hpp"

#include "base/life/guard.hpp"
#include "base/value/json.hpp"

namespace {
enum class Clash { Fails, AboveHolds };

// Nulls stay, so that they still take away from what the result is laid over.
void layOver(Map into, const Map& above, Clash clash, const std::string& place) {
    for (auto& [key, value] : above) {
        const Value* there = into.find(key);
        if (there && there->ifMap() && value.ifMap())
            layOver(*there->ifMap(), *value.ifMap(), clash, place + " " + key.string());
        else if (there && clash == Clash::Fails && !(*there == value))
            throw GameError(place + " " + key.string() + ": another feature says otherwise");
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

Map joinFeatures(Folder& home, const std::string& name) {
    Map joined;
    bool found = false;
    for (const std::string& file : home.list("server/players")) {
        if (!file.ends_with("/" + name + ".json")) continue;
        Value part = Json::read(home.read(file).value_or(""));
        if (!part.ifMap()) throw GameError(file + " is no JSON map");
        layOver(joined, *part.ifMap(), Clash::Fails, file + ":");
        found = true;
    }
    if (!found || name == "row_sets") throw GameError("there is no prepared player \"" + name + "\"");
    return joined;
}
}  // namespace

Map PreparedPlayers::read(Folder& home, std::string_view name, const Map& changes) {
    Map player = changes;
    std::vector<std::string> passed;
    for (std::string next(name); next != "new";) {
        if (std::ranges::count(passed, next)) throw GameError("the prepared player \"" + next + "\" extends itself");
        passed.push_back(next);
        Map below = joinFeatures(home, next);
        next = below["extends"].text("new");
        below.remove("extends");
        layOver(below, player, Clash::AboveHolds, {});
        player = below;
    }
    return player;
}

Map PreparedPlayers::overlay(const Map& below, const Map& above) {
    Map both = withoutNulls(below);
    layOver(both, above, Clash::AboveHolds, {});
    return withoutNulls(both);
}
