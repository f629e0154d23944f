/*
 * Works out from the player's rows and the server's clock which tier of the Lantern Pass to offer
 * him and which pass is running. offeredTier() and running() both walk the one table of tiers.
 * Neither keeps a result, so each call sees the rows and the clock as they are then, and a pass
 * can end between two calls.
 */
#include "features/passes/enchanted/lantern_pass.hpp"

#include "common/localization/string_localized.hpp"
#include "common/settings/constants_passes.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_time.hpp"

namespace LanternPass {
namespace {
using namespace Constants::EnchantedPass;
constexpr int32_t day = 86400;
// The lowest tier comes first: offeredTier() keeps the last unlocked one that it meets, so this
// order decides what is sold.
constexpr Tier tiers[] = {
    {9, MegaLoginRewardId, ShopItemMegaSevenDays, ShopItemMegaFourteenDays, ShopItemMegaThirtyDays},
    {10, EpicLoginRewardId, ShopItemEpicSevenDays, ShopItemEpicFourteenDays, ShopItemEpicThirtyDays},
    {11, LegendaryLoginRewardId, ShopItemLegendarySevenDays, ShopItemLegendaryFourteenDays,
     ShopItemLegendaryThirtyDays},
};
}  // namespace

TabulonMLPtr Tier::dailyReward() const {
    TypeRowPtr reward = TypeSelect::Select("login_rewards", loginRewardId);
    if (!reward) throw GameError("a tier of the Lantern Pass has no row in \"login_rewards\"");
    return reward->getZML("payout");
}

const Tier& offeredTier() {
    const Tier* offered = tiers;
    for (const Tier& tier : tiers)
        if (TabulonRowPtr unlock = (*Game::Me())["feature_unlocks"]->get(tier.featureUnlockId);
            unlock && unlock->getBool("unlocked"))
            offered = &tier;
    return *offered;
}

int32_t Running::daysRemaining() const {
    return std::max(endTime - ServerTime::Now(), 0) / day;
}

// With 7 days from start to end and 4 whole days left this gives 7 - 4, day 3.
Text Running::currentDay() const {
    return StringLocalized("modal_enchanted_pass_days", {(endTime - startTime) / day - daysRemaining()}).value();
}

std::optional<Running> running() {
    TabulonRowSet* passes = Game::Me() ? Game::Me()->getRowSet("login_reward_groups_2") : nullptr;
    std::optional<Running> found;
    int32_t end = 0;
    for (const Tier& tier : tiers) {
        TabulonRowPtr row = passes ? passes->where("type_id", "=", tier.loginRewardId)->first() : nullptr;
        if (!row || row->getInt("end_time") <= ServerTime::Now()) continue;
        // A pass that has yet to begin counts towards the end too: with 7 days running and 14 to
        // follow, the days of both remain.
        end = std::max(end, row->getInt("end_time"));
        if (!found && row->getInt("start_time") <= ServerTime::Now())
            found = Running{row, &tier, row->getInt("start_time"), 0};
    }
    if (found) found->endTime = end;
    return found;
}
}  // namespace LanternPass

bool Helpers::IsEnchantedPassReadyToRenew() {
    std::optional<LanternPass::Running> pass = LanternPass::running();
    return !pass || pass->endTime - ServerTime::Now() < 4 * LanternPass::day;
}
