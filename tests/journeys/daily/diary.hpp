#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/value/value.hpp"

// What a player has got out of the game: where his tokens came from and went, how his rounds went, and when he reached
// what.
struct Diary {
    struct Round {
        int day = 0, light = 1, cards = 0, balls = 0;
        int64_t stake = 0, bingos = 0, ink = 0, chests = 0;  // tokens out of chests
        double seconds = 0;                                  // that what followed it has taken him
    };
    struct Moment {
        int round, day;
        double minutes;  // of play
    };

    std::vector<Round> rounds;
    std::map<std::string, int64_t> tokens, pinkBySource;   // what was spent is below 0
    std::map<std::string, std::map<int, Moment>> reached;  // the second "stories", the fourth "levels" …
    double minutes = 0, longestWait = 0;
    int64_t purse = 0, pinkTickets = 0;

    // Only the first time counts.
    void reach(const std::string& what, int number, int day) {
        reached[what].emplace(number, Moment{static_cast<int>(rounds.size()), day, minutes});
    }
    int highest(const std::string& what) const {
        auto found = reached.find(what);
        return found == reached.end() ? 0 : found->second.rbegin()->first;
    }
    Map toMap() const;
};
