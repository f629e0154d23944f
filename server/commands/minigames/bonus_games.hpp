#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/value/value.hpp"

struct CommandCall;

// A bonus game as this server deals it. Each registers beside its rules, and is drawn from then on with the weight that
// it has in the table "_bonus_games":
//     const DealtGame pairs({.type = 1, .prizes = "mini_game_memory", .deed = "find_pairs", .deal = dealPairs,
//                            .canEnd = canFind});
struct BonusGame {
    using Prizes = std::vector<int32_t>;

    int32_t type;        // its id in "mini_games"; 8 for scratch cards
    const char* prizes;  // the table whose rows it pays, by their "payout"
    const char* deed;    // that only this game counts: who has a mission for it is dealt no other

    // Writes what the device is told of the game: "payout", "payout_id" … It is kept until the game has ended.
    void (*deal)(CommandCall& call, Map& offer);
    // Whether a game with this offer can end with these prizes, in the order in which they were won. Anything else is
    // refused and pays nothing.
    bool (*canEnd)(const Map& offer, const Prizes& won);
    // Counts for missions what the player did.
    void (*ended)(CommandCall& call, const Map& offer, const Prizes& won) = nullptr;
    // The same for the steps after his last prize in a game that he has lost.
    void (*lost)(CommandCall& call, const Prizes& won, int64_t steps) = nullptr;

    // Lists of ids travel as texts: "[3,5,8]".
    static Text list(const Prizes& ids);
    static Prizes idsIn(const Value& list);
};

struct DealtGame {
    explicit DealtGame(const BonusGame& game);
};
