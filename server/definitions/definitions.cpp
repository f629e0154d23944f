#include "server/definitions/definitions.hpp"

#include "base/codec/digest.hpp"
#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/localization/game_texts.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "engine/files/files.hpp"
#include "server/definitions/table_file.hpp"

namespace {
const std::string tableFolder = "server/tables", textFolder = "content/texts", worldFolder = "content/world/";

void merge(Map& into, const Value& from) {
    if (!from.ifMap()) return;
    for (auto& [key, value] : *from.ifMap()) into.set(key, value);
}

Map readJson(Folder& home, const std::string& name) {
    Value read = Files::readJson(home, name);
    return read.ifMap() ? *read.ifMap() : Map();
}

// One row for each key, with a column for each language.
Map localizations(Folder& home) {
    Map rows;
    int64_t id = 0;
    for (const std::string& file : home.list(textFolder)) {
        if (!file.ends_with(".tsv")) continue;
        for (auto& [key, languages] : GameTexts::read(home.read(file).value_or(""))) {
            Map row{{"id", ++id}, {"key", key}};
            for (auto& [column, text] : *languages.ifMap())
                if (column.size() == 2) row.set(column, text);
            rows.set(std::to_string(id), row);
        }
    }
    return rows;
}
}  // namespace

Definitions::Definitions(Folder& home) {
    World::Enter here(_world);
    home.protect();
    Map world = readJson(home, worldFolder + "content.json");
    merge(world, readJson(home, worldFolder + "stories.json"));

    for (const std::string& file : home.list(tableFolder)) {
        if (!file.ends_with(".tsv")) continue;
        Text name = std::string_view(file).substr(tableFolder.size() + 1, file.size() - tableFolder.size() - 5);
        TableFile read = TableFile::read(file, home.read(file).value_or(""), world);
        for (auto& [column, target] : read.references) _references.push_back({name, column, target});
        add(name, read.rows);
    }
    add("localizations_2", localizations(home));
    _rowSets = readJson(home, "server/players/row_sets.json");
    _newPlayer = readJson(home, "server/players/new_player.json");
}

void Definitions::add(Text name, Map rows) {
    Text hash = Digest::md5(Json::write(rows)).substr(0, 12);
    TypeSelect::Singleton().register_(name, TypeTable::make(name, rows, hash));
    _tables.push_back({name, hash, rows});
}

void Definitions::bringInto(World& world) {
    TypeSelect::share(_world, world);
    World::Enter here(world);
    TypeDataLoader::load({});  // has nothing to fetch, but the game's rules ask whether it was done
}

std::vector<std::string> Definitions::brokenReferences() const {
    std::vector<std::string> broken;
    auto find = [this](const Text& name) -> const Map* {
        for (const Table& table : _tables)
            if (table.name == name) return &table.rows;
        return nullptr;
    };
    for (auto& [table, column, target] : _references) {
        const Map* targets = find(target);
        for (auto& [key, row] : *find(table)) {
            const Value& id = row[column.view()];
            if (!id.none() && (!targets || !targets->has(Convert::text(id))))
                broken.push_back(table.string() + ", " + key.string() + ", " + column.string());
        }
    }
    return broken;
}
