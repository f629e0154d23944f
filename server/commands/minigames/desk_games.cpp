#include <algorithm>

#include "common/base/chance.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/minigames/bonus_games.hpp"
#include "server/commands/missions/deeds.hpp"

// Pairs, Forest Post and the potion kitchen: what they are played for. How they went only the device knows; here it is
// told apart what can have happened.
namespace {
using Ids = BonusGame::Prizes;
constexpr int32_t memoryGame = 1, forestGame = 2, potionGame = 3;

// So many different rows of a table, in any order; with a column only those that have this number there.
void draw(Ids& prizes, std::string_view table, size_t count, std::string_view column = {}, int32_t number = 0) {
    Ids rows;
    for (TypeRow& row : TypeSelect::Select(table))
        if (column.empty() || row.getInt(column) == number) rows.push_back(row.id());
    Helpers::Shuffle(rows);
    rows.resize(std::min(rows.size(), count));
    prizes.insert(prizes.end(), rows.begin(), rows.end());
}

// Pairs: each of four prizes lies under two cards. Those that were found are won, in any order.
constexpr size_t pairs = 4;

void dealPairs(CommandCall&, Map& offer) {
    Ids prizes;
    draw(prizes, "mini_game_memory", pairs);
    offer.set("payout", BonusGame::list(prizes));
    offer.set("payout_id", "");
}

bool canFind(const Map& offer, const Ids& won) {
    Ids left = BonusGame::idsIn(offer["payout"]);
    return std::ranges::all_of(won, [&](int32_t prize) {
        auto at = std::ranges::find(left, prize);
        if (at == left.end()) return false;
        left.erase(at);
        return true;
    });
}

void countPairs(CommandCall& call, const Map&, const Ids& won) {
    countDeed(call, "find_pairs", static_cast<int64_t>(won.size()));
    if (won.size() == pairs) countDeed(call, "find_all_pairs");
}

// The forest: three prizes in each of three tiers, the nearest first. Whoever picks in a tier has passed the gate of
// the one before.
constexpr size_t tiers = 3, cardsInTier = 3;

void dealForest(CommandCall&, Map& offer) {
    Ids prizes;
    for (int32_t tier = 1; tier <= static_cast<int32_t>(tiers); ++tier)
        draw(prizes, "mini_game_casino", cardsInTier, "tier", tier);
    offer.set("payout", BonusGame::list(prizes));
    offer.set("payout_id", "");
}

bool canPick(const Map& offer, const Ids& won) {
    Ids cards = BonusGame::idsIn(offer["payout"]);
    if (won.empty() || won.size() > tiers || cards.size() != tiers * cardsInTier) return false;
    for (size_t tier = 0; tier < won.size(); ++tier) {
        auto first = cards.begin() + static_cast<std::ptrdiff_t>(tier * cardsInTier);
        if (std::find(first, first + cardsInTier, won[tier]) == first + cardsInTier) return false;
    }
    return true;
}

void countGates(CommandCall& call, const Map&, const Ids& won) {
    countDeed(call, "pass_gates", static_cast<int64_t>(won.size()) - 1);
    if (won.size() == tiers) countDeed(call, "through_the_wood");
}

// The kitchen: one prize for each round, paid for those that were finished.
constexpr size_t potionRounds = 3;

void dealPotions(CommandCall&, Map& offer) {
    Ids prizes;
    for (int32_t round = 1; round <= static_cast<int32_t>(potionRounds); ++round)
        draw(prizes, "mini_game_potions", 1, "round", round);
    offer.set("payout", "");
    offer.set("payout_id", BonusGame::list(prizes));
}

bool canBrew(const Map& offer, const Ids& won) {
    Ids rounds = BonusGame::idsIn(offer["payout_id"]);
    return won.size() <= rounds.size() && std::equal(won.begin(), won.end(), rounds.begin());
}

constexpr int64_t potionsOfRound[potionRounds] = {3, 5, 8};

void countPotions(CommandCall& call, const Map&, const Ids& won) {
    for (size_t round = 0; round < won.size(); ++round) countDeed(call, "repeat_potions", potionsOfRound[round]);
    if (won.size() == potionRounds) countDeed(call, "eight_in_order");
}

void countLastPotions(CommandCall& call, const Ids& won, int64_t repeated) {
    if (won.size() < potionRounds)
        countDeed(call, "repeat_potions", std::min(repeated, potionsOfRound[won.size()] - 1));
}

const DealtGame dealt[] = {
    DealtGame({memoryGame, "mini_game_memory", "find_pairs", dealPairs, canFind, countPairs}),
    DealtGame({forestGame, "mini_game_casino", "pass_gates", dealForest, canPick, countGates}),
    DealtGame(
        {potionGame, "mini_game_potions", "repeat_potions", dealPotions, canBrew, countPotions, countLastPotions}),
};
}  // namespace
