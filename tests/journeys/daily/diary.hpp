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
    std::map<std::string, int64_t> tokens;  // by source; what was spent is below 0
    std::map<int, Moment> levels, stories, rooms;
    double minutes = 0, longestWait = 0;
    int64_t purse = 0, pinkTickets = 0;

    Moment moment(int day) const { return {static_cast<int>(rounds.size()), day, minutes}; }
    Map toMap() const;
};
