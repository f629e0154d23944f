#include "server/store/stored_objects.hpp"

std::vector<StoredObjects::Row> StoredObjects::read(Database::Query query) {
    std::vector<Row> rows;
    while (query.next()) rows.push_back({query.text(0), query.text(1), query.text(2)});
    return rows;
}

std::vector<StoredObjects::Row> StoredObjects::load(const Name& object) {
    auto rows = _database.query(
        "SELECT row_set, key, data FROM rows WHERE type = ? AND object = ? AND data != '' ORDER BY rowid");
    rows.bind(object.type).bind(object.id);
    return read(std::move(rows));
}

std::string StoredObjects::row(const Name& object, std::string_view rowSet, std::string_view key) {
    auto row = _database.query("SELECT data FROM rows WHERE type = ? AND object = ? AND row_set = ? AND key = ?");
    row.bind(object.type).bind(object.id).bind(rowSet).bind(key);
    return row.next() ? row.text(0) : std::string();
}

std::vector<StoredObjects::Row> StoredObjects::changedSince(const Name& object, int64_t change) {
    auto rows = _database.query(
        "SELECT row_set, key, data FROM rows WHERE type = ? AND object = ? AND change > ? ORDER BY rowid");
    rows.bind(object.type).bind(object.id).bind(change);
    return read(std::move(rows));
}

void StoredObjects::save(const Name& object, const Row& row) {
    _database
        .query(
            "INSERT INTO rows (type, object, row_set, key, data, change) VALUES (?, ?, ?, ?, ?, ?)"
            " ON CONFLICT DO UPDATE SET data = excluded.data, change = excluded.change")
        .bind(object.type)
        .bind(object.id)
        .bind(row.rowSet)
        .bind(row.key)
        .bind(row.data)
        .bind(lastChange() + 1)
        .run();
}

void StoredObjects::remove(const Name& object) {
    _database.query("UPDATE rows SET data = '', change = ? WHERE type = ? AND object = ?")
        .bind(lastChange() + 1)
        .bind(object.type)
        .bind(object.id)
        .run();
}

int64_t StoredObjects::lastChange() {
    auto row = _database.query("SELECT MAX(change) FROM rows");
    row.next();
    return row.integer(0);
}

int64_t StoredObjects::count(std::string_view rowSet, std::string_view key) {
    auto row = _database.query("SELECT COUNT(*) FROM rows WHERE row_set = ? AND key = ? AND data != ''");
    row.bind(rowSet).bind(key).next();
    return row.integer(0);
}
