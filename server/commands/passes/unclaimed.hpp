#pragma once

#include <vector>

#include "data/ml/tabulon_ml.hpp"

struct CommandCall;

// What a player has earned in a season and not taken by its end. It is laid by before the next season begins anew, and
// handed over in the lobby, which asks with "SeasonRewardsClaim" for all of it.
namespace Unclaimed {
TabulonMLPtr sumOf(const Value& payout, int32_t times);
void layBy(CommandCall& call, TabulonML& payout);
// The lobby shows this with it. He has it already, but it was paid while he did not look.
void tellLater(CommandCall& call, const List& paid);
// What lies there of a currency that counts only until the season's end, such as its points.
void payInTime(CommandCall& call, int32_t currency);
// The rewards of these tracks, as far as the player has come and they are open to him. One may open the next.
void layByRewardsOf(CommandCall& call, const std::vector<int32_t>& tracks);
// The same at the end of a season, after which its tracks begin anew.
void closeTracks(CommandCall& call, const std::vector<int32_t>& free, const std::vector<int32_t>& paid);
// Asked before that: whether the pass of this paid track ends with the season. It is good for the next one until it has
// brought half of its steps.
bool usesUpPass(int32_t paidTrack);
}  // namespace Unclaimed
