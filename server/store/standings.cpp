/*
 * Merges a board's stored scores with rivals held in memory and numbers the result. A place is one
 * more than the stored entries and rivals before it; the database counts the former, bisection the
 * latter, so _rivals must stay sorted by Entry::before. No id may be both a rival and on the
 * stored board, or size counts it twice. sizeFrom, ahead and behind rely on the place in the line
 * they are given.
 */
#include "server/store/standings.hpp"

#include <algorithm>

Standings::Standings(Scores& scores, Scores::Board board, std::vector<Scores::Entry> rivals)
    : _scores(scores), _board(std::move(board)), _rivals(std::move(rivals)) {
    std::ranges::sort(_rivals, &Scores::Entry::before);
}

int64_t Standings::size() {
    return _scores.count(_board) + std::ssize(_rivals);
}

int64_t Standings::sizeFrom(const Line& line) {
    Scores::Entry from{line.id, line.score};
    return line.place + _scores.countBehind(_board, from) +
           (_rivals.end() - std::ranges::upper_bound(_rivals, from, &Scores::Entry::before));
}

int64_t Standings::playingOf(int64_t entrants) const {
    constexpr int64_t fewest = 10;
    // Rivals with points sort before {0, 0}. Of 50 entrants with 30 rivals, 12 of whom have
    // points, 50 - 30 + 12 = 32 are playing.
    return std::max(fewest, entrants - std::ssize(_rivals) + rivalsBefore({0, 0}));
}

int64_t Standings::rivalsBefore(const Scores::Entry& entry) const {
    return std::ranges::lower_bound(_rivals, entry, &Scores::Entry::before) - _rivals.begin();
}

std::optional<Standings::Line> Standings::lineOf(int64_t id) {
    auto rival = std::ranges::find(_rivals, id, &Scores::Entry::id);
    std::optional<int64_t> score = rival == _rivals.end() ? _scores.of(_board, id) : rival->score;
    if (!score) return {};
    Scores::Entry entry{id, *score};
    return Line{1 + _scores.countBefore(_board, entry) + rivalsBefore(entry), id, *score};
}

std::vector<Standings::Line> Standings::lines(int64_t firstPlace, int64_t most) {
    firstPlace = std::clamp<int64_t>(firstPlace, 1, INT32_MAX);
    most = std::clamp<int64_t>(most, 0, INT32_MAX);

    // Even if all rivals came before the first place, this many stored ones would, too.
    int64_t skipped = std::max<int64_t>(0, firstPlace - 1 - std::ssize(_rivals));
    std::vector<Scores::Entry> entries = _scores.best(_board, most + std::ssize(_rivals), skipped);
    // With no stored entry left after the skipped ones, the board has at most firstPlace - 1 lines
    // in all.
    if (skipped > 0 && entries.empty()) return {};
    // Rivals before the first entry read belong to the skipped part and only count towards the
    // place. From place 21 with 5 rivals, 15 stored entries are skipped; if 2 rivals come before
    // the sixteenth, counting goes on from 17.
    int64_t skippedRivals = skipped > 0 ? rivalsBefore(entries.front()) : 0;
    entries.insert(entries.end(), _rivals.begin() + skippedRivals, _rivals.end());
    std::ranges::sort(entries, &Scores::Entry::before);

    std::vector<Line> found;
    int64_t place = skipped + skippedRivals;
    for (const Scores::Entry& entry : entries)
        if (++place >= firstPlace && std::ssize(found) < most) found.push_back({place, entry.id, entry.score});
    return found;
}

std::vector<Standings::Line> Standings::ahead(const Line& line, int64_t most) {
    Scores::Entry from{line.id, line.score};
    // The nearest lines must be among this many stored entries and the rivals before the line, so
    // no more are read. For three neighbours of place 8, the loop below gives 5, 6 and 7.
    std::vector<Scores::Entry> entries = _scores.ahead(_board, from, std::max<int64_t>(0, most));
    entries.insert(entries.end(), _rivals.begin(), _rivals.begin() + rivalsBefore(from));
    std::ranges::sort(entries, &Scores::Entry::before);

    std::vector<Line> found;
    for (int64_t away = std::min(most, std::ssize(entries)); away > 0; --away)
        found.push_back({line.place - away, entries.end()[-away].id, entries.end()[-away].score});
    return found;
}

std::vector<Standings::Line> Standings::behind(const Line& line, int64_t most) {
    Scores::Entry from{line.id, line.score};
    std::vector<Scores::Entry> entries = _scores.behind(_board, from, std::max<int64_t>(0, most));
    // upper_bound passes over an entry equal to the line, so that a rival is not listed behind
    // itself.
    entries.insert(entries.end(), std::ranges::upper_bound(_rivals, from, &Scores::Entry::before), _rivals.end());
    std::ranges::sort(entries, &Scores::Entry::before);

    std::vector<Line> found;
    for (const Scores::Entry& entry : entries)
        if (std::ssize(found) < most) found.push_back({line.place + std::ssize(found) + 1, entry.id, entry.score});
    return found;
}
