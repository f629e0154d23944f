/*
 * Puts a new database together in memory from the rows that can still be read in a damaged one and
 * its copies. Each row found is offered to the tables whose columns fit its cells, and a row that
 * is already there stays. The order of the sources therefore decides which state of a row wins:
 * first the damaged file with its log, then the copies from the newest to the oldest. The result
 * is returned as the bytes of a file.
 */
#include "server/store/rebuilding.hpp"

#include "base/log/log.hpp"
#include "server/store/damaged_file.hpp"

namespace {
// A row's cells tell which table it is from: no two have the same kinds of columns.
class Table {
public:
    Table(Database& database, std::string name) : _database(&database), _name(std::move(name)) {
        // pk is a column's place in the primary key, so the sum is 1 only when the key is a single
        // column; two columns give 1 + 2 = 3.
        auto column = database.query(
            "SELECT name, type, pk, (SELECT SUM(pk) FROM pragma_table_info(?1)) = 1"
            " FROM pragma_table_info(?1)");
        column.bind(_name);
        std::string names, places;
        while (column.next()) {
            // Such a column is the row's own number, and not stored as a cell.
            bool isNumber = column.text(1) == "INTEGER" && column.integer(2) == 1 && column.integer(3) == 1;
            _kinds.push_back(isNumber ? Kind::Number : column.text(1) == "INTEGER" ? Kind::Integer : Kind::Text);
            if (isNumber) continue;
            names += ", " + column.text(0);
            places += ", ?";
        }
        // For a table of a number and a text column "data", this is "(rowid, data) VALUES (?, ?)".
        // IGNORE keeps the row that came first.
        _insert.emplace(
            database.query("INSERT OR IGNORE INTO " + _name + " (rowid" + names + ") VALUES (?" + places + ")"));
    }

    bool fits(const std::vector<DamagedFile::Cell>& cells) const {
        // The row's own number still has an empty cell in the file, so it counts here.
        if (cells.size() != _kinds.size()) return false;
        for (size_t i = 0; i < cells.size(); ++i)
            if (cells[i].index() != static_cast<size_t>(_kinds[i])) return false;
        return true;
    }

    void insert(int64_t id, const std::vector<DamagedFile::Cell>& cells) {
        // The order is that of the names in the statement: the number first, then the cells. An
        // empty cell binds nothing, as its column was left out there.
        _insert->again().bind(id);
        for (const DamagedFile::Cell& cell : cells) {
            if (auto* number = std::get_if<int64_t>(&cell)) _insert->bind(*number);
            if (auto* text = std::get_if<std::string_view>(&cell)) _insert->bind(*text);
        }
        _insert->run();
        // Zero when the row was ignored, so the report counts only what was really added.
        _inserted += _database->changes();
    }

    // "12 rows, ", since it was last asked.
    std::string report() {
        int64_t count = std::exchange(_inserted, 0);
        return count ? std::to_string(count) + ' ' + _name + ", " : std::string();
    }

private:
    // The values are compared with the variant's index: 0 is the empty cell, 1 an integer, 2 a
    // text.
    enum class Kind : size_t { Number, Integer, Text };  // in the order of the cells' types
    Database* _database;
    std::string _name;
    std::vector<Kind> _kinds;
    int64_t _inserted = 0;
    std::optional<Database::Query> _insert;
};

std::vector<Table> tablesOf(Database& database) {
    std::vector<Table> tables;
    // SQLite's own tables, such as the one that AUTOINCREMENT needs, are not filled from found
    // rows.
    auto names = database.query("SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite%'");
    while (names.next()) tables.emplace_back(database, names.text(0));
    return tables;
}
}  // namespace

std::string rebuildDatabase(DatabaseFile& file, const Database::Tables& tables) {
    // Without a path there is no file to mend, so this does not lead back here. The steps give it
    // the current tables and version, which the returned bytes carry along.
    Database made("", tables);
    // This has no effect inside a transaction, so it must come before together().
    made.query("PRAGMA foreign_keys = OFF").run();  // rows may come before those that they refer to
    std::vector<Table> known = tablesOf(made);
    auto copyRows = [&](std::string bytes, const WriteAheadLog& log) {
        DamagedFile(std::move(bytes), log).forEachRow([&](int64_t id, const std::vector<DamagedFile::Cell>& cells) {
            for (Table& table : known)
                if (table.fits(cells)) table.insert(id, cells);
        });
        // Runs after each source, so that the rows of the next one meet tables already put in
        // order.
        for (const char* step : tables.afterDamage) made.query(step).run();
    };
    auto report = [&] {
        std::string all;
        for (Table& table : known) all += table.report();
        return all.empty() ? "nothing" : all.substr(0, all.size() - 2);
    };
    made.together([&] {
        // The log is a temporary that lives until the call ends, as long as the DamagedFile that
        // looks into it.
        copyRows(file.read(), WriteAheadLog(file.readLog()));
        Log::warning("the database is damaged. What could be read of it: " + report());
        // A copy was written as a whole database, so it has no log.
        for (std::string& copy : file.readCopies()) copyRows(std::move(copy), WriteAheadLog(""));
        Log::warning("Lost, and taken from copies of earlier starts: " + report() +
                     ". What was newer in the damaged places is lost for good");
    });
    return made.bytes();
}
