#pragma once

#include "net/commands/server_command.hpp"

// A round of bingo: its beginning, what is reported on the way, its end, and the player's switches for it.
namespace Server {
inline const Command<int32_t, int32_t> BingoGameBegin("BingoGameBegin", {"cardAmount", "bingoRoom"});

// Something that was found on a card.
struct CollectedItem {
    Text rowSet;
    int32_t rowKey = 0;
    Map data;  // as the server gave it: "id", "rowSet", "amount" …
};

// What was reached since the last report, but all balls, daubs, blackouts and items of the round.
struct BingoProgress {
    int32_t activeGame = 0, bingosCalled = 0;
    std::vector<CollectedItem> collectedItems = {};
    int32_t puzzlePiecesFound = 0, tournamentPoints = 0, clubBalls = 0, chests = 0, miniGame = 0, clubPoints = 0,
            ballsCalled = 0;
    int32_t daubs = 0;  // without those that a streak gave
    bool glasses = false;
    int32_t blackouts = 0;
    bool doublePoints = false, doublePayout = false;
};
void BingoGameDataLog(const BingoProgress& progress, Callback callback = {}, const Map& additionalParameters = {});
// Also tells what all reports come to. What follows waits for it.
void BingoGameLastDataLog(const BingoProgress& progress, const BingoProgress& ofAll, const Map& additionalParameters);
std::string keepBingoGameDataLog(const BingoProgress& progress, const Map& additionalParameters);  // for the next start

struct BingoResult {
    int32_t numChests = 0, numXp = 0, bonusGames = 0, numBingos = 0;
    std::vector<int32_t> bingosPerCard = {};
    int32_t puzzleCount = 0, doublePayout = 0, cardCount = 0, clubBalls = 0;
    std::vector<CollectedItem> collectedItems = {};
    int32_t itemGenerationTotal = 0, autoPowerupCount = 0, bingoRoom = 0, daubsMissed = 0, xpBeforeMods = 0, daubs = 0,
            blackouts = 0, ballsCalled = 0;
};
void BingoGameEnd(const BingoResult& result, Callback callback = {}, const Map& additionalParameters = {});

inline const Command<> BingoGameQuit("BingoGameQuit");
inline const Command<> BingoGameReimburse("BingoGameReimburse");  // of a round that was interrupted
inline const Command<int32_t, int32_t> BingoGameAdditionalDaubs("BingoGameAdditionalDaubs",
                                                                {"bingoRoomTypeId", "costFuncValue"});
inline const Command<> BingoGuarantee("BingoGuarantee");
inline const Command<> BingoEasyMode("BingoEasyMode");
inline const Command<bool> BingoAutoPlayToggle("BingoAutoPlayToggle", {"setAutoPlay"});
inline const Command<bool> BingoSetFastForwardSetting("BingoSetFastForwardSetting", {"fast_forward"}, Way::InPassing);

// "isAuto" and "useInGameCost" are 1 or 0.
inline const Command<int32_t, int32_t, int32_t, int32_t> PowerUpsUse(
    "PowerUpsUse", {"powerupTypeId", "isAuto", "bingoRoomType", "useInGameCost"}, Way::Lasting);
inline const Command<int32_t> PowerUpsAutoSet("PowerUpsAutoSet", {"auto"});

inline const Command<int32_t> BingoStreaksStart("BingoStreaksStart", {"schedulerId"});
inline const Command<int32_t> BingoStreaksEnd("BingoStreaksEnd", {"schedulerId"}, Way::InPassing);
inline const Command<> BingoStreaksConfirm("BingoStreaksConfirm", Way::InPassing);
inline const Command<> BingoStreaksSeen("BingoStreaksSeen", Way::InPassing);
inline const Command<> BingoStreaksMaxSeen("BingoStreaksMaxSeen", Way::InPassing);
inline const Command<> BingoStreaksEducationSeen("BingoStreaksEducationSeen", Way::InPassing);

inline const Command<> LevelUp2("LevelUp2");

// Today's game never sends these.
inline const Command<> BingoChestCollect("BingoChestCollect");
inline const Command<> PowerUpsConvert("PowerUpsConvert");
inline const Command<> LevelUp("LevelUp");
inline const Command<> ConvertXP("ConvertXP");
}  // namespace Server
