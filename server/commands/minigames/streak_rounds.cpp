#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/commands/postgame/supplies.hpp"
#include "server/commands/round/happenings.hpp"
#include "server/commands/round/winnings.hpp"

// What the streak gives a round, and what the round does to its lamps. Whether a round counts is settled as it begins,
// in a row that no device can write: its event may end, and the device clear its flag, before the round does.
namespace {
TabulonRowPtr stakeRow(CommandCall& call) {
    return call.me()["_streak_round"]->getOrCreate();
}

// The streak that the round was played for, if any; from now on none is at stake.
TabulonRowPtr takeStake(CommandCall& call) {
    int32_t id = stakeRow(call)->getInt("streak");
    if (id == 0) return nullptr;
    stakeRow(call)->set("streak", 0);
    return call.me()["bingo_streaks"]->get(id);
}

List drawHats(CommandCall& call, int32_t cards) {
    TypeTablePtr kinds = TypeTable::make("_streak_hats", call.definitions.rows("_streak_hats"));
    List hats;
    for (int32_t card = 0; card < cards; ++card) {
        List items;
        for (const Value& id : kinds->weightedRandom("weight")->getJsonList("items").value_or(List()))
            items.add(Map{{"id", id}, {"green_cell", 1}});
        hats.add(Map{{"green_cell", 1}, {"items", items}});
    }
    return hats;
}

const Hearing<RoundBegan> stakeLamps([](CommandCall& call, const RoundBegan& round) {
    bool counts = BingoStreaks::doesGameContributeToStreak(round.place.light(), round.place.cards);
    TabulonRowPtr streak = counts ? BingoStreaks::BingoStreaksPRow() : nullptr;
    stakeRow(call)->set("streak", streak ? streak->getInt("id") : 0);
    call.me().personal()->set(Constants::PersonalFlags::BingoStreakActiveInGame, counts ? 1 : 0);
    if (!streak) return;

    int32_t lamps = BingoStreaks::getCurrentStreak();
    streak->set("streak_pregame", lamps);
    if (lamps >= BingoStreaks::WitchHatStreak) call.reply.set("witchHatData", drawHats(call, round.place.cards));
});

constexpr int32_t superChargerSupplies = 2;

Winnings emberCards(int32_t lamps, int32_t bingos) {
    Winnings embers;
    if (lamps >= BingoStreaks::FireCardsStreak && bingos > 0)
        embers.addRule(Helpers::settingString(Constants::Settings::BingoStreakFireCardPayout), 1, bingos);
    return embers;
}

void settleLamps(CommandCall& call, const RoundOver& round, TabulonRow& streak) {
    using enum BingoStreaks::Outcome;
    auto outcome = BingoStreaks::outcomeOf(*streak.type(), round.place.cards, round.bingos, round.ballsPlayed);
    if (outcome == Nothing) return;
    streak.set("games_played_timeline", streak.getInt("games_played_timeline") + 1);
    if (outcome == LampsOut) return streak.set("current_streak", 0);
    int32_t lamps = std::min(streak.getInt("streak_pregame") + 1, BingoStreaks::stepCount(*streak.type()));
    streak.set("current_streak", lamps);
    countDeed(call, "streak_lamps");
    TabulonRowPtr best = call.me()["stats"]->getOrCreate("best_streak");
    best->set("c", std::max(best->getInt("c"), lamps));
}

const Hearing<RoundOver> settleStreak([](CommandCall& call, const RoundOver& round) {
    TabulonRowPtr streak = takeStake(call);
    if (!streak) return;
    int32_t lamps = streak->getInt("streak_pregame");
    if (lamps >= BingoStreaks::SuperChargerStreak)
        dealCapsuleSupplies(call, round, static_cast<int32_t>(superChargerSupplies * round.played));
    if (List embers = emberCards(lamps, round.bingos).tokens(); !embers.empty()) {
        round.pay(call, embers);
        if (!round.left) call.reply.set("payout_fire_cards", embers);
    }
    settleLamps(call, round, *streak);
});
}  // namespace
