#include "server/commands/missions/deeds.hpp"

#include <algorithm>

#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/levels.hpp"
#include "server/commands/round/happenings.hpp"

// The deeds that other features announce anyway.
namespace {
const Hearing<RoundEnded> countRound([](CommandCall& call, const RoundEnded& round) {
    constexpr int32_t lanternlight = 3;
    const RoundPlace& place = round.place;
    const std::pair<const char*, int64_t> deeds[] = {
        {"play_rounds", 1},
        {"play_cards", place.cards},
        {"four_card_rounds", place.cards == 4},
        {place.story() ? "story_rounds" : "event_rounds", 1},
        {"bright_rounds", place.light() >= lanternlight},
        {"daub_numbers", round.daubs},
        {"no_missed_numbers", round.daubs > 0 && round.daubsMissed == 0},
        {"no_wrong_daubs", round.noWrongDaub},
        {"corner_bingos", round.cornerBingos},
        {"call_bingos", round.bingos},
        {"double_bingo_cards", std::ranges::count_if(round.bingosPerCard, [](int32_t bingos) { return bingos >= 2; })},
        {"full_cards", round.blackouts},
        {"take_prizes", round.prizes},
        {"daub_chests", round.chests},
        {"find_club_balls", round.clubBalls},
        {"puzzle_pieces", round.puzzlePieces},
        {"event_items", round.eventItems},
        {"earn_ink", round.ink},
        {"score_points", round.points},
        {"xp", round.xp},
    };
    for (auto [deed, times] : deeds) countDeed(call, deed, times);
});

const Hearing<PowerUpUsed> countPowerUp([](CommandCall& call, const PowerUpUsed&) {
    countDeed(call, "use_power_ups");
});
const Hearing<LevelReached> countLevel([](CommandCall& call, const LevelReached&) { countDeed(call, "gain_levels"); });
}  // namespace
