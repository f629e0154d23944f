// Achievements, VIP levels and segments: the device says when one is due, and the same rules judge it here. What an
// achievement or a level pays is told by its toast, if need be after the next start.
#include <cmath>

#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/store/purchased.hpp"
#include "sync/honours/achievement_claimer.hpp"
#include "sync/honours/vip_sync.hpp"
#include "sync/segments/segmentations_sync.hpp"

namespace {
TypeRowPtr needEarned(CommandCall& call) {
    TypeRowPtr achievement = call.needRow("achievements", "typeId");
    call.need(achievement->getZML("requires", 1, &call.me())->canAfford());
    if (int32_t group = achievement->getInt("group")) {
        TypeRowPtr next = AchievementClaimer::NextAchievementInGroup(group);
        call.need(next && achievement->getInt("group_sequence") <= next->getInt("group_sequence"));
    }
    return achievement;
}

void claimAchievement(CommandCall& call) {
    TypeRowPtr achievement = needEarned(call);
    TabulonRowPtr mine = call.me()["achievements"]->getOrCreate(achievement->id());
    call.need(!mine->getBool("claimed"));
    mine->set("claimed", 1);
    call.pay(achievement->getRaw("payout"));
}

void toastAchievement(CommandCall& call) {
    TabulonRowPtr mine = call.me()["achievements"]->getOrCreate(call.needRow("achievements", "typeId")->id());
    if (!mine->getBool("claimed")) needEarned(call);
    mine->set("toasted", 1);
}

constexpr int32_t vipPoints = 210;

// A level lasts for its "duration" after each purchase.
void keepVipLevel(CommandCall& call) {
    TypeRowPtr level = TypeSelect::Select("vips", call.me().getInt("vip_level"));
    if (!level) return;
    TabulonRowPtr mine = call.me().defaultRow();
    mine->set("vip_until", std::max(mine->getLong("vip_until"), call.now + level->getInt("duration")));
}

const Hearing<Purchased> payVipPoints([](CommandCall& call, const Purchased& purchase) {
    float rate = Helpers::settingFloat("vip_points_per_dollar", 0);
    if (rate <= 0) return;
    TabulonRowPtr points = call.me()["currencies"]->getOrCreate(vipPoints);
    points->set("amount", points->getInt("amount") +
                              static_cast<int32_t>(std::lround(rate * purchase.product->getFloat("price_usd"))));
    keepVipLevel(call);
});

void raiseVipLevel(CommandCall& call) {
    TypeRowPtr next = TypeSelect::Select("vips", call.me().getInt("vip_level") + 1);
    call.need(next && call.me()["currencies"]->getOrCreate(vipPoints)->getInt("amount") >= next->getInt("points"));
    call.me().defaultRow()->set("vip_level", next->id());
    keepVipLevel(call);
    call.pay(next->getRaw("payout"));
    TabulonRowPtr own = call.me().personal();
    if (own->getInt(VipSync::thanksDue) == 0) own->set(VipSync::thanksDue, next->id());
}

void updateSegment(CommandCall& call) {
    TypeRowPtr group = call.needRow("segmentation_groups", "segmentGroupId");
    TypeRowPtr segment = SegmentationsSync::segmentOf(group->id());
    call.need(group->getBool("active") && segment && segment->id() == call.number("segmentId"));
    call.me()["segmentation_groups"]->getOrCreate(group->id())->set("segment_id", segment->id());
}

const Command honourCommands[] = {
    {"AchievementsClaim", claimAchievement},
    {"AchievementsToasted", toastAchievement},
    {"VipLevelUp", raiseVipLevel},
    {"SegmentationsGroupUpdate", updateSegment},
};
}  // namespace
