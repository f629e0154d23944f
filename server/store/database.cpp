/*
 * Opens a SQLite file, mends it if needed, brings its tables up to date, and runs statements and
 * nested transactions on it. The order at the start matters: check and mend, open for good, take
 * the missing steps, keep a copy, and only then share the lock. Queries borrow prepared statements
 * from a pool and give them back when they are destroyed. The count of open attempts chooses
 * between a transaction and a savepoint, and lets a query notice that SQLite has already ended the
 * transaction around it.
 */
#include "server/store/database.hpp"

#include <sqlite3.h>

#include <cerrno>

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "server/store/rebuilding.hpp"
#include "server/store/write_ahead_log.hpp"

namespace {
[[noreturn]] void fail(sqlite3* connection) {
    // In its own words "disk I/O error", or "database or disk is full".
    bool full = sqlite3_system_errno(connection) == ENOSPC || sqlite3_errcode(connection) == SQLITE_FULL;
    throw GameError(std::string("database: ") + (full ? "the disk is full" : sqlite3_errmsg(connection)));
}
}  // namespace

Database::Query::Query(Database& database, std::string_view sql)
    : _connection(database._connection.get()), _statement(nullptr, {&database}) {
    // A statement leaves the pool while it is in use, so a second query with the same text gets
    // one of its own meanwhile.
    if (auto prepared = database._prepared.extract(sql)) {
        _statement.reset(prepared.mapped().release());
        return;
    }
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(_connection, sql.data(), static_cast<int>(sql.size()), &statement, nullptr) != SQLITE_OK)
        fail(_connection);
    _statement.reset(statement);
}

void Database::PutBack::operator()(sqlite3_stmt* statement) const {
    // One that stopped between its rows would otherwise keep its read open.
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    // The key is a view of the text that the statement itself owns. The caller's own text may be
    // gone by now.
    database->_prepared.emplace(sqlite3_sql(statement), Statement(statement, sqlite3_finalize));
}

Database::Query& Database::Query::bind(int64_t number) {
    if (sqlite3_bind_int64(_statement.get(), ++_bound, number) != SQLITE_OK) fail(_connection);
    return *this;
}

Database::Query& Database::Query::bind(std::string_view text) {
    // SQLite takes a null pointer for NULL, which a NOT NULL column refuses, so an empty view
    // without data becomes an empty text.
    const char* start = text.data() ? text.data() : "";
    if (sqlite3_bind_text(_statement.get(), ++_bound, start, static_cast<int>(text.size()), SQLITE_TRANSIENT) !=
        SQLITE_OK)
        fail(_connection);
    return *this;
}

bool Database::Query::next() {
    int result = sqlite3_step(_statement.get());
    if (result != SQLITE_ROW && result != SQLITE_DONE) fail(_connection);
    return result == SQLITE_ROW;
}

void Database::Query::run() {
    while (next()) {
    }
}

int64_t Database::Query::integer(int column) const {
    return sqlite3_column_int64(_statement.get(), column);
}

std::string Database::Query::text(int column) const {
    // The text must be asked for before its length, because this call may convert the value. A
    // NULL gives an empty string.
    auto* start = reinterpret_cast<const char*>(sqlite3_column_text(_statement.get(), column));
    return start ? std::string(start, static_cast<size_t>(sqlite3_column_bytes(_statement.get(), column)))
                 : std::string();
}

Database::Query& Database::Query::again() {
    // SQLite refuses to bind to a statement that has been stepped and not reset. Old values stay
    // until they are bound over.
    sqlite3_reset(_statement.get());
    _bound = 0;
    return *this;
}

Database::Database(const std::string& path, const Tables& tables) : _connection(nullptr, sqlite3_close) {
    if (!path.empty()) _file.emplace(path);
    bool isOurs = _file && _file->isOurs();
    if (isOurs) mend(path, tables);
    // Asked only after mending, which may have put a filled file in the place of an empty one.
    bool isNew = !_file || _file->size() == 0;
    open(path);
    // A transaction is on the disk when it has ended: what a reply confirms, no power cut takes back.
    execute("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA journal_size_limit = 0");
    // Both hold for this connection only, so they are set at each start. Foreign keys could not be
    // switched on inside a transaction.
    execute("PRAGMA foreign_keys = ON; PRAGMA secure_delete = ON");
    advance(tables.steps);
    // Once more, to find out now and not at each sign-in whether anything can be written.
    execute(("PRAGMA user_version = " + std::to_string(tables.steps.size())).c_str());
    // By now the file has passed the check and has its current form, so the copy is one that rows
    // can be taken from.
    if (isOurs && !isNew) keepCopy(OldCopies::Keep);
    if (isOurs) _file->share();
}

// SQLite must not see a damaged log: it would forget what it cannot read.
void Database::mend(const std::string& path, const Tables& tables) {
    _file->finishReplacing();
    WriteAheadLog::State log = WriteAheadLog(_file->readLog()).state();
    if (log == WriteAheadLog::State::EndLost)
        Log::warning("the database's log breaks off. Whatever was stored after that is lost");
    // SQLite would take a file of no bytes for a new database. If there are copies, it once held
    // something.
    bool isDamaged = log == WriteAheadLog::State::Damaged || _file->isEmptied();
    if (!isDamaged) {
        open(path);
        isDamaged = damaged(tables);
        // SQLite does not close a connection that still has statements, so the pooled ones go
        // first.
        _prepared.clear();
        _connection.reset();
    }
    if (isDamaged) _file->replace(rebuildDatabase(*_file, tables));
}

// Some damage fails the check itself; what it finds, it gives as rows.
bool Database::damaged(const Tables& tables) {
    // A sound file gives the single row "ok". Anything else returns 1, which ends the call with
    // SQLITE_ABORT.
    auto stopAtFinding = [](void*, int, char** row, char**) {
        return row[0] && std::string_view(row[0]) == "ok" ? 0 : 1;
    };
    int state = sqlite3_exec(_connection.get(), "PRAGMA integrity_check(1)", stopAtFinding, nullptr, nullptr);
    // Other errors, such as a busy file, do not count as damage: nobody's data is set aside for
    // them.
    if (state == SQLITE_NOTADB || state == SQLITE_CORRUPT || state == SQLITE_ABORT) return true;
    // At version 0 no step has been taken, so the tables that this query reads need not exist.
    return version() > 0 && query(tables.findDamage).next();
}

std::string Database::bytes() {
    sqlite3_int64 size = 0;
    std::unique_ptr<unsigned char, void (*)(void*)> made(sqlite3_serialize(_connection.get(), "main", &size, 0),
                                                         sqlite3_free);
    if (!made) throw GameError("the database cannot be copied");
    return {reinterpret_cast<const char*>(made.get()), static_cast<size_t>(size)};
}

void Database::keepCopy(OldCopies old) {
    if (!_file) return;
    if (old == OldCopies::Drop) {
        _file->dropCopies();
        execute("PRAGMA wal_checkpoint(TRUNCATE)");  // the log also holds what has been written over since
    }
    _file->keepCopy(bytes());
}

void Database::open(const std::string& path) {
    sqlite3* connection = nullptr;
    int result = sqlite3_open(path.empty() ? ":memory:" : path.c_str(), &connection);
    // SQLite usually gives a connection even when opening fails. It is owned before the check, so
    // that its message can be read and it is still closed.
    _connection.reset(connection);
    if (result != SQLITE_OK) fail(connection);
    sqlite3_busy_timeout(connection, 2000);
}

size_t Database::version() {
    auto stored = query("PRAGMA user_version");
    stored.next();
    return static_cast<size_t>(stored.integer(0));
}

// With three steps and a file at version 1, steps[1] and steps[2] are taken, and the version
// becomes 2 and then 3. Each step is stored together with its number, so after a power cut the
// next start goes on at the right one.
void Database::advance(const std::vector<const char*>& steps) {
    size_t reached = version();
    if (reached > steps.size())
        throw GameError("the database was written by a newer server" +
                        (_file ? _file->wayBackTo(steps.size()) : std::string()));
    // A new file, at version 0, has no earlier form worth keeping.
    if (_file && 0 < reached && reached < steps.size()) _file->keepForm(reached, bytes());
    for (; reached < steps.size(); ++reached)
        together([&] {
            execute(steps[reached]);
            execute(("PRAGMA user_version = " + std::to_string(reached + 1)).c_str());
        });
}

Database::Query Database::query(std::string_view sql) {
    // After some errors, such as a full disk, SQLite undoes everything by itself. What follows must not be kept alone.
    if (_attempts > 0 && sqlite3_get_autocommit(_connection.get()))
        throw GameError("database: an earlier error has ended the transaction");
    return Query(*this, sql);
}

void Database::together(const std::function<void()>& call) {
    attempt([&] {
        call();
        return true;
    });
}

// The outermost call is a transaction, and each one inside it a savepoint. A no or an exception
// undoes this level only; an exception then goes on to the caller, whose own level is undone too
// unless it catches it.
bool Database::attempt(const std::function<bool()>& call) {
    bool inner = _attempts > 0;
    // Its own failure would only hide the one that led here.
    auto undo = [&] {
        // ROLLBACK TO undoes the changes but leaves the savepoint open, so it must be released as
        // well. The name can be the same at each depth, as SQLite takes the latest one.
        sqlite3_exec(_connection.get(), inner ? "ROLLBACK TO part; RELEASE part" : "ROLLBACK", nullptr, nullptr,
                     nullptr);
    };
    // IMMEDIATE takes the right to write at once, so waiting for another writer happens here and
    // not halfway through. If this fails, nothing has been counted and nothing needs undoing.
    query(inner ? "SAVEPOINT part" : "BEGIN IMMEDIATE").run();
    ++_attempts;
    bool kept = false;
    try {
        kept = call();
        // Inside the try, so that a failed COMMIT is undone as well.
        if (kept) query(inner ? "RELEASE part" : "COMMIT").run();
    } catch (...) {
        --_attempts;
        undo();
        throw;
    }
    --_attempts;
    if (!kept) undo();
    return kept;
}

void Database::execute(const char* sql) {
    if (sqlite3_exec(_connection.get(), sql, nullptr, nullptr, nullptr) != SQLITE_OK) fail(_connection.get());
}

int64_t Database::lastId() const {
    return sqlite3_last_insert_rowid(_connection.get());
}

int64_t Database::changes() const {
    return sqlite3_changes64(_connection.get());
}

int64_t Database::writes() const {
    // Unlike changes(), this includes rows that triggers and foreign keys have changed.
    return sqlite3_total_changes64(_connection.get());
}
