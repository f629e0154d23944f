#include "server/store/store.hpp"

#include "server/regulars/regular_rows.hpp"

namespace {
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
};
}

Store::Store(const std::string& path) : database(path, steps), objects(database, Regulars::completeRows) {}
