#pragma once

#include <map>
#include <vector>

#include "base/life/world.hpp"
#include "data/types/type_table.hpp"
#include "engine/files/folder.hpp"

// The game's definition tables, made from files that people edit: server/tables, the texts of all languages, and the
// things and stories of the game's world. Each feature has its own files; those of one name are joined. They are read
// once and serve the worlds of all players.
class Definitions {
public:
    // `home` is the folder that holds "server" and "content". What is wrong in a file is logged with its place, and
    // the rest is used.
    explicit Definitions(Folder& home, std::map<std::string, int> packVersions = {});
    // The same tables, without reading them once more. What is changed here stays here.
    Definitions(const Definitions& read);

    // Reads everything again when a file has changed since; says whether it did.
    bool refresh();
    // They count from the next `refresh` on, which then reads everything again.
    void setPackVersions(std::map<std::string, int> versions);
    // Where clients find the chat. Until then the table of settings leads nowhere.
    void setAddress(const std::string& webSocket);

    // Sets these columns of a row, which may be new, until the files are read again.
    void change(std::string_view table, const Text& id, const Map& columns);

    struct Table {
        Text name, hash;
        Map rows;            // as clients are sent them
        TypeTablePtr types;  // the same, for the rules of the game
        // Those whose names begin with "_" stay here, for tables and row sets alike.
        bool secret() const { return name.view().starts_with('_'); }
    };
    const std::vector<Table>& tables() const { return _tables; }
    const Map& rows(std::string_view table) const;  // empty when there is no such table
    Text digest() const;                            // of all of them
    const Value& setting(std::string_view name) const;

    // The row sets that an object of each type has, and the columns that make the key of their rows.
    const Map& rowSets() const { return _rowSets; }
    const Map& newPlayer() const { return _newPlayer; }
    // The files of that name in all folders of server/players, joined.
    Map aboutPlayers(std::string_view name) const;
    // What new players get on top of that.
    const Map& preparedPlayer() const { return _preparedPlayer; }
    void setPreparedPlayer(Map player) { _preparedPlayer = std::move(player); }

    // Lets the rules of the game find the tables, the calendar and the tracks of rewards in that world, which must not
    // live longer than this.
    void bringInto(World& world);

private:
    void read();
    std::map<std::string, Map> readTables(const Map& world);
    void listPacks(Map& rows) const;
    void add(const Text& name, const Map& rows);
    void registerTables();
    Map withAddress(const Map& settings) const;
    double lastChange();

    Folder& _home;
    std::map<std::string, int> _packVersions;
    World _world;
    std::string _address;
    double _changed = 0;
    std::vector<Table> _tables;
    std::map<std::string, std::vector<Text>> _columns;  // of each file
    Map _rowSets, _newPlayer, _preparedPlayer;
};
