#include "server/commands/postgame/supplies.hpp"

#include "base/time/random.hpp"
#include "common/base/conversions.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/decorating/tree/open_room.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/round/happenings.hpp"

namespace {
// Each supply as often as the open room takes more of it than he has.
std::vector<int32_t> lackingSupplies(CommandCall& call) {
    std::vector<int32_t> lacking;
    for (auto [id, amount] : OpenRoom::takes()) {
        TabulonRowPtr stock = call.me()["crafting_items"]->get(id);
        lacking.insert(lacking.end(), static_cast<size_t>(std::max(amount - (stock ? stock->getInt("amount") : 0), 0)),
                       id);
    }
    return lacking;
}

int32_t takeAny(std::vector<int32_t>& ids) {
    if (ids.empty()) throw GameError("there is no supply of a rarity that has a weight");
    auto chosen = ids.begin() + Random::current().integer(0, std::ssize(ids));
    int32_t id = *chosen;
    ids.erase(chosen);
    return id;
}

const Hearing<RoundOver> dealRoundsSupplies([](CommandCall& call, const RoundOver& round) {
    constexpr int32_t forEveryRound = 2;
    if (!Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::RoomsId)) return;
    dealCapsuleSupplies(call, round,
                        (static_cast<int32_t>(forEveryRound * round.played) + round.bingos / 2) *
                            round.place.rules->getInt("capsule_multiplier") * (round.doublePayout ? 2 : 1));
});
}  // namespace

List drawSupplies(CommandCall& call, int32_t count, int32_t boxes) {
    TypeTablePtr rarities = TypeTable::make("_supply_rarities", call.definitions.rows("_supply_rarities"));
    std::vector<int32_t> lacking = lackingSupplies(call);
    auto next = [&](bool wanted) {
        if (wanted && !lacking.empty()) return takeAny(lacking);
        int32_t rarity = rarities->weightedRandom("weight")->id();
        std::vector<int32_t> ofRarity;
        for (TypeRow& supply : TypeSelect::Select("crafting_items"))
            if (supply.getInt("rarity") == rarity) ofRarity.push_back(supply.id());
        return takeAny(ofRarity);
    };
    List tokens;
    for (int32_t drawn = 0; drawn < count * boxes; ++drawn) {
        bool wanted = drawn % count % 2 == 0;
        tokens.add(Helpers::CreatePayoutZML("crafting_items", next(wanted), "+=", 1)->tokens().front()->asArray());
    }
    return tokens;
}

void dealCapsuleSupplies(CommandCall& call, const RoundOver& round, int32_t count) {
    if (count <= 0) return;
    List supplies = drawSupplies(call, count);
    round.pay(call, supplies);
    if (round.left) return;
    if (const List* earlier = call.reply["capsule_supplies"].ifList())
        for (const Value& token : *earlier) supplies.add(token);
    call.reply.set("capsule_supplies", supplies);
}
