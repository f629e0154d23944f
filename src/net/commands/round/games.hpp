#pragma once

#include "net/commands/server_command.hpp"

// What is played beside bingo: puzzles, small games, the daily wheel and tickets.
namespace Server {
inline const Command<> PuzzlesCurrentInfo("PuzzlesCurrentInfo", Way::AloneInPassing);
inline const Command<int32_t> PuzzlesClaimReward("PuzzlesClaimReward", {"puzzleType"});
inline const Command<int32_t> PuzzlesClaimGroupRewardNew("PuzzlesClaimGroupRewardNew", {"groupId"}, Way::Sync,
                                                         "ClaimPuzzleGroupRewardNew");
inline const Command<int32_t> PuzzlesMultiConvert("PuzzlesMultiConvert", {"puzzlePieceNum"}, Way::InPassing);

inline const Command<> MiniGameStart("MiniGameStart");
// What was won so far, and whether the game is over with it; then also the steps that he has done since his last prize.
inline const Command<int32_t, Text, bool, int32_t> MiniGameLog("MiniGameLog", {"gameId", "payoutIds", "over", "steps"},
                                                               Way::Lasting);
inline const Command<int32_t, Text> MiniGameEnd("MiniGameEnd", {"gameId", "payoutIds"}, Way::Lasting);  // ids, as "3,5"

void DailySpinBegin(Callback callback, int32_t wheelId);
inline const Command<int32_t, int32_t> DailySpinPay("DailySpinPay", {"payoutId", "wasAdView"});

// Today's game never sends these.
inline const Command<int32_t> PuzzlesClaimGroupReward("PuzzlesClaimGroupReward", {"groupId"});
inline const Command<> PuzzlesConvert("PuzzlesConvert", Way::Sync, "PuzzleConvert");
inline const Command<> PuzzlesGetLeaders("PuzzlesGetLeaders");
inline const Command<> ScratchCard("ScratchCard");
inline const Command<> PayDailyTicket("PayDailyTicket");
}  // namespace Server
