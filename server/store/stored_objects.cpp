/*
 * Stores each object's rows with the number of their last change, from one counter that all
 * objects share. A row with empty data stands for one that has gone. load and row pass what they
 * read through _complete, which may add rows that are not stored; changedSince, count and the
 * searches for owners see stored rows only.
 */
#include "server/store/stored_objects.hpp"

#include "base/value/json.hpp"

// Queries given to this must select row_set, key and data in that order.
std::vector<StoredObjects::Row> StoredObjects::read(Database::Query query) {
    std::vector<Row> rows;
    while (query.next()) rows.push_back({query.text(0), query.text(1), query.text(2)});
    return rows;
}

std::vector<StoredObjects::Row> StoredObjects::load(const Name& object) {
    std::vector<Row> rows = changedSince(object, -1);
    // Rows that have gone are dropped only after this call, so that _complete still sees them.
    _complete(object, rows);
    std::erase_if(rows, [](const Row& row) { return row.data.empty(); });
    return rows;
}

std::string StoredObjects::row(const Name& object, std::string_view rowSet, std::string_view key) {
    auto stored = _database.query(
        "SELECT row_set, key, data FROM rows WHERE type = ? AND object = ? AND row_set = ? AND key = ?");
    stored.bind(object.type).bind(object.id).bind(rowSet).bind(key);
    std::vector<Row> rows = read(std::move(stored));
    _complete(object, rows);
    // _complete may have changed the list, so the row is looked up again. A row that has gone and
    // one that never was both give an empty string.
    for (Row& row : rows)
        if (row.rowSet == rowSet && row.key == key) return std::move(row.data);
    return {};
}

Value StoredObjects::columns(const Name& object, std::string_view rowSet, std::string_view key) {
    return Json::read(row(object, rowSet, key));
}

std::vector<StoredObjects::Row> StoredObjects::changedSince(const Name& object, int64_t change) {
    auto rows = _database.query(
        "SELECT row_set, key, data FROM rows WHERE type = ? AND object = ? AND change > ? ORDER BY rowid");
    rows.bind(object.type).bind(object.id).bind(change);
    return read(std::move(rows));
}

// An update in place keeps the rowid, where REPLACE would give a new one. So sorting by rowid
// shows rows in the order in which they were first stored, whatever changed later.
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

// What stays is the number of the change: none may be given twice.
void StoredObjects::remove(const Name& object) {
    // This must be read before the deletion. If this object holds change 42 and all others end at
    // 40, reading it afterwards would give out 41 a second time.
    int64_t change = lastChange() + 1;
    _database.query("DELETE FROM rows WHERE type = ? AND object = ?").bind(object.type).bind(object.id).run();
    // A plain INSERT meets no conflict, since the deletion also took the mark of an earlier
    // removal.
    _database.query("INSERT INTO rows (type, object, row_set, key, data, change) VALUES (?, ?, '', '', '', ?)")
        .bind(object.type)
        .bind(object.id)
        .bind(change)
        .run();
}

int64_t StoredObjects::lastChange() {
    // The index on change lets SQLite find the maximum without reading the table.
    auto row = _database.query("SELECT MAX(change) FROM rows");
    row.next();
    return row.integer(0);
}

int64_t StoredObjects::count(std::string_view rowSet, std::string_view key) {
    auto row = _database.query("SELECT COUNT(*) FROM rows WHERE row_set = ? AND key = ? AND data != ''");
    row.bind(rowSet).bind(key).next();
    return row.integer(0);
}

namespace {
std::vector<std::string> idsOf(Database::Query query) {
    std::vector<std::string> ids;
    while (query.next()) ids.push_back(query.text(0));
    return ids;
}
}  // namespace

std::vector<std::string> StoredObjects::owners(std::string_view type, std::string_view rowSet, std::string_view key) {
    // The primary key begins with type and object, so it cannot narrow a search by row_set and
    // key; "across" can.
    auto found = _database.query(
        "SELECT object FROM rows INDEXED BY across WHERE row_set = ? AND key = ? AND type = ? AND data != ''"
        " ORDER BY rowid");
    found.bind(rowSet).bind(key).bind(type);
    return idsOf(std::move(found));
}

std::vector<std::string> StoredObjects::ownersWith(std::string_view type, std::string_view rowSet,
                                                   std::string_view words) {
    // DISTINCT is needed because several rows of one object may match. instr minds upper and lower
    // case and searches the JSON text as it is, column names included.
    auto found = _database.query(
        "SELECT DISTINCT object FROM rows INDEXED BY across WHERE row_set = ? AND type = ? AND instr(data, ?) > 0");
    found.bind(rowSet).bind(type).bind(words);
    return idsOf(std::move(found));
}
