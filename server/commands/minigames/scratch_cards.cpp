#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/minigames/bonus_games.hpp"
#include "server/commands/missions/deeds.hpp"

// The three cards are alike: each has the same wins in "_scratch_wins". All are paid, since nobody loses a scratch
// card.
namespace {
void dealCard(CommandCall& call, Map& offer) {
    TypeRowPtr win = TypeTable::make("_scratch_wins", call.definitions.rows("_scratch_wins"))->weightedRandom("weight");
    offer.set("scratchId", win->getInt("scratch_card"));
    offer.set("typeIds", win->getString("rewards"));
    offer.set("minigame", true);
}

const DealtGame scratchCards({
    .type = 8,
    .prizes = "scratch_rewards",
    .deed = "scratch_cards",
    .deal = dealCard,
    .canEnd = [](const Map& offer, const BonusGame::Prizes& won) { return won == BonusGame::idsIn(offer["typeIds"]); },
    .ended = [](CommandCall& call, const Map&, const BonusGame::Prizes&) { countDeed(call, "scratch_cards"); },
});
}  // namespace
