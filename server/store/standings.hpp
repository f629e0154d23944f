#pragma once

#include "server/store/scores.hpp"

// A board as players see it: its stored scores, and among them those of rivals, which are worked out and not stored.
// Places count from 1, and no two share one.
//     Standings daily(call.store.scores, {"daily/" + std::to_string(call.today())}, Regulars::rivals(midnight,
//     call.now));
class Standings {
public:
    Standings(Scores& scores, Scores::Board board, std::vector<Scores::Entry> rivals = {});

    struct Line {
        int64_t place, id, score;
        bool operator==(const Line&) const = default;
    };
    int64_t size();
    int64_t sizeFrom(const Line& line);  // the same, without counting those before it again
    // Of so many, without the rivals who have no point yet: what a share is counted of. In the first minutes it is ten.
    int64_t playingOf(int64_t entrants) const;
    std::optional<Line> lineOf(int64_t id);
    std::vector<Line> lines(int64_t firstPlace, int64_t most);
    // The neighbours of a line, the best first, with places counted from its own. Far quicker deep in a large board.
    std::vector<Line> ahead(const Line& line, int64_t most);
    std::vector<Line> behind(const Line& line, int64_t most);

private:
    int64_t rivalsBefore(const Scores::Entry& entry) const;

    Scores& _scores;
    Scores::Board _board;
    std::vector<Scores::Entry> _rivals;  // the best first
};
