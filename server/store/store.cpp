/*
 * Holds the SQL that builds the tables, finds damaged rows and brings the tables back into
 * agreement after damage, and hands all of it to the database. The other members of Store work on
 * that one database, so it must be declared before them; the clock already reads from objects
 * while it is constructed, so it must come after these.
 */
#include "server/store/store.hpp"

#include "server/regulars/regular_rows.hpp"

namespace {
// Only a comma ends an entry; neighbouring strings join into one. Later entries build on earlier
// ones: the second drops a table that the first makes, and the last indexes a column that the
// fourth adds. StoredObjects names the index "across" in its queries, which fail without it.
const std::vector<const char*> steps = {
    "CREATE TABLE players (id INTEGER PRIMARY KEY AUTOINCREMENT);"
    "CREATE TABLE accounts (platform TEXT NOT NULL, user TEXT NOT NULL,"
    "                       player INTEGER NOT NULL REFERENCES players ON DELETE CASCADE,"
    "                       PRIMARY KEY (platform, user));"
    "CREATE TABLE sessions (id INTEGER PRIMARY KEY AUTOINCREMENT, credential TEXT NOT NULL UNIQUE,"
    "                       player INTEGER NOT NULL REFERENCES players ON DELETE CASCADE, seen INTEGER NOT NULL);"
    "CREATE TABLE replies (session INTEGER NOT NULL REFERENCES sessions ON DELETE CASCADE,"
    "                      post TEXT NOT NULL, reply TEXT NOT NULL, PRIMARY KEY (session, post));"
    "CREATE TABLE rows (type TEXT NOT NULL, object TEXT NOT NULL, row_set TEXT NOT NULL, key TEXT NOT NULL,"
    "                   data TEXT NOT NULL, change INTEGER NOT NULL, PRIMARY KEY (type, object, row_set, key));"
    "CREATE INDEX changes ON rows (change);",

    "DROP TABLE replies;"
    "CREATE TABLE replies (player INTEGER NOT NULL REFERENCES players ON DELETE CASCADE,"
    "                      key TEXT NOT NULL, reply TEXT NOT NULL, PRIMARY KEY (player, key));"
    "CREATE INDEX across ON rows (row_set, key);"
    "CREATE TABLE scores (type TEXT NOT NULL, id INTEGER NOT NULL, board TEXT NOT NULL, score INTEGER NOT NULL,"
    "                     PRIMARY KEY (type, id, board));"
    "CREATE INDEX ranks ON scores (type, board, score DESC, id);",

    "CREATE TABLE farewells (key TEXT PRIMARY KEY NOT NULL, reply TEXT NOT NULL)",

    "ALTER TABLE sessions ADD visited INTEGER NOT NULL DEFAULT 1",

    "CREATE INDEX visits ON sessions (player, visited)",
};

// Empty data is no damage: it marks a row that has gone.
const char* const findDamage = "SELECT 1 FROM rows WHERE data != '' AND NOT json_valid(data)";

// Copies hold what has been removed since. Where an object was removed, a row without a set stands for it.
const std::vector<const char*> afterDamage = {
    "DELETE FROM rows WHERE data != '' AND NOT json_valid(data)",
    "DELETE FROM rows WHERE row_set != '' AND change < (SELECT change FROM rows AS removed WHERE"
    " removed.type = rows.type AND removed.object = rows.object AND removed.row_set = '' AND removed.key = '')",
    "DELETE FROM scores WHERE (type, CAST(id AS TEXT)) IN (SELECT type, object FROM rows WHERE row_set = '')",
    // Whoever has an account is a player. The number of one who was removed is never given again.
    "INSERT OR IGNORE INTO players SELECT player FROM accounts UNION SELECT player FROM sessions"
    " UNION SELECT CAST(object AS INTEGER) FROM rows WHERE type = 'user' AND row_set = ''",
    "DELETE FROM players WHERE CAST(id AS TEXT) IN (SELECT object FROM rows WHERE type = 'user' AND row_set = '')",
    "DELETE FROM accounts WHERE player NOT IN (SELECT id FROM players)",
    "DELETE FROM sessions WHERE player NOT IN (SELECT id FROM players)",
    "DELETE FROM replies WHERE player NOT IN (SELECT id FROM players)",
};
}  // namespace

// The order within afterDamage matters. If user 7 was removed with change 90, his rows with lower
// numbers go; without such a mark the comparison is null and rows stay. Removed players are
// inserted and then deleted again, because the insertion raises the AUTOINCREMENT counter: after a
// removed player 57, the next new one gets at least 58.
Store::Store(const std::string& path)
    : database(path, {steps, findDamage, afterDamage}), objects(database, Regulars::completeRows) {}
