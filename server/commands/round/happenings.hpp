#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "data/types/type_row.hpp"

struct CommandCall;

// What other features may hear of a round: see Hearing. They may add to the command's reply.

struct RoundPlace {
    TypeRowPtr room, group, rules;
    int32_t cards = 0;
    int32_t eventFactor = 1;  // by which each find for an event counts; 0 when that event is over

    int32_t light() const { return room->getInt("card_boost_level"); }
    int32_t story() const { return group->getInt("story"); }  // its recipe; 0 in an event's room
    int32_t multiplier() const;
};

// The stake is paid. What the witch's hats of the reply's "witchHatData" hold can be won.
struct RoundBegan {
    RoundPlace place;
};

// What missions and achievements ask for besides, over all cards.
struct CardDeeds {
    int32_t cornerBingos = 0, diagonalBingos = 0, instantWins = 0;
    int32_t doubleBingoCards = 0;    // with two bingos or more
    int32_t daubsB = 0, daubsO = 0;  // in the first and the last column
    int32_t prizes = 0;              // cells that held something, without any multiplier
};

// The player has asked for what he has not ended, and is shown all that he gets for it.
struct MakingGood {
    List& payout;

    void pay(CommandCall& call, const Value& more) const;
};

// A round is over and has paid: what the player has done in it, and what he got for it, with all multipliers. He may
// also have left it, or it was cut off: then its last checkpoint has told.
struct RoundOver {
    RoundPlace place;
    std::vector<int32_t> bingosPerCard = {};  // of one without an end only their sum
    int32_t bingos = 0;                       // with instant wins and full cards
    int32_t blackouts = 0, daubs = 0;
    bool doublePayout = false;
    int32_t points = 0, xp = 0, ink = 0, eventItems = 0;
    int32_t chests = 0, clubBalls = 0, puzzlePieces = 0;
    CardDeeds deeds = {};
    bool noMissedNumber = false, noWrongDaub = false;  // known at its end

    std::optional<MakingGood> left = {};  // it has no end
    double ballsPlayed = 1, played = 1;   // see OpenRound

    void pay(CommandCall& call, const Value& more) const;  // what others add; see `left`
};

struct PowerUpUsed {
    TypeRowPtr powerUp;
    bool bought = false;
};
