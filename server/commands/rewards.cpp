#include "base/text/characters.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/levels.hpp"
#include "server/definitions/schedule.hpp"

// What players buy, earn and unlock.
namespace {
// By as many levels as his experience pays for.
void levelUp(CommandCall& call) {
    const int32_t before = std::max(1, call.me().getInt("level"));
    int32_t level = before;
    TabulonMLPtr earned = TabulonML::Make(List());
    for (; TypeSelect::Select("levels", level + 1); ++level) {
        TypeRowPtr left = TypeSelect::Select("levels", level);
        if (!call.charge(left->getRaw("cost_ml"))) break;
        earned->merge(left->getZML("payout"));
    }
    call.need(level > before);
    call.me().defaultRow()->set("level", level);
    call.reward(earned->asArray());
    call.reply.set("new_level", level);
    for (int32_t reached = before + 1; reached <= level; ++reached) announce(call, LevelReached{reached});
}

void chanceDropsPull(CommandCall& call) {
    TypeRowPtr group = call.needRow("chance_drop_groups", "chanceDropGroup");
    if (!call.charge(group->getRaw("cost"))) return call.refuse();
    call.reward(group->getRaw("payout"));
}

// However he has typed or copied it.
void bonusCode(CommandCall& call) {
    constexpr int expired = -3, usedUp = -4, claimed = -5;
    std::string written = Characters::upper(Strings::trim(call.text("code")));
    for (auto& [id, row] : call.definitions.rows("_bonus_codes")) {
        if (Characters::upper(row["code"].text()) != written) continue;
        if (!row["until"].none() && Timetable::dayOf(row["until"]) < call.today()) return call.refuse(expired);
        if (call.me()["_codes"]->getKey(id)) return call.refuse(claimed);
        int64_t uses = call.store.objects.count("_codes", id);
        if (!row["uses"].none() && uses >= row["uses"].integer()) return call.refuse(usedUp);
        call.me()["_codes"]->getOrCreateKey(id)->set("time", call.now);
        return call.reward(row["payout"]);
    }
    call.refuse();
}

// Only what the player has can lose its "new".
void craftingItemSeen(CommandCall& call) {
    Value ids = Json::read(call.text("craftingItemIds"));
    if (!ids.ifList()) return call.refuse();
    for (const Value& id : *ids.ifList())
        if (TabulonRowPtr mine = call.me()["crafting_items"]->get(id)) mine->set("seen", 1);
}

void featureUnlocked(CommandCall& call) {
    TypeRowPtr feature = call.needRow("feature_unlocks", "featureUnlockId");
    call.need(feature->getInt("active") == 1 && feature->getZML("req_ml", 1, &call.me())->canAfford());
    call.me()["feature_unlocks"]->getOrCreate(feature->id())->set("unlocked", 1);
}

const Command rewardCommands[] = {
    {"LevelUp2", levelUp},
    {"ChanceDropsPull", chanceDropsPull},
    {"BonusCode", bonusCode},
    {"FeatureUnlocksSetFeatureUnlocked", featureUnlocked},
    {"CraftingItemSeen", craftingItemSeen},
};
}  // namespace
