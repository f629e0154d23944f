/*
 * Keeps one score per object and board in a table and ranks them by SQL. Where ask is used, it
 * fills the first two placeholders with the board, and later binds fill the next ones, so their
 * order must match the SQL. Ranking must agree with Entry::before, since Standings merges these
 * rows with rivals sorted by it.
 */
#include "server/store/scores.hpp"

namespace {
// The SQL must select id before score: the columns fill an Entry in that order.
std::vector<Scores::Entry> entriesOf(Database::Query& row) {
    std::vector<Scores::Entry> entries;
    while (row.next()) entries.push_back({row.integer(0), row.integer(1)});
    return entries;
}
}  // namespace

Database::Query Scores::ask(const Board& board, std::string_view sql) {
    Database::Query query = _database.query(sql);
    query.bind(board.type).bind(board.name);
    return query;
}

void Scores::set(const Board& board, int64_t id, int64_t score) {
    ask(board, "REPLACE INTO scores (type, board, id, score) VALUES (?, ?, ?, ?)").bind(id).bind(score).run();
}

void Scores::forget(std::string_view type, int64_t id) {
    _database.query("DELETE FROM scores WHERE type = ? AND id = ?").bind(type).bind(id).run();
}

std::optional<int64_t> Scores::of(const Board& board, int64_t id) {
    auto row = ask(board, "SELECT score FROM scores WHERE type = ? AND board = ? AND id = ?");
    if (!row.bind(id).next()) return {};
    return row.integer(0);
}

int64_t Scores::count(const Board& board) {
    auto row = ask(board, "SELECT COUNT(*) FROM scores WHERE type = ? AND board = ?");
    row.next();
    return row.integer(0);
}

// Two plain ranges of the index are counted faster than one with a test of each entry.
int64_t Scores::countBefore(const Board& board, const Entry& entry) {
    auto row = ask(board,
                   "SELECT (SELECT COUNT(*) FROM scores WHERE type = ?1 AND board = ?2 AND score > ?3)"
                   " + (SELECT COUNT(*) FROM scores WHERE type = ?1 AND board = ?2 AND score = ?3 AND id < ?4)");
    // Take entry 7 with 50 points among 3 with 80, 5 with 50 and 9 with 50: one has more points,
    // one has as many and a lower id, so 2 come before it. The entry itself is in neither range.
    row.bind(entry.score).bind(entry.id).next();
    return row.integer(0);
}

int64_t Scores::countBehind(const Board& board, const Entry& entry) {
    auto row = ask(board,
                   "SELECT (SELECT COUNT(*) FROM scores WHERE type = ?1 AND board = ?2 AND score < ?3)"
                   " + (SELECT COUNT(*) FROM scores WHERE type = ?1 AND board = ?2 AND score = ?3 AND id > ?4)");
    row.bind(entry.score).bind(entry.id).next();
    return row.integer(0);
}

std::vector<Scores::Entry> Scores::best(const Board& board, int64_t most, int64_t skipped) {
    // SQLite takes a negative LIMIT for none, so a negative most would read the whole rest of the
    // board.
    auto row = ask(
        board, "SELECT id, score FROM scores WHERE type = ? AND board = ? ORDER BY score DESC, id LIMIT ? OFFSET ?");
    return entriesOf(row.bind(most).bind(skipped));
}

std::vector<Scores::Entry> Scores::ahead(const Board& board, const Entry& entry, int64_t most) {
    // The nearest come first, which is the reverse of the ranking, so that LIMIT cuts off the far
    // ones. The test with >= bounds the range in the index; the bracket then drops the entry
    // itself and equals with a higher id.
    auto row = ask(board,
                   "SELECT id, score FROM scores WHERE type = ?1 AND board = ?2 AND score >= ?3"
                   " AND (score > ?3 OR id < ?4) ORDER BY score, id DESC LIMIT ?5");
    return entriesOf(row.bind(entry.score).bind(entry.id).bind(most));
}

std::vector<Scores::Entry> Scores::behind(const Board& board, const Entry& entry, int64_t most) {
    auto row = ask(board,
                   "SELECT id, score FROM scores WHERE type = ?1 AND board = ?2 AND score <= ?3"
                   " AND (score < ?3 OR id > ?4) ORDER BY score DESC, id LIMIT ?5");
    return entriesOf(row.bind(entry.score).bind(entry.id).bind(most));
}
