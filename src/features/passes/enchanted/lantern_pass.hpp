#pragma once

#include <optional>

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"

// The Lantern Pass pays at once and then each day, for 7, 14 or 30 days. It has three tiers, which open with the
// brighter lights; one that runs is the player's row in "login_reward_groups_2".
namespace LanternPass {
struct Tier {
    int32_t featureUnlockId, loginRewardId, sevenDays, fourteenDays, thirtyDays;  // the last three in "shop_items"
    TabulonMLPtr dailyReward() const;
};
const Tier& offeredTier();  // the highest that he has unlocked, else the lowest

// Several follow one another: the one that has begun gives the gift, and the last the end.
struct Running {
    TabulonRowPtr row;
    const Tier* tier;
    int32_t startTime, endTime;

    int32_t daysRemaining() const;  // whole ones
    Text currentDay() const;        // "Day 3"
};
std::optional<Running> running();
}  // namespace LanternPass

namespace Helpers {
// Whether the player's Lantern Pass has ended, or ends within four days.
bool IsEnchantedPassReadyToRenew();
}  // namespace Helpers
