#include "data/types/type_data_loader.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "common/settings/logging.hpp"
#include "data/live/server_link.hpp"
#include "data/live/tabulon.hpp"
#include "data/types/type_select.hpp"
#include "engine/files/files.hpp"
#include "engine/files/sealed.hpp"

namespace {
const char* const cacheFile = "typeData.json";

struct State {
    bool loaded = false, complete = false, upToDate = false;
    Event<> onLoaded;
};
const PerWorld<State> state;

TabulonAuthority& server() {
    return Tabulon::GetAuthority(Tabulon::AuthorityType::Server);
}
TabulonAuthority& device() {
    return Tabulon::GetAuthority(Tabulon::AuthorityType::Device);
}

void addDefs(TabulonAuthority& authority, const Value& defs) {
    if (!defs.ifMap()) return;
    for (auto& [type, def] : *defs.ifMap())
        if (def.ifMap()) authority.addDef(type, *def.ifMap());
}

bool writeFile(std::string_view json) {
    return Files::persistent().write(cacheFile, Sealed::seal(json), Disk::Spared);
}

// The hash that comes with a table says that its rows are the server's. One damaged byte would make a lie of that, for
// ever: such a file counts as none, and all tables come anew.
Value readFile() {
    Folder& files = Files::persistent();
    if (!files.exists(cacheFile)) writeFile(Files::resources().read(cacheFile).value_or("{}"));
    std::optional<std::string> file = files.read(cacheFile);
    std::optional<std::string_view> json = file ? Sealed::open(*file) : std::nullopt;
    if (json) return Json::read(*json);
    Log::warning("The tables on this device are damaged, or from an older version of the game");
    files.remove(cacheFile);
    return {};
}

void registerTable(const Text& name, const Value& entry) {
    if (!entry.ifMap()) return;
    Map rows = mapIn(entry["data"]);
    TypeSelect::Singleton().register_(name, TypeTable::make(name, rows, Convert::text(entry["hash"])));
}

void loadFromFile() {
    Value cache = readFile();
    const Map* tables = cache["type"].ifMap();
    if (!tables) return;
    for (auto& [name, entry] : *tables) registerTable(name, entry);
    addDefs(server(), cache["defs"]);
    addDefs(device(), cache["deviceDefs"]);
}

// What the cache file is made of, as far as it can change: a new start with the same tables need not write them again.
struct Content {
    std::vector<std::pair<TypeTable*, uint32_t>> tables;
    Value defs, deviceDefs;

    static Content now() {
        Content content = {{}, server().rowSetDefs(), device().rowSetDefs()};
        for (auto& [name, table] : TypeSelect::Singleton().raw())
            content.tables.emplace_back(table.get(), table->changes());
        return content;
    }
    bool operator==(const Content&) const = default;
};

Map rowsAsReceived(const TypeTable& table) {
    Map rows;
    rows.reserve(table.count());
    for (auto& [key, row] : table.data()) rows.set(key, row->received());
    return rows;
}

// Keeps the tables that the server names, with its hashes. A reply without them says nothing about the tables.
void writeCache(const Content& before, const Value& hashes) {
    if (!hashes.ifMap()) return;
    bool same = before == Content::now();
    Map tables;
    for (auto& [name, table] : TypeSelect::Singleton().raw()) {
        const Value* hash = hashes.ifMap()->find(name);
        same = same && hash && Convert::text(*hash) == table->hash();
        if (!hash) continue;
        tables.set(name, Map{{"hash", *hash}, {"data", rowsAsReceived(*table)}});
    }
    if (same) return;
    writeFile(
        Json::write(Map{{"type", tables}, {"defs", server().rowSetDefs()}, {"deviceDefs", device().rowSetDefs()}}));
}

void complete(const Action& callback) {
    state->complete = true;
    if (callback) callback();
    state->onLoaded();
}
}  // namespace

void TypeDataLoader::load(Action callback, When when) {
    if (state->loaded && when == When::FirstTime) {
        Helpers::Log("Type Data Has Already Been Loaded.  This should only ever be called once!");
        if (callback) callback();
        return;
    }
    state->loaded = true;
    loadFromFile();
    ServerLink* link = ServerLink::current();
    if (!link || !link->reachable()) return complete(callback);

    Map hashes;
    for (auto& [name, table] : TypeSelect::Singleton().raw()) hashes.set(name, table->hash());
    link->typesGetCachable(hashes, [callback, before = Content::now()](const Value& reply) {
        writeCache(before, reply["hashes"]);
        state->upToDate = reply["hashes"].ifMap();
        if (state->upToDate) TypeSelect::Singleton().setComplete();
        complete(callback);
    });
}

bool TypeDataLoader::Loaded() {
    return state->loaded;
}
bool TypeDataLoader::LoadComplete() {
    return state->complete;
}
bool TypeDataLoader::upToDate() {
    return state->upToDate;
}
Event<>& TypeDataLoader::OnTypeDataLoaded() {
    return state->onLoaded;
}
