#include "features/gifts/daily/daily_gift.hpp"

#include <algorithm>
#include <cmath>

#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "sync/honours/vip_sync.hpp"

namespace {
int32_t ofLevel(int32_t level) {
    TypeTablePtr levels = TypeSelect::Select("levels");
    TypeRowPtr row = levels->row(std::clamp(level, 1, levels->last()->id()));
    return static_cast<int32_t>(std::nearbyint(row->getZML("login_reward")->targetHuman()));
}
}  // namespace

DailyGift::Amounts DailyGift::amountsAt(int32_t level) {
    constexpr int32_t vipPerk = 1;
    auto percentMore = static_cast<int32_t>(VipSync::getPerkImpact(vipPerk).value_or(0));
    float multiplier = TypeSelect::Select("economy", 1)->getFloat("daily_reward_multiplier");
    auto multiplied = [=](int32_t amount) { return static_cast<int32_t>(multiplier * static_cast<float>(amount)); };
    return {multiplied(ofLevel(level)) * (100 + percentMore) / 100, multiplied(ofLevel(1))};
}

int32_t DailyGift::growth(int32_t from, int32_t to) {
    return amountsAt(to).total - amountsAt(from).total;
}

int32_t DailyGift::secondsLeft() {
    return User::getDailyRewardListener() ? User::dailyRewardCoolDown() : -1;
}
