#include "net/commands/round/round.hpp"

#include "common/analytics/analytics_manager.hpp"
#include "common/base/conversions.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "data/user/user.hpp"
#include "net/pipeline/unanswered.hpp"

using Server::CollectedItem;

namespace {
// Row set → key → how many.
Map counted(const std::vector<CollectedItem>& items) {
    Map all;
    for (const CollectedItem& item : items) {
        if (!all.has(item.rowSet)) all.set(item.rowSet, Map());
        Map ofSet = *all[item.rowSet].ifMap();
        Text key = toParameter(item.rowKey);
        ofSet.set(key, ofSet[key].integer() + 1);
    }
    return all;
}

// One entry for each thing, with the sum of its amounts.
List merged(const std::vector<CollectedItem>& items) {
    List entries;
    for (const CollectedItem& item : items) {
        bool known = false;
        for (const Value& each : entries) {
            Map entry = *each.ifMap();
            if (Helpers::ToInt32(entry["id"]) != Helpers::ToInt32(item.data["id"])) continue;
            if (Convert::text(entry["rowSet"]) != item.rowSet) continue;
            int32_t sum = Helpers::ToInt32(entry["amount"]) + Helpers::ToInt32(item.data["amount"]);
            entry.set("amount", toParameter(sum));
            known = true;
        }
        if (!known) entries.add(item.data.copy());
    }
    return entries;
}

Map parametersOf(const Server::BingoProgress& progress, const Map& additional) {
    return parameters({{"activeGame", progress.activeGame},
                       {"bingosCalled", progress.bingosCalled},
                       {"cardItems", counted(progress.collectedItems)},
                       {"puzzlePiecesFound", progress.puzzlePiecesFound},
                       {"tournamentPoints", progress.tournamentPoints},
                       {"clubBalls", progress.clubBalls},
                       {"chests", progress.chests},
                       {"miniGame", progress.miniGame},
                       {"clubPoints", progress.clubPoints},
                       {"ballsCalled", progress.ballsCalled},
                       {"daubs", progress.daubs},
                       {"glasses", progress.glasses ? 1 : 0},
                       {"blackouts", progress.blackouts},
                       {"doublePoints", progress.doublePoints ? 1 : 0},
                       {"doublePayout", progress.doublePayout ? 1 : 0}},
                      additional);
}

using ServerBase::Way;
const ServerBase::Command<> dataLog("BingoGameDataLog", Way::LastingInPassing),
    lastDataLog("BingoGameLastDataLog", Way::Lasting, "BingoGameDataLog"), gameEnd("BingoGameEnd", Way::Lasting);

int32_t gamesCompleted() {
    TabulonRowSet* stats = Game::Me() ? Game::Me()->getRowSet("stats") : nullptr;
    return stats ? stats->getOrCreate("games_completed")->getInt("c") : 0;
}
}  // namespace

void Server::BingoGameDataLog(const BingoProgress& progress, Callback callback, const Map& additionalParameters) {
    dataLog(std::move(callback), parametersOf(progress, additionalParameters));
}

void Server::BingoGameLastDataLog(const BingoProgress& progress, const BingoProgress& ofAll,
                                  const Map& additionalParameters) {
    Map more = additionalParameters.copy();
    more.set("ofAll", toParameter(parametersOf(ofAll, {})));
    lastDataLog({}, parametersOf(progress, more));
}

std::string Server::keepBingoGameDataLog(const BingoProgress& progress, const Map& additionalParameters) {
    return Unanswered::keep("BingoGameDataLog", parametersOf(progress, additionalParameters));
}

void Server::BingoGameEnd(const BingoResult& result, Callback callback, const Map& additionalParameters) {
    gameEnd(std::move(callback), parameters({{"numChests", result.numChests},
                                             {"numXp", result.numXp},
                                             {"bonusGames", result.bonusGames},
                                             {"numBingos", result.numBingos},
                                             {"bingosPerCard", result.bingosPerCard},
                                             {"puzzleCount", result.puzzleCount},
                                             {"doublePayout", result.doublePayout},
                                             {"cardAmount", result.cardCount},
                                             {"distro", Config::DistributionPlatform()},
                                             {"clubBalls", result.clubBalls},
                                             {"itemsCollected", merged(result.collectedItems)},
                                             {"itemsGeneratedTotal", result.itemGenerationTotal},
                                             {"autoPowerupCount", result.autoPowerupCount},
                                             {"bingoRoom", result.bingoRoom},
                                             {"daubsMissed", result.daubsMissed},
                                             {"xpBeforeMods", result.xpBeforeMods},
                                             {"daubs", result.daubs},
                                             {"blackouts", result.blackouts},
                                             {"ballsCalled", result.ballsCalled}},
                                            additionalParameters));
    AnalyticsManager::LogEvent(
        "game_played",
        {{"game_sequence", gamesCompleted()}, {"missed_daubs", result.daubsMissed}, {"room_id", result.bingoRoom}});
}
