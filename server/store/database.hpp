#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "server/store/database_file.hpp"

struct sqlite3;
struct sqlite3_stmt;

// A SQLite file. Errors are thrown as GameError, so that a failed step ends the request that made it.
class Database {
    using Statement = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>;
    struct PutBack {
        Database* database;
        void operator()(sqlite3_stmt* statement) const;
    };

public:
    // One prepared statement: bind its "?" in order, then step through the rows.
    class Query {
    public:
        Query& bind(int64_t number);
        Query& bind(std::string_view text);
        bool next();     // whether there is another row
        void run();      // for statements without rows
        Query& again();  // to be bound anew
        int64_t integer(int column) const;
        std::string text(int column) const;

    private:
        friend class Database;
        Query(Database& database, std::string_view sql);
        sqlite3* _connection;
        std::unique_ptr<sqlite3_stmt, PutBack> _statement;
        int _bound = 0;
    };

    struct Tables {
        std::vector<const char*> steps;        // from each version of the tables to the next
        const char* findDamage;                // that SQLite does not see: gives a row for each damaged one
        std::vector<const char*> afterDamage;  // taken when rows have been put together from several files
    };

    // Takes the steps that the file has not seen. One that is damaged is set aside, and all that can be read of it is
    // in the new one; one that cannot be written is an error. "" is a database in memory.
    Database(const std::string& path, const Tables& tables);

    Query query(std::string_view sql);
    int64_t lastId() const;
    int64_t changes() const;  // rows that the last statement has written
    int64_t writes() const;   // rows written so far, also those that were undone

    // All of it or, when it throws, nothing. Inside another, only its own part is undone.
    void together(const std::function<void()>& call);
    // The same, and also nothing when it says no.
    bool attempt(const std::function<bool()>& call);

    std::string bytes();  // as a file would hold them
    // Keeps a copy for the day when the file is damaged, one of the last few starts. When something must not be found
    // anywhere any more, the others go.
    enum class OldCopies { Keep, Drop };
    void keepCopy(OldCopies old);

private:
    void open(const std::string& path);
    void mend(const std::string& path, const Tables& tables);
    bool damaged(const Tables& tables);
    size_t version();  // how many steps the file has seen
    void advance(const std::vector<const char*>& steps);
    void execute(const char* sql);
    std::optional<DatabaseFile> _file;
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> _connection;
    // Those that nobody uses now, by their texts: preparing one takes longer than most answers.
    std::unordered_multimap<std::string_view, Statement> _prepared;
    int _attempts = 0;  // that are open, one inside the other
};
