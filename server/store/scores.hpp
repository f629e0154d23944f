#pragma once

#include <optional>
#include <string>
#include <vector>

#include "server/store/database.hpp"

// The scores by which players or clubs are ranked, on any number of boards. A board needs no making: its name says what
// it counts and when, "daily/20813". Standings puts the regulars in between.
class Scores {
public:
    struct Board {
        std::string name;
        std::string type = "user";  // of the objects whose ids stand on it
    };
    struct Entry {
        int64_t id, score;
        // The higher score; between equals the lower id, so that the order is steady.
        bool before(const Entry& other) const { return score != other.score ? score > other.score : id < other.id; }
        bool operator==(const Entry&) const = default;
    };

    explicit Scores(Database& database) : _database(database) {}

    void set(const Board& board, int64_t id, int64_t score);
    void add(const Board& board, int64_t id, int64_t points) { set(board, id, of(board, id).value_or(0) + points); }
    void forget(std::string_view type, int64_t id);  // on all boards

    std::optional<int64_t> of(const Board& board, int64_t id);
    int64_t count(const Board& board);
    int64_t countBefore(const Board& board, const Entry& entry);
    int64_t countBehind(const Board& board, const Entry& entry);
    std::vector<Entry> best(const Board& board, int64_t most, int64_t skipped = 0);
    // The nearest on either side of an entry, which need not be on the board. These cost no more on a large one.
    std::vector<Entry> ahead(const Board& board, const Entry& entry, int64_t most);
    std::vector<Entry> behind(const Board& board, const Entry& entry, int64_t most);

private:
    Database::Query ask(const Board& board, std::string_view sql);  // with the board as ?1 and ?2
    Database& _database;
};
