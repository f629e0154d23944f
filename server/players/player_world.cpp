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

    Known loaded{name, TabulonAuthorityServer::Singleton().get(name.id, name.type)};
    for (StoredObjects::Row& row : _store.load(name)) loaded.unread[row.rowSet].push_back(std::move(row));
    Known& known = _objects.emplace_back(std::move(loaded));
    known.object->fillOnDemand([&known](TabulonRowSet& rowSet) { known.readInto(rowSet); });
    return *known.object;
}

void PlayerWorld::Known::readInto(TabulonRowSet& rowSet) {
    std::map<std::string, std::string>& stored = read[rowSet.name().string()];
    Map rows;
    for (StoredObjects::Row& row : unread[rowSet.name().string()]) {
        rows.set(row.key, Json::read(row.data));
        stored[row.key] = std::move(row.data);
    }
    rowSet.setNativeData(rows);
}

void PlayerWorld::save() {
    Game::runNextFrameCalls();  // there are no frames here, and some rules finish in the next one
    for (Known& known : _objects)
        for (const Text& name : known.object->authority().getDef(known.name.type))
            if (auto stored = known.read.find(name.string()); stored != known.read.end())
                save(known.name, *known.object->getRowSet(name), stored->second);
}

void PlayerWorld::save(const StoredObjects::Name& object, const TabulonRowSet& rowSet,
                       std::map<std::string, std::string>& stored) {
    auto store = [&](const std::string& key, const std::string& data) {
        _store.save(object, {rowSet.name().string(), key, data});
        if (object.type == "user" && !rowSet.name().view().starts_with('_'))
            _changed.insert(Convert::parseInteger(object.id).value_or(0));
    };
    const std::vector<Text>* keys = rowSet.tabulonObject().authority().getKeys(object.type, rowSet.name());
    for (auto& [rowKey, row] : rowSet.rows()) {
        std::string key = rowKey.string();
        auto before = stored.find(key);
        if (before == stored.end() && saysNothing(*row, keys)) continue;
        std::string data = Json::write(row->nativeData());
        if (before != stored.end() && before->second == data) continue;
        store(key, data);
        stored.insert_or_assign(std::move(key), std::move(data));
    }
    std::erase_if(stored, [&](auto& row) {
        if (rowSet.getKey(row.first)) return false;
        store(row.first, "");
        return true;
    });
}
