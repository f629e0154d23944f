#include "server/players/player_world.hpp"

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "data/live/authority_server.hpp"

namespace {
// A row that rules have only looked at is there afterwards, but says nothing.
bool saysNothing(const TabulonRow& row, const std::vector<Text>* keys) {
    return row.nativeData().size() <= (keys ? keys->size() : 0);
}
}  // namespace

PlayerWorld::PlayerWorld(Definitions& definitions, StoredObjects& store, int64_t player)
    : _store(store), _player(player) {
    Clock::share(_server, _world);
    Random::share(_server, _world);
    Log::share(_server, _world);
    definitions.bringInto(_world);
    for (auto& [type, sets] : definitions.rowSets()) TabulonAuthorityServer::Singleton().addDef(type, *sets.ifMap());
    if (!player) return;
    me();
    TabulonAuthorityServer::Singleton().becomePlayer({std::to_string(player), {}});
    club();
}

PlayerWorld::~PlayerWorld() = default;

User& PlayerWorld::me() {
    if (!_player) throw GameError("nobody is signed in");
    return static_cast<User&>(object({"user", std::to_string(_player)}));
}

TabulonObject* PlayerWorld::club() {
    int32_t club = me().getInt("alliance");
    return club > 0 ? &object({"alliance", std::to_string(club)}) : nullptr;
}

TabulonObject& PlayerWorld::object(const StoredObjects::Name& name) {
    for (Known& known : _objects)
        if (known.name == name) return *known.object;

    Known known{name, TabulonAuthorityServer::Singleton().get(name.id, name.type), {}};
    Map sets;
    for (StoredObjects::Row& row : _store.load(name)) {
        if (!known.object->hasRowset(row.rowSet)) continue;
        if (!sets.has(row.rowSet)) sets.set(row.rowSet, Map());
        Map(*sets[row.rowSet].ifMap()).set(row.key, Json::read(row.data));
        known.rows[{row.rowSet, row.key}] = std::move(row.data);
    }
    for (auto& [set, rows] : sets) known.object->getRowSet(set)->setNativeData(*rows.ifMap());
    return *_objects.emplace_back(std::move(known)).object;
}

void PlayerWorld::save() {
    Game::runNextFrameCalls();  // there are no frames here, and some rules finish in the next one
    for (Known& known : _objects) save(known);
}

void PlayerWorld::save(Known& known) {
    auto store = [&](const std::string& rowSet, const std::string& key, const std::string& data) {
        _store.save(known.name, {rowSet, key, data});
        if (known.name.type == "user" && !rowSet.starts_with('_'))
            _changed.insert(Convert::parseInteger(known.name.id).value_or(0));
    };
    for (auto& [name, set] : known.object->rowSets()) {
        const std::vector<Text>* keys = known.object->authority().getKeys(known.name.type, name);
        for (auto& [key, row] : set->rows()) {
            auto place = std::pair(name.string(), key.string());
            auto stored = known.rows.find(place);
            if (stored == known.rows.end() && saysNothing(*row, keys)) continue;
            std::string data = Json::write(row->nativeData());
            if (stored != known.rows.end() && stored->second == data) continue;
            store(place.first, place.second, data);
            known.rows.insert_or_assign(std::move(place), std::move(data));
        }
    }
    std::erase_if(known.rows, [&](auto& stored) {
        auto& [rowSet, key] = stored.first;
        if (known.object->getRowSet(rowSet)->rows().find(std::string_view(key))) return false;
        store(rowSet, key, "");
        return true;
    });
}
