#include "server/store/accounts.hpp"

#include "base/codec/digest.hpp"
#include "base/value/json.hpp"
#include "server/store/secret.hpp"

namespace {
// Of one player. A device that sleeps while he plays elsewhere is heard again after so many visits.
constexpr int64_t mostVisits = 50, mostSignIns = 5, mostReplies = 100;
}  // namespace

int64_t Accounts::createPlayer() {
    _database.query("INSERT INTO players DEFAULT VALUES").run();
    return _database.lastId();
}

bool Accounts::exists(int64_t player) {
    return _database.query("SELECT 1 FROM players WHERE id = ?").bind(player).next();
}

void Accounts::removePlayer(int64_t player) {
    _database.query("DELETE FROM players WHERE id = ?").bind(player).run();
}

std::optional<int64_t> Accounts::find(std::string_view platform, std::string_view userId) {
    auto row = _database.query("SELECT player FROM accounts WHERE platform = ? AND user = ?");
    if (!row.bind(platform).bind(Digest::sha256(userId)).next()) return {};
    return row.integer(0);
}

void Accounts::link(std::string_view platform, std::string_view userId, int64_t player) {
    _database.query("REPLACE INTO accounts (platform, user, player) VALUES (?, ?, ?)")
        .bind(platform)
        .bind(Digest::sha256(userId))
        .bind(player)
        .run();
}

std::vector<std::string> Accounts::platforms(int64_t player) {
    auto row = _database.query("SELECT DISTINCT platform FROM accounts WHERE player = ?");
    row.bind(player);
    std::vector<std::string> names;
    while (row.next()) names.push_back(row.text(0));
    return names;
}

std::string Accounts::open(int64_t player, int64_t seen) {
    std::string credential = makeSecret();
    _database.query("INSERT INTO sessions (credential, player, seen, visited) VALUES (?, ?, ?, 0)")
        .bind(Digest::sha256(credential))
        .bind(player)
        .bind(seen)
        .run();
    endOldSessions(player, false);
    return credential;
}

void Accounts::visit(int64_t player, int64_t session) {
    _database.query("UPDATE sessions SET visited = (SELECT MAX(visited) + 1 FROM sessions) WHERE id = ?")
        .bind(session)
        .run();
    endOldSessions(player, true);
}

void Accounts::endOldSessions(int64_t player, bool visited) {
    _database
        .query(
            "DELETE FROM sessions WHERE player = ?1 AND (visited > 0) = ?2 AND id NOT IN"
            " (SELECT id FROM sessions WHERE player = ?1 AND (visited > 0) = ?2"
            " ORDER BY visited DESC, id DESC LIMIT ?3)")
        .bind(player)
        .bind(int64_t{visited})
        .bind(visited ? mostVisits : mostSignIns)
        .run();
}

std::optional<Accounts::Session> Accounts::session(std::string_view credential) {
    auto row = _database.query(
        "SELECT id, player, seen, visited > 0 AND EXISTS"
        " (SELECT 1 FROM sessions later WHERE later.player = mine.player AND later.visited > mine.visited)"
        " FROM sessions mine WHERE credential = ?");
    if (!row.bind(Digest::sha256(credential)).next()) return {};
    return Session{row.integer(0), row.integer(1), row.integer(2), row.integer(3) != 0};
}

void Accounts::keepReply(int64_t player, std::string_view key, std::string_view reply) {
    _database.query("INSERT INTO replies (player, key, reply) VALUES (?, ?, ?)")
        .bind(player)
        .bind(key)
        .bind(reply)
        .run();
    _database
        .query(
            "DELETE FROM replies WHERE player = ?1 AND rowid NOT IN"
            " (SELECT rowid FROM replies WHERE player = ?1 ORDER BY rowid DESC LIMIT ?2)")
        .bind(player)
        .bind(mostReplies)
        .run();
}

std::optional<std::string> Accounts::keptReply(int64_t player, std::string_view key) {
    auto row = _database.query("SELECT reply FROM replies WHERE player = ? AND key = ?");
    if (!row.bind(player).bind(key).next()) return {};
    return row.text(0);
}

std::optional<std::string> Accounts::lastReply(int64_t player, int64_t before) {
    auto row = _database.query("SELECT reply FROM replies WHERE player = ? ORDER BY rowid DESC LIMIT 1 OFFSET ?");
    if (!row.bind(player).bind(before).next()) return {};
    return row.text(0);
}

void Accounts::keepFarewell(std::string_view key, std::string_view reply) {
    _database.query("INSERT INTO farewells (key, reply) VALUES (?, ?)").bind(key).bind(reply).run();
}

std::optional<std::string> Accounts::farewell(std::string_view key) {
    auto row = _database.query("SELECT reply FROM farewells WHERE key = ?");
    if (!row.bind(key).next()) return {};
    return row.text(0);
}

// Some replies hold a name in a text that is JSON itself.
void Accounts::rename(int64_t player, const Text& from, const Text& to) {
    if (from.empty() || from == to) return;
    auto column = [](const Text& name) { return R"(name":)" + Json::write(name); };
    auto inText = [&](const Text& name) {
        std::string written = Json::write(Text(column(name)));
        return written.substr(1, written.size() - 2);
    };
    _database
        .query(
            "UPDATE replies SET reply = replace(replace(reply, ?1, ?2), ?3, ?4)"
            " WHERE instr(reply, ?5) > 0 AND (instr(reply, ?1) > 0 OR instr(reply, ?3) > 0)")
        .bind(column(from))
        .bind(column(to))
        .bind(inText(from))
        .bind(inText(to))
        .bind(std::to_string(player))
        .run();
}
