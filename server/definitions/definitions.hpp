#pragma once

#include <vector>

#include "base/life/world.hpp"
#include "data/types/type_table.hpp"
#include "engine/files/folder.hpp"

// The game's definition tables, made from files that people edit: server/tables, the texts of all languages, and the
// things and stories of the game's world. They are read once and serve the worlds of all players.
class Definitions {
public:
    // `home` is the folder that holds "server" and "content". What is wrong in a file is logged with its place, and
    // the rest is used.
    explicit Definitions(Folder& home);

    struct Table {
        Text name, hash;
        Map rows;  // as clients are sent them
    };
    const std::vector<Table>& tables() const { return _tables; }

    // The row sets that an object of each type has, and the columns that make the key of their rows.
    const Map& rowSets() const { return _rowSets; }
    const Map& newPlayer() const { return _newPlayer; }

    // Lets the rules of the game find the tables in that world, which must not live longer than this.
    void bringInto(World& world);

    // References between tables that lead nowhere: "table, row, column".
    std::vector<std::string> brokenReferences() const;

private:
    void add(Text name, Map rows);

    World _world;
    std::vector<Table> _tables;
    struct Reference {
        Text table, column, target;
    };
    std::vector<Reference> _references;
    Map _rowSets, _newPlayer;
};
