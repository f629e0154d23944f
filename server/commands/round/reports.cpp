#include <cmath>

#include "base/value/convert.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/round/winnings.hpp"

// What the device tells of a round: on the way, at its end, or that it has none.
namespace {
constexpr int32_t cellsOnACard = OpenRound::cellsOnACard;

// No count of a round comes near the limit, which keeps their sums and products in range.
int32_t needCount(CommandCall& call, const Value& value, int32_t most = 10'000'000) {
    std::optional<int32_t> count = Convert::integer32(value);
    call.need(count && *count >= 0 && *count <= most);
    return *count;
}

void addItems(CommandCall& call, Prizes& found, const Value& rowSet, const Value& id, const Value& amount) {
    int32_t* count = rowSet.text() == "lo_item_generation" ? found.item(needCount(call, id)) : nullptr;
    call.need(count && *count == 0);
    *count = needCount(call, amount);
}

int32_t countIn(CommandCall& call, const char* name, int32_t most = 10'000'000) {
    return needCount(call, call.parameters[name], most);
}

CardDeeds readDeeds(CommandCall& call, const OpenRound& open, int32_t daubs, int32_t bingos) {
    int32_t cards = open.place.cards;
    auto count = [&](const char* name, int32_t most) {
        return call.parameters[name].none() ? 0 : countIn(call, name, most);
    };
    CardDeeds deeds{.cornerBingos = count("cornerBingos", std::min(cards, bingos)),
                    .diagonalBingos = count("diagonalBingos", std::min(2 * cards, bingos)),
                    .instantWins = count("instantWins", open.laid.instantWins),
                    .doubleBingoCards = count("doubleBingoCards", std::min(cards, bingos / 2)),
                    .daubsB = count("daubsB", std::min(5 * cards, daubs))};
    deeds.daubsO = count("daubsO", std::min(5 * cards, daubs - deeds.daubsB));
    deeds.prizes = static_cast<int32_t>(std::min<int64_t>(open.laid.total(), count("prizes", daubs)));
    return deeds;
}

// Its numbers are what is new since the last one, but its balls, items and deeds are all of the round.
void checkpoint(CommandCall& call) {
    OpenRound round = OpenRound::need(call);
    call.need(call.number("activeGame") == round.number);
    auto more = [&](const char* name) { return needCount(call, call.parameters[name]); };

    if (int32_t told = more("daubs"); told > round.daubs) {
        round.daubs = told;
        round.shotsPending = 0;  // they have hit
    }
    round.called = std::max({round.called, more("ballsCalled"), round.leastBalls(call)});
    round.glasses = call.text("glasses") == "1";
    round.bingos += more("bingosCalled");
    round.found.puzzlePieces += more("puzzlePiecesFound");
    round.found.clubBalls += more("clubBalls");
    round.found.chests += more("chests");
    round.found.bonusGames += more("miniGame");
    round.blackouts = more("blackouts");
    round.found.doublePoints = more("doublePoints");
    round.found.doublePayouts = more("doublePayout");
    round.found.inkDrops = round.found.eventItems = 0;
    Value items = call.json("cardItems");
    call.need(items.ifMap());
    for (auto& [rowSet, counts] : *items.ifMap()) {
        call.need(counts.ifMap());
        for (auto& [id, count] : *counts.ifMap()) addItems(call, round.found, rowSet, id, count);
    }

    // Wrong taps take points away. A full card's are in them, but it is not among the bingos.
    int32_t cards = round.place.cards, daubs = round.mostDaubs(call);
    round.points =
        needCount(call, int64_t{round.points} + Convert::integer32(call.parameters["tournamentPoints"]).value_or(0));
    constexpr int32_t mostInACell = 4;
    int32_t mostBingos = round.laid.instantWins + (daubs < 4 ? 0 : daubs * OpenRound::patterns / cellsOnACard);
    call.need(round.daubs <= daubs && round.found.within(round.laid) && round.found.total() <= mostInACell * daubs &&
              round.bingos <= std::min(cards * round.mostBingosOnACard(), mostBingos) &&
              round.blackouts <= daubs / cellsOnACard && round.points <= round.mostPoints(daubs, round.bingos, cards));
    round.deeds = readDeeds(call, round, daubs, round.bingos);
    round.store(call);
    promiseToMakeGood(call, round);
}

// A line takes four daubs at least. Gives the sum of all cards.
int32_t readBingos(CommandCall& call, const OpenRound& open, RoundEnded& round) {
    int32_t cards = open.place.cards, bingos = 0, leastDaubs = 0;
    Value perCard = call.json("bingosPerCard");
    call.need(perCard.ifList() && perCard.ifList()->size() == static_cast<size_t>(cards));
    for (const Value& each : *perCard.ifList()) {
        int32_t onCard = round.bingosPerCard.emplace_back(needCount(call, each, open.mostBingosOnACard()));
        bingos += onCard;
        leastDaubs += onCard > open.laid.instantWins / cards ? 4 : onCard;
    }
    call.need(leastDaubs <= round.daubs);
    round.bingos = countIn(call, "numBingos", bingos + round.blackouts + open.laid.instantWins);
    return bingos;
}

Prizes readPrizes(CommandCall& call, const OpenRound& open, int32_t daubs) {
    Prizes found{.chests = countIn(call, "numChests"),
                 .bonusGames = countIn(call, "bonusGames"),
                 .clubBalls = countIn(call, "clubBalls"),
                 .puzzlePieces = countIn(call, "puzzleCount")};
    Value items = call.json("itemsCollected");
    call.need(items.ifList());
    for (const Value& item : *items.ifList()) addItems(call, found, item["rowSet"], item["id"], item["amount"]);
    call.need(found.within(open.laid) && found.total() <= daubs);
    return found;
}

struct Report {
    RoundEnded round;
    Prizes found;
    int32_t autoPowerUps = 0;
};

Report needPossibleReport(CommandCall& call, const OpenRound& open) {
    int32_t cards = open.place.cards;
    call.need(countIn(call, "bingoRoom") == open.place.room->id() && countIn(call, "cardAmount") == cards);

    constexpr int32_t ballsInAPack = 5;
    int32_t packs = call.me().personal()->getInt("add_balls_uses") - open.daubsBought;
    Report report;
    RoundEnded& round = report.round;
    round.place = open.place;
    round.ballsCalled = countIn(call, "ballsCalled", open.balls + ballsInAPack * std::max(packs, 0));
    round.daubs = countIn(call, "daubs", open.mostDaubs(call));
    round.daubsMissed = countIn(call, "daubsMissed", cellsOnACard);
    round.blackouts = countIn(call, "blackouts", round.daubs / cellsOnACard);
    round.doublePayout = countIn(call, "doublePayout", std::min(open.laid.doublePayouts, 1));
    round.noWrongDaub = round.daubs > 0 && call.text("wrongDaubs") == "0";
    int32_t bingos = readBingos(call, open, round);
    round.deeds = readDeeds(call, open, round.daubs, bingos);
    round.deeds.doubleBingoCards =
        static_cast<int32_t>(std::ranges::count_if(round.bingosPerCard, [](int32_t onCard) { return onCard >= 2; }));
    report.found = readPrizes(call, open, round.daubs);

    int64_t plain = countIn(call, "xpBeforeMods");
    int64_t doubling = (open.laid.doublePoints ? 2 : 1) * (round.doublePayout ? 2 : 1);
    round.points = countIn(call, "numXp");
    call.need(plain <= open.mostPoints(round.daubs, bingos, round.blackouts) &&
              round.points <= (plain + (round.daubsMissed == 0 ? open.perfectBonus() : 0)) * doubling);

    for (auto& [id, uses] : open.powerUps) report.autoPowerUps += static_cast<int32_t>(uses.integer());
    report.autoPowerUps = std::min(report.autoPowerUps, countIn(call, "autoPowerupCount"));
    return report;
}

void endRound(CommandCall& call) {
    OpenRound open = OpenRound::need(call);
    auto [round, found, autoPowerUps] = needPossibleReport(call, open);
    const RoundPlace& place = open.place;
    int32_t doubling = round.doublePayout ? 2 : 1;

    Winnings won;
    won.addPrizes(place, found, doubling);
    for (int32_t bingos : round.bingosPerCard)
        won.addRule(place.room->getRaw("payout_bingos_per_card"), bingos, place.multiplier());
    won.addRule(place.room->getRaw("payout_blackout_per_card"), round.blackouts, place.multiplier());
    won.add(Constants::Currencies::TournamentPointsId, round.points);
    won.addExperience(place, round.daubs);
    if (Helpers::settingInt(Constants::Settings::AutoPowerUpsCount) == 1)
        won.add(Constants::Currencies::PinkTicketId,
                autoPowerUps * Helpers::settingInt(Constants::Settings::AutoPowerUpPinkTickets));

    won.tellIn(round);
    round.chests = found.chests * doubling;
    round.puzzlePieces = found.puzzlePieces;
    round.bonusGames = found.bonusGames;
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
    takeOne(call, Constants::Currencies::TutorialRoundId);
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
