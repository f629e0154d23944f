/*
 * Stores each player as one JSON text, beside the one reply kept for him, through prepared queries
 * on a Database.
 */
#include "server/store/players.hpp"

#include "base/value/json.hpp"

namespace {
// One entry is one step, however many statements it has. A file that has taken a step does not
// take it again, so changes to the tables belong in a new entry at the end. AUTOINCREMENT keeps
// the number of a removed player from being given to another.
const std::vector<const char*> steps = {
    "CREATE TABLE players (id INTEGER PRIMARY KEY AUTOINCREMENT, data TEXT NOT NULL);"
    "CREATE TABLE replies (player INTEGER PRIMARY KEY REFERENCES players ON DELETE CASCADE,"
    "                      post TEXT NOT NULL, reply TEXT NOT NULL);",
};
}

Players::Players(const std::string& path) : _database(path, steps) {}

int64_t Players::create(const Map& data) {
    _database.query("INSERT INTO players (data) VALUES (?)").bind(Json::write(data)).run();
    return _database.lastId();
}

std::optional<Map> Players::load(int64_t id) {
    auto row = _database.query("SELECT data FROM players WHERE id = ?");
    if (!row.bind(id).next()) return {};
    Value data = Json::read(row.text(0));
    // Nothing means that there is no such player; data that is not a map gives an empty one.
    return data.ifMap() ? *data.ifMap() : Map();
}

void Players::save(int64_t id, const Map& data) {
    _database.query("UPDATE players SET data = ? WHERE id = ?").bind(Json::write(data)).bind(id).run();
}

void Players::keepReply(int64_t id, std::string_view post, std::string_view reply) {
    // The player is the primary key, so this removes his earlier reply.
    _database.query("REPLACE INTO replies (player, post, reply) VALUES (?, ?, ?)")
        .bind(id)
        .bind(post)
        .bind(reply)
        .run();
}

std::optional<std::string> Players::keptReply(int64_t id, std::string_view post) {
    // Both must match: a new post must not get the reply to an older one.
    auto row = _database.query("SELECT reply FROM replies WHERE player = ? AND post = ?");
    if (!row.bind(id).bind(post).next()) return {};
    return row.text(0);
}

void Players::forgetReply(int64_t id) {
    _database.query("DELETE FROM replies WHERE player = ?").bind(id).run();
}
