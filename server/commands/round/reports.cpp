#include <cmath>

#include "base/log/log.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/round/winnings.hpp"

// What the device tells of a round: on the way, at its end, or that it has none.
namespace {
constexpr int32_t cellsOnACard = OpenRound::cellsOnACard, daubsOfALine = 4;

// A report that says more than the round could bring counts as far as it could, and the log tells of it: the device may
// have played on with a power-up that was refused.
void tellCut(bool cut) {
    if (cut) Log::warning("a round's report says more than the round could bring");
}

// Nothing of a round comes near the limit, which keeps sums and products in range.
int32_t possible(const Value& told, int64_t most = INT64_MAX) {
    constexpr int64_t limit = 10'000'000;
    int64_t count = Convert::integer(told).value_or(0),
            counted = std::clamp<int64_t>(count, 0, std::clamp<int64_t>(most, 0, limit));
    tellCut(counted != count);
    return static_cast<int32_t>(counted);
}

void setItems(Prizes& found, const Value& rowSet, const Value& id, const Value& amount) {
    int32_t* count = rowSet.text() == "lo_item_generation" ? found.item(Convert::integer(id).value_or(0)) : nullptr;
    if (count) *count = std::max(*count, possible(amount));
}

// One by the first four daubs, and all by the last.
int32_t mostLines(int32_t daubsOnACard) {
    int32_t further = daubsOnACard - daubsOfALine;
    return further < 0 ? 0 : 1 + further * (OpenRound::patterns - 1) / (cellsOnACard - daubsOfALine);
}
int32_t leastDaubs(int32_t lines) {
    int32_t daubs = daubsOfALine;
    while (mostLines(daubs) < lines) ++daubs;
    return daubs;
}

CardDeeds readDeeds(CommandCall& call, const OpenRound& open, int32_t daubs, int32_t bingos) {
    int32_t cards = open.place.cards;
    auto count = [&](const char* name, int64_t most) { return possible(call.parameters[name], most); };
    CardDeeds deeds{.cornerBingos = count("cornerBingos", std::min(cards, bingos)),
                    .diagonalBingos = count("diagonalBingos", std::min(2 * cards, bingos)),
                    .instantWins = count("instantWins", open.laid.instantWins),
                    .doubleBingoCards = count("doubleBingoCards", std::min(cards, bingos / 2)),
                    .daubsB = count("daubsB", std::min(5 * cards, daubs)),
                    .prizes = std::min(count("prizes", daubs), static_cast<int32_t>(open.laid.total()))};
    deeds.daubsO = count("daubsO", std::min(5 * cards, daubs - deeds.daubsB));
    return deeds;
}

// Its numbers are what is new since the last one, but its balls, items and deeds are all of the round. After a kill two
// may come in either order. The one with which he leaves also has the sums, since another may still be on its way.
void checkpoint(CommandCall& call) {
    OpenRound round = OpenRound::need(call);
    call.need(call.number("activeGame") == round.number);
    const Value sums = call.json("ofAll");
    auto told = [&](const char* name) { return sums[name].none() ? call.parameters[name] : sums[name]; };
    auto more = [&](const char* name) { return possible(told(name)); };

    int32_t cards = round.place.cards, daubs = round.mostDaubs(call), hits = possible(call.parameters["daubs"], daubs);
    bool isNewest = hits >= round.daubs;
    if (hits > round.daubs) {
        round.daubs = hits;
        round.shotsPending = 0;  // they have hit
    }
    round.called = std::max({round.called, more("ballsCalled"), round.leastBalls(call)});
    round.glasses = call.text("glasses") == "1";
    if (!sums.none()) round.found = {}, round.bingos = round.points = 0;
    round.found.puzzlePieces += more("puzzlePiecesFound");
    round.found.clubBalls += more("clubBalls");
    round.found.chests += more("chests");
    round.found.bonusGames += more("miniGame");
    round.found.doublePoints = std::max(round.found.doublePoints, more("doublePoints"));
    round.found.doublePayouts = std::max(round.found.doublePayouts, more("doublePayout"));
    for (auto& [rowSet, counts] : mapIn(call.json("cardItems")))
        for (auto& [id, count] : mapIn(counts)) setItems(round.found, rowSet, id, count);
    constexpr int32_t mostInACell = 4;
    tellCut(!round.found.keepTo(round.laid, mostInACell * daubs));

    int32_t mostBingos =
        round.laid.instantWins + daubs / cellsOnACard * OpenRound::patterns + mostLines(daubs % cellsOnACard);
    round.bingos =
        possible(round.bingos + more("bingosCalled"), std::min(cards * round.mostBingosOnACard(), mostBingos));
    int32_t mostBlackouts = daubs / cellsOnACard;
    round.blackouts = std::max(round.blackouts, possible(call.parameters["blackouts"], mostBlackouts));
    // Wrong taps take points away. A full card's are in them, but it is not among the bingos.
    round.points = possible(int64_t{round.points} + Convert::integer32(told("tournamentPoints")).value_or(0),
                            round.mostPoints(daubs, round.bingos, mostBlackouts));
    if (isNewest) round.deeds = readDeeds(call, round, daubs, round.bingos);
    round.store(call);
    promiseToMakeGood(call, round);
}

// Gives the sum of all cards.
int32_t readBingos(CommandCall& call, const OpenRound& open, RoundOver& round) {
    int32_t cards = open.place.cards, sure = open.laid.instantWins / cards, bingos = 0, daubs = round.daubs;
    int32_t mostOnACard = std::min(open.mostBingosOnACard(), sure + mostLines(open.mostDaubs(call) / cards));
    const Value perCard = call.json("bingosPerCard");
    for (int32_t card = 0; card < cards; ++card) {
        int32_t most = daubs < daubsOfALine ? std::min(sure, daubs) : std::min(mostOnACard, sure + mostLines(daubs));
        int32_t onCard = round.bingosPerCard.emplace_back(possible(perCard[card], most));
        bingos += onCard;
        daubs -= onCard > sure ? leastDaubs(onCard - sure) : onCard;
    }
    round.bingos = possible(call.parameters["numBingos"], bingos + round.blackouts + open.laid.instantWins);
    return bingos;
}

Prizes readPrizes(CommandCall& call, const OpenRound& open, int32_t daubs) {
    Prizes found{.chests = possible(call.parameters["numChests"]),
                 .bonusGames = possible(call.parameters["bonusGames"]),
                 .clubBalls = possible(call.parameters["clubBalls"]),
                 .puzzlePieces = possible(call.parameters["puzzleCount"])};
    for (const Value& item : listIn(call.json("itemsCollected")))
        setItems(found, item["rowSet"], item["id"], item["amount"]);
    tellCut(!found.keepTo(open.laid, daubs));
    return found;
}

struct Report {
    RoundOver round;
    Prizes found;
    int32_t autoPowerUps = 0;
};

Report readReport(CommandCall& call, const OpenRound& open) {
    int32_t cards = open.place.cards;
    call.need(call.number("bingoRoom") == open.place.room->id() && call.number("cardAmount") == cards);
    auto count = [&](const char* name, int64_t most) { return possible(call.parameters[name], most); };

    Report report;
    RoundOver& round = report.round;
    round.place = open.place;
    round.daubs = count("daubs", open.mostDaubs(call));
    bool missedNone = count("daubsMissed", cellsOnACard) == 0;
    round.blackouts = count("blackouts", round.daubs / cellsOnACard);
    round.doublePayout = count("doublePayout", std::min({open.laid.doublePayouts, round.daubs, 1}));
    round.noMissedNumber = round.daubs > 0 && missedNone;
    round.noWrongDaub = round.daubs > 0 && call.text("wrongDaubs") == "0";
    int32_t bingos = readBingos(call, open, round);
    round.deeds = readDeeds(call, open, round.daubs, bingos);
    round.deeds.doubleBingoCards =
        static_cast<int32_t>(std::ranges::count_if(round.bingosPerCard, [](int32_t onCard) { return onCard >= 2; }));
    report.found = readPrizes(call, open, round.daubs);

    int64_t plain = count("xpBeforeMods", open.mostPoints(round.daubs, bingos, round.blackouts));
    int64_t doubling = (open.laid.doublePoints ? 2 : 1) * (round.doublePayout ? 2 : 1);
    round.points = count("numXp", (plain + (missedNone ? open.perfectBonus() : 0)) * doubling);
    if (round.daubs == 0) round.points = 0;  // nothing was missed, but nobody has played

    for (auto& [id, uses] : open.powerUps) report.autoPowerUps += static_cast<int32_t>(uses.integer());
    report.autoPowerUps = std::min(report.autoPowerUps, possible(call.parameters["autoPowerupCount"]));
    return report;
}

void endRound(CommandCall& call) {
    OpenRound open = OpenRound::need(call);
    call.began = open.began;
    auto [round, found, autoPowerUps] = readReport(call, open);
    const RoundPlace& place = open.place;

    Winnings won;
    won.addCards(round, found);
    if (Helpers::settingInt(Constants::Settings::AutoPowerUpsCount) == 1)
        won.add(Constants::Currencies::PinkTicketId,
                autoPowerUps * Helpers::settingInt(Constants::Settings::AutoPowerUpPinkTickets));

    call.reply.set("scoreDelta", round.points);
    call.reply.set("player_xp", round.xp);
    call.reply.set("club_balls", round.clubBalls);
    call.reply.set("pink_tickets_won", won[Constants::Currencies::PinkTicketId]);

    call.reply.set("item_conversions", Map{{"13", won.convertChests(call, round.chests)}});
    call.reply.set("payout", won.tokens());
    won.pay(call, place);

    TabulonRowPtr completed = call.me()["stats"]->getOrCreate("games_completed");
    completed->set("c", completed->getInt("c") + 1);
    call.me().personal()->set("next_rigged_id", 0);
    call.takeOne(Constants::Currencies::TutorialRoundId);
    open.close(call, call.text("glasses") == "1");
    announce(call, round);
}

// Leaving costs no more than being cut off. Twice is no fault.
void quitRound(CommandCall& call) {
    std::optional<OpenRound> round = OpenRound::of(call);
    if (round && round->mayBeTouched(call)) call.reply.set("payout", makeGood(call, *round));
}

void reimburse(CommandCall& call) {
    std::optional<OpenRound> round = OpenRound::of(call);
    List payout = round && round->mayBeTouched(call) ? makeGood(call, *round) : List();
    announce(call, MakingGood{payout});
    call.need(!payout.empty());
    call.reply.set("payout", payout);
}

const Command reportCommands[] = {
    {"BingoGameDataLog", checkpoint},
    {"BingoGameEnd", endRound},
    {"BingoGameQuit", quitRound},
    {"BingoGameReimburse", reimburse},
};
}  // namespace
