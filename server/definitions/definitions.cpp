#include "server/definitions/definitions.hpp"

#include <cmath>

#include "base/codec/digest.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/localization/game_texts.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "engine/files/file_name.hpp"
#include "engine/files/files.hpp"
#include "features/passes/track/track_answers.hpp"
#include "server/commands/liveops/calendar.hpp"
#include "server/commands/store/ads.hpp"
#include "server/definitions/mistakes.hpp"
#include "server/definitions/schedule.hpp"
#include "server/definitions/table_file.hpp"

namespace {
const std::string tableFolder = "server/tables", textFolder = "content/texts", worldFolder = "content/world/";

void merge(Map& into, const Value& from) {
    if (!from.ifMap()) return;
    for (auto& [key, value] : *from.ifMap()) into.set(key, value);
}

// What one feature's file adds to that of the others. Nobody overrules anybody.
void join(Map& into, const Map& from, const std::string& file) {
    for (auto& [key, value] : from)
        if (into.has(key))
            Log::error(file + ": " + key.string() + " is taken");
        else
            into.set(key, value);
}

// The same, where maps of one name are joined in turn.
void joinDeeply(Map into, const Map& from, const std::string& place) {
    for (auto& [key, value] : from)
        if (!into.has(key))
            into.set(key, value);
        else if (value.ifMap() && into[key].ifMap())
            joinDeeply(*into[key].ifMap(), *value.ifMap(), place + key.string() + "/");
        else
            Log::error(place + key.string() + " is taken");
}

// Whichever program saved it: without a byte order mark, and with plain line ends.
std::string readLines(Folder& home, const std::string& file) {
    std::string text = home.read(file).value_or("");
    if (constexpr std::string_view mark = "\xEF\xBB\xBF"; text.starts_with(mark)) text.erase(0, mark.size());
    std::erase(text, '\r');
    return text;
}

// So that a table does not depend on how its features are called.
Map inOrderOfIds(const Map& rows) {
    std::multimap<int64_t, Text> keys;  // those that are no numbers stay in their order
    for (auto& [key, row] : rows) keys.emplace(Convert::parseInteger(key.view()).value_or(0), key);
    Map sorted;
    for (auto& [id, key] : keys) sorted.set(key, rows[key]);
    return sorted;
}

Map readJson(Folder& home, const std::string& name) {
    return mapIn(Files::readJson(home, name));
}

// The interface's texts by key, each in all languages.
Map readTexts(Folder& home) {
    Map texts;
    for (const std::string& file : home.list(textFolder)) {
        if (!file.ends_with(".tsv")) continue;
        Map own;
        for (auto& [key, columns] : GameTexts::read(readLines(home, file))) {
            Map languages;
            for (auto& [column, text] : *columns.ifMap())
                if (column.size() == 2) languages.set(column, text);
            own.set(key, languages);
        }
        join(texts, own, file);
    }
    return texts;
}

Map localizations(const Map& texts) {
    Map rows;
    int64_t id = 0;
    for (auto& [key, languages] : texts) {
        Map row{{"id", ++id}, {"key", key}};
        merge(row, languages);
        rows.set(std::to_string(id), row);
    }
    return rows;
}

// Somebody may be playing in that room or contest, paying for that product or sale, or have such a thing or prize.
constexpr const char* tablesInUse[] = {"bingo_rooms",
                                       "iaps",
                                       "_sale_packages",
                                       "tournaments",
                                       "missions",
                                       "power_ups",
                                       "customizations",
                                       "levels",
                                       "login_reward_groups",
                                       "puzzles",
                                       "tiered_rewards",
                                       "club_rewards",
                                       "club_collection_items",
                                       "tournament_leagues",
                                       "alliance_ranks",
                                       "reward_milestones",
                                       "crafting_recipes",
                                       "crafting_items"};

// Whether nobody minds what has become of a turn that is on. Players' finds and prizes are kept under its number, and
// games that run know when an event ends. An article of the news may go early, and a whole thread may close.
bool mayChange(const Value& turn, const Map& calendar, const Definitions& now, const List& running) {
    const Value& thread = now.rows("scheduler_threads")[Convert::text(turn["thread"])];
    if (thread["active"] == Value(1) && thread["_one_at_a_time"] == Value(1))
        return std::ranges::any_of(running, [&](const Value& other) {
            return other["id"] == turn["id"] && other["start_time"] == turn["start_time"] &&
                   other["end_time"] == turn["end_time"];
        });
    const Text series = Convert::text(turn["series"]);
    const Value &before = calendar[series], &row = now.rows("_schedule")[series];
    return row.none() || (row["first_day"] == before["first_day"] && row["every_days"] == before["every_days"]);
}
}  // namespace

Definitions::Definitions(Folder& home, std::map<std::string, int> packVersions)
    : _home(home), _packVersions(std::move(packVersions)) {
    home.protect();
    read();
}

Definitions::Definitions(const Definitions& read)
    : _home(read._home),
      _packVersions(read._packVersions),
      _address(read._address),
      _changed(read._changed),
      _tables(read._tables),
      _columns(read._columns),
      _rowSets(read._rowSets),
      _newPlayer(read._newPlayer),
      _preparedPlayer(read._preparedPlayer) {
    for (Table& table : _tables) table.types = TypeTable::make(table.name, table.rows, table.hash);
    registerTables();
}

bool Definitions::refresh() {
    double change = lastChange();
    // While its second lasts, a file may be half saved, or be saved once more.
    if (change <= _changed || change == std::floor(Clock::current().deviceUtc())) return false;

    auto former = std::tuple(_tables, _columns, _rowSets, _newPlayer);
    int mistakes = 0;
    ScopedConnection counting =
        Log::onLine().add([&](LogKind kind, std::string_view) { mistakes += kind == LogKind::Error; });
    std::map<std::string, Map> inUse;
    for (const char* table : tablesInUse) inUse.emplace(table, rows(table));
    const auto now = static_cast<int64_t>(Clock::current().utc());
    constexpr int64_t known = 3 * 86400;  // so far ahead devices have the calendar, and keep it until their next start
    const List running = Timetable::between(*this, now, now + known);
    const Map calendar = rows("_schedule");
    read();
    const List stillOn = Timetable::between(*this, now, now + known);
    for (const Value& turn : running)
        if (!mayChange(turn, calendar, *this, stillOn))
            Log::error("_schedule, " + Convert::text(turn["series"]).string() +
                       ": is on, or will be in three days: leave its days as they were");
    for (auto& [id, before] : inUse["tournaments"])  // whose turns follow each other without a pause
        for (const char* column : {"first_day", "days", "first_id"})
            if (const Value& after = rows("tournaments")[id]; !after.none() && after[column] != before[column])
                Log::error("tournaments, " + id.string() + ": is on now: leave its " + column + " as it was");
    for (auto& [table, before] : inUse)
        for (auto& [id, row] : before)
            if (!rows(table).has(id))
                Log::error(table + ", " + id.string() +
                           ": must stay, since players have it; where there is an active, 0 closes it");
    for (auto& [file, before] : std::get<1>(former))  // a slip in a heading would empty its column
        for (const Text& column : before)
            if (auto there = _columns.find(file);
                there != _columns.end() && std::ranges::count(there->second, column) == 0)
                Log::error(file + ":1: the column " + column.string() + " has gone");
    if (mistakes == 0) return true;
    Log::error("until that is mended, the tables stay as they were");
    std::tie(_tables, _columns, _rowSets, _newPlayer) = former;
    registerTables();
    return false;
}

void Definitions::setPackVersions(std::map<std::string, int> versions) {
    _packVersions = std::move(versions);
    _changed = 0;
}

// In whole seconds, as files know it.
double Definitions::lastChange() {
    double newest = 0;
    auto look = [&](std::string_view name) {
        double now = std::floor(Clock::current().deviceUtc());  // first: a second that begins here makes nothing newer
        newest = std::max(newest, now - _home.age(name).value_or(1e9));
    };
    for (const char* folder : {"server/tables", "server/players", "content/texts", "content/world"}) {
        look(folder);
        for (const std::string& file : _home.list(folder)) {
            look(file);
            look(std::string_view(file).substr(0, file.rfind('/')));  // from which another one may have gone
        }
    }
    return newest;
}

void Definitions::read() {
    _changed = lastChange();
    _tables.clear();
    _columns.clear();

    Map world = readJson(_home, worldFolder + "content.json");
    merge(world, readJson(_home, worldFolder + "stories.json"));
    Map texts = readTexts(_home);
    world.set("texts", texts);

    _rowSets = aboutPlayers("row_sets");
    for (auto& [name, rows] : readTables(world)) add(name, rows);
    add("localizations_2", localizations(texts));
    _newPlayer = aboutPlayers("new");
}

std::map<std::string, Map> Definitions::readTables(const Map& world) {
    WrittenTables tables;
    for (const std::string& file : _home.list(tableFolder)) {
        if (!file.ends_with(".tsv")) continue;
        std::string name(FileName::stem(file));
        TableFile part = TableFile::read(file, readLines(_home, file), world);
        _columns[file] = part.columns;
        for (auto& [column, target] : part.references)
            tables.references.push_back({file, name, column, target.string()});
        for (auto& [id, line] : part.lines) tables.places[name].emplace(id, file + ":" + std::to_string(line));
        join(tables.rows[name], part.rows, file);
    }
    for (auto& [name, rows] : tables.rows) {
        rows = inOrderOfIds(rows);
        if (name == "asset_bundles") listPacks(rows);
        if (name == "settings") rows = withAddress(rows);
    }
    findMistakes(tables, _rowSets);
    return tables.rows;
}

Map Definitions::aboutPlayers(std::string_view name) const {
    Map all;
    for (const std::string& file : _home.list("server/players"))
        if (file.ends_with(".json") && FileName::stem(file) == name)
            joinDeeply(all, readJson(_home, file), file + ": ");
    return all;
}

void Definitions::setAddress(const std::string& webSocket) {
    _address = webSocket;
    add("settings", withAddress(rows("settings")));
}

void Definitions::change(std::string_view table, const Text& id, const Map& columns) {
    Map all = rows(table).copy();
    Map row = all[id].ifMap() ? all[id].ifMap()->copy() : Map{{"id", Convert::integer(Value(id)).value_or(0)}};
    for (auto& [column, value] : columns) row.set(column, value);
    all.set(id, row);
    add(table, all);
}

Map Definitions::withAddress(const Map& settings) const {
    Map named = settings.copy();
    for (auto& [id, row] : settings)
        if (row["name"].text().starts_with("chat_") && row["value"].text().starts_with("ws://") && !_address.empty()) {
            Map changed = row.ifMap()->copy();
            changed.set("value", _address);
            named.set(id, changed);
        }
    return named;
}

// Every pack gets its version, and one that no table names is fetched when it is needed.
void Definitions::listPacks(Map& rows) const {
    std::map<std::string, int> unnamed = _packVersions;
    for (auto& [id, row] : rows)
        if (auto pack = unnamed.extract(std::string(row["name"].text())))
            Map(*row.ifMap()).set("version", pack.mapped());
    int64_t id = 24500;
    for (auto& [name, version] : unnamed) {
        ++id;
        rows.set(std::to_string(id),
                 Map{{"id", id}, {"name", name}, {"version", version}, {"active", 1}, {"loading", "Lazy"}});
    }
}

void Definitions::add(const Text& name, const Map& rows) {
    Text hash = Digest::md5(Json::write(rows)).substr(0, 12);
    World::Enter here(_world);
    TypeTablePtr types = TypeTable::make(name, rows, hash);
    TypeSelect::Singleton().register_(name, types);
    auto known = std::ranges::find(_tables, name, &Table::name);
    (known == _tables.end() ? _tables.emplace_back() : *known) = {name, hash, rows, types};
}

// For the worlds of the players.
void Definitions::registerTables() {
    World::Enter here(_world);
    for (const Table& table : _tables) TypeSelect::Singleton().register_(table.name, table.types);
}

const Map& Definitions::rows(std::string_view table) const {
    static const Map none;
    for (const Table& each : _tables)
        if (each.name == table) return each.rows;
    return none;
}

Text Definitions::digest() const {
    std::string hashes;
    for (const Table& table : _tables) hashes += table.hash.string();
    return Digest::md5(hashes).substr(0, 12);
}

const Value& Definitions::setting(std::string_view name) const {
    for (auto& [id, row] : rows("settings"))
        if (row["name"].text() == name) return row["value"];
    return Value::nothing();
}

void Definitions::bringInto(World& world) {
    TypeSelect::share(_world, world);
    World::Enter here(world);
    TypeSelect::Singleton().setComplete();
    TypeDataLoader::load({});  // has nothing to fetch, but the game's rules ask whether it was done
    answerFromCalendar(*this);
    TrackLink::use<TrackAnswers>();
    answerAboutAds();
}
