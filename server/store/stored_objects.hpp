#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/value/value.hpp"
#include "server/store/database.hpp"

// The rows of all live objects: players and clubs. Every change has a number, and a row that went leaves its number
// behind, so that a device can be told exactly what it does not know yet.
class StoredObjects {
public:
    struct Name {
        std::string type, id;
        bool operator==(const Name&) const = default;
    };
    struct Row {
        std::string rowSet, key;
        std::string data;  // its columns as JSON; empty when the row has gone
    };

    // Gets stored rows of an object, also those that have gone, and adds what is true without being stored.
    using Complete = void (*)(const Name& object, std::vector<Row>& rows);
    StoredObjects(Database& database, Complete complete) : _database(database), _complete(complete) {}

    std::vector<Row> load(const Name& object);
    std::string row(const Name& object, std::string_view rowSet, std::string_view key);     // its columns, or empty
    Value columns(const Name& object, std::string_view rowSet, std::string_view key = "");  // none without that row
    std::vector<Row> changedSince(const Name& object, int64_t change);                      // also those that have gone

    void save(const Name& object, const Row& row);
    // With all rows. No device is told: whoever may still have some of them must hear it otherwise.
    void remove(const Name& object);

    int64_t lastChange();
    // How many objects have stored such a row, and the ids of those of one type, oldest first.
    int64_t count(std::string_view rowSet, std::string_view key);
    std::vector<std::string> owners(std::string_view type, std::string_view rowSet, std::string_view key);
    // All whose rows in that set hold these words somewhere. It reads the whole set.
    std::vector<std::string> ownersWith(std::string_view type, std::string_view rowSet, std::string_view words);

private:
    std::vector<Row> read(Database::Query query);
    Database& _database;
    Complete _complete;
};
