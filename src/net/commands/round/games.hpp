#pragma once

#include "net/commands/server_command.hpp"

// What is played beside bingo: puzzles, small games, the daily wheel and tickets.
namespace Server {
inline const Command<> PuzzlesCurrentInfo("PuzzlesCurrentInfo", Way::Alone);
inline const Command<int32_t> PuzzlesClaimReward("PuzzlesClaimReward", {"puzzleType"});
inline const Command<int32_t> PuzzlesClaimGroupReward("PuzzlesClaimGroupReward", {"groupId"});
inline const Command<int32_t> PuzzlesClaimGroupRewardNew("PuzzlesClaimGroupRewardNew", {"groupId"}, Way::Sync,
                                                         "ClaimPuzzleGroupRewardNew");
inline const Command<> PuzzlesConvert("PuzzlesConvert", Way::Sync, "PuzzleConvert");
inline const Command<int32_t> PuzzlesMultiConvert("PuzzlesMultiConvert", {"puzzlePieceNum"});
inline const Command<> PuzzlesGetLeaders("PuzzlesGetLeaders");

inline const Command<> MiniGameStart("MiniGameStart");
inline const Command<int32_t, Text> MiniGameEnd("MiniGameEnd", {"gameId", "payoutIds"});  // ids, as "3,5"
inline const Command<> ScratchCard("ScratchCard");

void DailySpinBegin(Callback callback, int32_t wheelId);
inline const Command<int32_t, int32_t> DailySpinPay("DailySpinPay", {"payoutId", "wasAdView"});
inline const Command<> PayDailyTicket("PayDailyTicket");
}  // namespace Server
