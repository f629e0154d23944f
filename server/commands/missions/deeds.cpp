#include "server/commands/missions/deeds.hpp"

#include <algorithm>

#include "data/ml/leaves/cell.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/inventory/conversions.hpp"
#include "server/commands/levels.hpp"
#include "server/commands/round/happenings.hpp"

// The deeds that other features announce anyway.
namespace {
void countPart(CommandCall& call, const RoundOver& round) {
    const std::pair<const char*, int64_t> deeds[] = {
        {"daub_numbers", round.daubs},
        {"call_bingos", round.bingos},
        {"full_cards", round.blackouts},
        {"daub_chests", round.chests},
        {"find_club_balls", round.clubBalls},
        {"puzzle_pieces", round.puzzlePieces},
        {"event_items", round.eventItems},
        {"earn_ink", round.ink},
        {"score_points", round.points},
        {"xp", round.xp},
        {"corner_bingos", round.deeds.cornerBingos},
        {"diagonal_bingos", round.deeds.diagonalBingos},
        {"instant_wins", round.deeds.instantWins},
        {"double_bingo_cards", round.deeds.doubleBingoCards},
        {"daub_column_b", round.deeds.daubsB},
        {"daub_column_o", round.deeds.daubsO},
        {"take_prizes", round.deeds.prizes},
    };
    for (auto [deed, times] : deeds) countDeed(call, deed, times);
}

// What he has done in a round that he has not ended counts, but the round does not.
const Hearing<RoundOver> countRound([](CommandCall& call, const RoundOver& round) {
    countPart(call, round);
    if (round.left) return;
    constexpr int32_t lanternlight = 3, eventRooms = 13;
    const RoundPlace& place = round.place;
    const std::pair<const char*, int64_t> deeds[] = {
        {"play_rounds", 1},
        {"play_cards", place.cards},
        {"four_card_rounds", place.cards == 4},
        {"story_rounds", place.story() != 0},
        {"event_rounds", place.group->id() == eventRooms},
        {"bright_rounds", place.light() >= lanternlight},
        {"no_missed_numbers", round.noMissedNumber},
        {"no_wrong_daubs", round.noWrongDaub},
    };
    for (auto [deed, times] : deeds) countDeed(call, deed, times);
    if (place.story()) countDeedOnceFor(call, "different_stories", place.story());
});

// Whatever has paid them.
const Hearing<Paid> countGains([](CommandCall& call, const Paid& paid) {
    constexpr std::pair<const char*, const char*> currencies[] = {
        {"14", "pink_tickets"}, {"201", "pass_points"}, {"202", "salon_points"}};
    for (const TabulonMLPtr& token : paid.rule->tokens()) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        if (!cell || cell->column() != "amount") continue;
        auto amount = static_cast<int64_t>(cell->target());
        if (cell->rowSet() == "crafting_items") countDeed(call, "collect_supplies", amount);
        for (auto [currency, deed] : currencies)
            if (cell->rowSet() == "currencies" && cell->rowKey() == currency) countDeed(call, deed, amount);
    }
});

const Hearing<Converted> countBoxes([](CommandCall& call, const Converted& converted) {
    constexpr int32_t supplyBoxes = 14400;
    if (converted.group == supplyBoxes) countDeed(call, "open_boxes", converted.times);
});

const Hearing<PowerUpUsed> countPowerUp([](CommandCall& call, const PowerUpUsed&) {
    countDeed(call, "use_power_ups");
});
const Hearing<LevelReached> countLevel([](CommandCall& call, const LevelReached&) { countDeed(call, "gain_levels"); });
}  // namespace
