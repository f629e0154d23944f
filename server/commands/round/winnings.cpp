#include "server/commands/round/winnings.hpp"

#include <cmath>
#include <utility>

#include "base/value/convert.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/missions/deeds.hpp"

namespace {
Map gift(const Text& rowSet, int32_t key, const Text& column, int64_t amount) {
    return {{"type", "cell"},   {"rowSet", rowSet}, {"rowKey", std::to_string(key)},
            {"column", column}, {"operator", "+="}, {"target", amount}};
}

// What he has played and won by is paid for: else a round that is killed late would be free.
Winnings unusedStakeOf(const OpenRound& round) {
    Winnings stake;
    stake.addRule(round.place.room->getRaw("cost_ml"), round.place.cards);
    stake.scale(1 - round.played());
    for (int32_t shot = round.daubsBought - round.shotsPending; shot < round.daubsBought; ++shot)
        stake.addRule(round.priceOfDaubs(), shot);
    if (round.bingos > 0) return stake;
    stake.add(Constants::Currencies::GuaranteedBingoId, round.sureBingos);
    stake.add(Constants::Currencies::EasyRoundId, round.easyRounds);
    return stake;
}

// So many of his power-ups as he has not played of the round, the last ones.
List unusedPowerUpsOf(const OpenRound& round) {
    int64_t uses = 0;
    for (auto& [id, count] : round.powerUps) uses += count.integer();
    int64_t usedUp = std::llround(static_cast<double>(uses) * round.played());
    List back;
    for (auto& [id, count] : round.powerUps) {
        int64_t gone = std::min(usedUp, count.integer());
        usedUp -= gone;
        if (gone < count.integer())
            back.add(gift("power_ups", Convert::needInteger32(id), "amount", count.integer() - gone));
    }
    return back;
}

// As its last checkpoint has told.
RoundOver brokenOff(const OpenRound& round) {
    return {.place = round.place,
            .bingosPerCard = {round.bingos},
            .bingos = round.bingos + round.blackouts,
            .blackouts = round.blackouts,
            .daubs = round.daubs,
            .doublePayout = round.found.doublePayouts > 0,
            .points = round.points * round.doubling() * (round.found.doublePoints > 0 ? 2 : 1),
            .deeds = round.deeds,
            .ballsPlayed = round.ballsPlayed(),
            .played = round.played()};
}
}  // namespace

void Winnings::add(int32_t currency, int64_t amount) {
    if (amount > 0) _amounts[currency] += amount;
}

void Winnings::addRule(const Value& rule, int32_t level, int32_t times) {
    for (const TabulonMLPtr& token : TabulonML::Make(rule, static_cast<float>(level))->tokens()) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        if (!cell || cell->rowSet() != "currencies") throw GameError("a round deals in currencies only");
        add(Convert::needInteger32(cell->rowKey()), static_cast<int64_t>(cell->target()) * times);
    }
}

// In a story every item is a drop of ink as well.
void Winnings::addPrizes(const RoundPlace& place, const Prizes& found, int32_t doubling) {
    using namespace Constants::Currencies;
    int32_t multiplier = place.multiplier();
    if (place.story()) add(MagicInk, (found.inkDrops + found.eventItems) * multiplier);
    add(EventItemId, found.eventItems * multiplier * place.eventFactor);
    add(ClubBallId, found.clubBalls * multiplier * doubling);
    add(MinigameId, found.bonusGames);
    add(PuzzlePieceId, found.puzzlePieces);
}

void Winnings::addCards(RoundOver& round, const Prizes& found) {
    using namespace Constants::Currencies;
    const RoundPlace& place = round.place;
    int32_t doubling = round.doublePayout ? 2 : 1;
    addPrizes(place, found, doubling);
    for (int32_t bingos : round.bingosPerCard)
        addRule(place.room->getRaw("payout_bingos_per_card"), bingos, place.multiplier());
    addRule(place.room->getRaw("payout_blackout_per_card"), round.blackouts, place.multiplier());
    add(TournamentPointsId, round.points);
    add(ExperienceId, std::llround(static_cast<float>(round.daubs) * place.rules->getFloat("player_xp_multiplier") *
                                   place.rules->getFloat("player_xp_multiplier_base")));

    round.xp = (*this)[ExperienceId];
    round.ink = (*this)[MagicInk];
    round.eventItems = (*this)[EventItemId];
    round.clubBalls = (*this)[ClubBallId];
    round.chests = found.chests * doubling;
    round.puzzlePieces = found.puzzlePieces;
}

List Winnings::openChests(CommandCall& call, int32_t count) {
    TypeTablePtr prizes = TypeTable::make("_chest_prizes", call.definitions.rows("_chest_prizes"));
    List opened;
    for (int32_t i = 0; i < count; ++i) {
        Value payout = prizes->weightedRandom("weight")->getRaw("payout");
        Winnings inside;
        inside.addRule(payout);
        opened.add(inside.tokens()[0]);
        addRule(payout);
    }
    return opened;
}

void Winnings::scale(double share) {
    for (auto& [currency, amount] : _amounts) amount = std::llround(static_cast<double>(amount) * share);
    std::erase_if(_amounts, [](auto& each) { return each.second == 0; });
}

Map Winnings::convertChests(CommandCall& call, int32_t count) {
    Winnings chests;
    chests.add(Constants::Currencies::ChestId, count);
    return {
        {"items_converted", count}, {"items_charged", chests.tokens()}, {"items_acquired", openChests(call, count)}};
}

int32_t Winnings::operator[](int32_t currency) const {
    auto found = _amounts.find(currency);
    return found == _amounts.end() ? 0 : static_cast<int32_t>(found->second);
}

List Winnings::tokens() const {
    using namespace Constants::Currencies;
    List all;
    for (auto [currency, amount] : _amounts) {
        Map token = gift("currencies", currency, "amount", amount);
        if (currency == GuaranteedBingoId || currency == EasyRoundId) token.set("display", 0);  // a beginner's luck
        all.add(token);
    }
    return all;
}

void Winnings::pay(CommandCall& call, const RoundPlace& place) const {
    List all;
    for (auto [currency, amount] : _amounts)
        all.add(currency == Constants::Currencies::MagicInk
                    ? gift("crafting_recipes", place.story(), "progress", amount)
                    : gift("currencies", currency, "amount", amount));
    call.pay(all);
}

void MakingGood::pay(CommandCall& call, const Value& more) const {
    call.pay(more);
    for (const Value& token : *more.ifList()) payout.add(token);
}

void RoundOver::pay(CommandCall& call, const Value& more) const {
    left ? left->pay(call, more) : call.pay(more);
}

List makeGood(CommandCall& call, const OpenRound& round) {
    int64_t next = std::exchange(call.began, round.began);  // the command may go on with another round
    RoundOver over = brokenOff(round);
    Winnings all = unusedStakeOf(round);
    all.addCards(over, round.found);
    all.openChests(call, over.chests);
    all.pay(call, round.place);
    List payout = all.tokens();
    over.left.emplace(MakingGood{payout});
    over.pay(call, unusedPowerUpsOf(round));

    constexpr double mostOfIt = 0.5;
    round.close(call, round.glasses && over.played >= mostOfIt);
    announce(call, over);
    call.began = next;
    return payout;
}

void promiseToMakeGood(CommandCall& call, const OpenRound& round) {
    RoundOver over = brokenOff(round);
    Winnings won;
    won.addCards(over, round.found);
    won.add(Constants::Currencies::ChestId, over.chests);
    call.me().personal()->set("game_restore_payout", Convert::text(unusedStakeOf(round).tokens()));
    call.me().personal()->set("game_restore_items", Convert::text(won.tokens()));
}

void payEarlierFinds(CommandCall& call, int64_t eventBegan) {
    std::optional<OpenRound> round = OpenRound::of(call);
    if (!round || round->began >= eventBegan || call.session <= round->session) return;
    int64_t next = std::exchange(call.began, round->began);
    Winnings finds;
    finds.add(Constants::Currencies::EventItemId,
              int64_t{round->found.eventItems} * round->place.multiplier() * round->place.eventFactor);
    finds.pay(call, round->place);
    countDeed(call, "event_items", finds[Constants::Currencies::EventItemId]);
    // His other device may still play the round to its end, which then pays all that it has found, but only as ink.
    round->place.eventFactor = 0;
    call.began = next;
    round->store(call);
    promiseToMakeGood(call, *round);
}
