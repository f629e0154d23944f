#pragma once

#include <optional>

#include "data/live/row.hpp"

class LiveOperation;

// The bingo streak: while its event runs, each round that counts and reaches its number of bingos lights one of four
// lamps, and one that falls short puts them all out. Each lamp that burns when a round begins brings a reward. The
// server counts; this answers from the player's rows, on a device as on the practice server.
namespace BingoStreaks {
// The lamps, and so the rows of "bingo_streak_rewards".
inline constexpr int32_t TripleDaubStreak = 1, WitchHatStreak = 2, SuperChargerStreak = 3, FireCardsStreak = 4;
inline constexpr int32_t TripleDaubAmount = 3;

inline constexpr const char* WitchHatItemsTableName = "bingo_streak_witch_items";
inline constexpr const char* EducationKey = "modal_education_streak_blast";
inline constexpr const char* MainModalKey = "modal_streak_blast";
inline constexpr int32_t StreakThreadID1 = 65, StreakThreadID2 = 66;
inline constexpr int32_t RollCallLocation = 29;  // a streak has begun while the player was choosing a round

// The clips of the show before a round.
namespace AnimKeys {
inline constexpr const char* Banners[] = {"1banner", "2banner", "3banner", "4banner"};  // by lamps
inline constexpr const char *Empty = "empty", *Idle = "idle", *Intro = "intro", *Pop = "medium";
}  // namespace AnimKeys

// These follow the clock: for them, a streak that has ended or is not open to the player yet is none.
TabulonRowPtr getActiveBingoStreakTabulonRow();
bool checkActiveBingoStreaksEvent();
bool doesGameContributeToStreak(int32_t boostLevel, int32_t cardAmount);  // 0 cards: not chosen yet
bool maxStreakReached();
bool availableOnAllBoosts();
bool hasNotSeenLaunchIntro();
int32_t getStreakEndTime();                // -1 when none runs
int32_t getCurrentlyRunningBingoStreak();  // its id, open to him or not; else 0

// These stay with the streak that was found running last, so that a round can outlast its event. 0 without one.
TabulonRowPtr BingoStreaksPRow();
TypeRowPtr BingoStreaksTRow();
int32_t getCurrentStreak();
int32_t getCurrentStreakFromPregame();  // when the round began
int32_t getStreaksConfirmed();
int32_t getCurrentStreakBingoTarget(int32_t cardAmount);
std::optional<List> getCurrentStreakTimeline();  // the grades of its rounds
int32_t getCurrentPLayedTimeline();

void resetActiveBingoStreakFlag();  // the round that counted is over

// In the calendar; either may be none.
LiveOperation* getCurrentActiveBingoStreak();
LiveOperation* getNextActiveBingoStreak();

// Of any kind of streak, a row of "bingo_streaks".
int32_t stepCount(const TypeRow& kind);
int32_t bingoTarget(const TypeRow& kind, int32_t cardAmount);
// What a round does to the lamps. Its bingos light the next one, however early it ends. Without them it puts all out,
// unless it was left or cut off before it was nearly over. How much was played, from 0 to 1, is counted in balls.
enum class Outcome { Nothing, LampLit, LampsOut };
Outcome outcomeOf(const TypeRow& kind, int32_t cardAmount, int32_t bingos, double played);

TypeRowPtr BingoStreaksFtueTRow();  // the kind of streak that a player meets first
TypeRowPtr TripleDaubTRow();
TypeRowPtr WitchHatTRow();
TypeRowPtr SuperChargerTRow();
TypeRowPtr FireCardsTRow();
}  // namespace BingoStreaks
