#pragma once

#include <optional>
#include <vector>

#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"

// Between the server's standings and the rows that show them: each line of a board travels as a map, to which the keys
// are added that its row wants.
namespace Boards {
struct Entries {
    std::vector<Map> all = {};
    std::optional<size_t> meIndex = {};

    void addMine(Map entry);  // as the last
};

// A tournament's leaders, each with "name", "is_me" and all of `shared`. The player follows when he is not among them.
Entries ofTournament(const List& leaders, const Value& me, const Map& shared);
// At most ten of the daily contest's list, with the player as near to the middle as it allows.
Entries around(const List& nearby, const Text& myId, int32_t myRank, int32_t myTier);
Entries ofDailyLeaders(const List& leaders, int32_t myRank);

int32_t whole(const Value& value);  // also "1,050"; 0 for what is no number
Text grouped(const Value& value);   // with separators; what is no plain number stays as it is

// The row of "tiered_rewards" that a rank wins in a group, or none.
TypeRowPtr rewardAt(int32_t group, int32_t rank);
TabulonMLPtr prizeOf(const TypeRow& tier);  // its payout without the seal for the tier itself
}  // namespace Boards
