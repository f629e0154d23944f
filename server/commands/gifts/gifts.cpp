#include "server/commands/gifts/gifts.hpp"

#include <algorithm>
#include <array>
#include <map>

#include "base/value/convert.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "features/gifts/daily/daily_gift.hpp"
#include "server/commands/command.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/commands/passes/unclaimed.hpp"
#include "server/commands/settling.hpp"
#include "server/commands/store/goods.hpp"
#include "server/definitions/schedule.hpp"
#include "sync/rewards/login_reward_groups.hpp"

// Gifts that come again. The player has one row for each group, under the group's id. A group with a "thread" runs with
// that thread of the calendar and gives each of its rewards once, unless it "repeats"; one that is "sold" runs while it
// is paid for; all others run for ever.
namespace {
constexpr int64_t aDay = 86400, never = -1;

// The first after that id, or -1.
int32_t rewardAfter(const TypeRow& group, int32_t id) {
    for (TypeRow& reward : TypeSelect::Select("login_rewards"))
        if (reward.getInt("group_id") == group.getInt("payout_group") && reward.id() > id) return reward.id();
    return -1;
}

// What follows one that he has had, or -1 when that was the last.
int32_t rewardFollowing(const TypeRow& group, int32_t id) {
    int32_t next = rewardAfter(group, id);
    bool comesAgain = !group.hasColumn("thread") || group.getBool("repeats");
    return next < 0 && comesAgain ? rewardAfter(group, 0) : next;
}

void setNextReward(TabulonRow& mine, int32_t reward, int64_t time) {
    mine.set("next_reward_id", reward);
    mine.set("next_claim_id", reward);
    mine.set("next_claim_time", time);
    mine.set("claimed", reward < 0 ? 1 : 0);
}

// As much of each thing as the more generous of two rules pays.
List theBetterOf(const Value& one, const Value& other) {
    const std::array rules{TabulonML::Make(one)->asArray(), TabulonML::Make(other)->asArray()};
    std::map<std::pair<Text, Text>, Value> most;
    for (const Value& rule : rules)
        for (const Value& token : *rule.ifList()) {
            Value& known = most[{token["rowSet"].text(), token["rowKey"].text()}];
            if (known.none() || Convert::number(known["target"]) < Convert::number(token["target"])) known = token;
        }
    List best;
    for (auto& [thing, token] : most) best.add(token);
    return best;
}

// What is paid for by the day brings at least what it did when he bought it.
Value payoutOf(const TypeRow& reward, const TabulonRow& mine) {
    const Value today = reward.getRaw("payout");
    const Text promised = Goods::promisedIn(mine);
    return promised.empty() || promised == Convert::text(today) ? today : theBetterOf(today, promised);
}

// The next one may have been taken out of the table since.
void passOverWhatIsGone(TabulonRow& mine) {
    TypeRowPtr group = LoginRewardGroups::TypeOf(mine);
    int32_t next = mine.getInt("next_reward_id");
    if (group && next > 0 && !TypeSelect::Select("login_rewards", next))
        setNextReward(mine, rewardFollowing(*group, next), mine.getLong("next_claim_time"));
}

void beginSeries(TabulonRow& mine, const TypeRow& group, int64_t start, int64_t end, int64_t firstClaim) {
    mine.set("type_id", group.id());
    mine.set("start_time", start);
    mine.set("end_time", end);
    mine.set("pass_step", group.getInt("sold"));
    setNextReward(mine, rewardAfter(group, 0), firstClaim);
}

void syncGifts(CommandCall& call) {
    for (TypeRow& group : TypeSelect::Select("login_reward_groups")) {
        if (group.getBool("sold") || !LoginRewardGroups::IsActive(group.id())) continue;
        TabulonRowPtr mine = call.me()["login_reward_groups_2"]->getOrCreate(group.id());
        if (!group.hasColumn("thread")) {
            if (!mine->getBool("type_id")) beginSeries(*mine, group, 0, never, call.today() * aDay);
            continue;
        }
        Value turn = Timetable::current(call.definitions, group.getInt("thread"), call.now);
        if (turn.none() || turn["id"].integer() == mine->getLong("scheduler_id")) continue;
        int64_t start = turn["start_time"].integer();
        beginSeries(*mine, group, start, turn["end_time"].integer(), start);
        mine->set("scheduler_id", turn["id"]);
        call.me()["scheduler_data"]->getOrCreate(turn["id"])->set("has_reset", 1);
    }
}

Value giftOfLevel(CommandCall& call) {
    int32_t tokens = DailyGift::amountsAt(call.me().getInt("level")).total;
    return Helpers::CreatePayoutZML("currencies", Constants::Currencies::BingoTokenId, "+=", tokens)->asArray();
}

// What comes once each day of a thread is collected after the Daily Gift, and belongs to the day of that gift when
// midnight passes in between.
int64_t dayOf(CommandCall& call, const TypeRow& group, const TabulonRow& mine) {
    constexpr int32_t dailyGift = 8;
    int64_t midnight = call.today() * aDay;
    bool missed = group.hasColumn("thread") && !group.getBool("repeats") && mine.getLong("next_claim_time") < midnight;
    TabulonRowPtr gift = missed ? call.me()["login_reward_groups_2"]->get(dailyGift) : nullptr;
    return gift && gift->getLong("next_claim_time") == midnight ? call.today() - 1 : call.today();
}

// Each day without a "cooldown". One of whole days ends at midnight: who looks in earlier next week than this has the
// gift, too.
int64_t timeOfTheNext(CommandCall& call, const TypeRow& group, const TabulonRow& mine) {
    int64_t cooldown = group.getInt("cooldown");
    if (cooldown == 0) return (dayOf(call, group, mine) + 1) * aDay;
    return (cooldown % aDay == 0 ? call.today() * aDay : call.now) + cooldown;
}

void claimGift(CommandCall& call) {
    syncGifts(call);
    TabulonRowPtr mine = call.me()["login_reward_groups_2"]->get(call.number("row_id"));
    call.need(mine != nullptr, LoginRewardGroups::UnknownGroup);
    LoginRewardGroups::ClaimStatus status = LoginRewardGroups::StatusOf(*mine);
    call.need(status == LoginRewardGroups::Sent, status);
    call.need(call.now != mine->getLong("end_time"), LoginRewardGroups::NotRunning);  // that second is the next day's
    TypeRowPtr group = LoginRewardGroups::TypeOf(*mine);
    TypeRowPtr reward = TypeSelect::Select("login_rewards", mine->getInt("next_reward_id"));
    call.need(reward && LoginRewardGroups::Claimable(*mine));

    int32_t gifts = group->getBool("sold") ? LoginRewardGroups::UnclaimedDays(*mine) : 1;
    setNextReward(*mine, rewardFollowing(*group, reward->id()), timeOfTheNext(call, *group, *mine));

    if (reward->getBool("by_level"))
        call.reward(giftOfLevel(call));
    else
        call.reward(Unclaimed::sumOf(payoutOf(*reward, *mine), gifts)->asArray());
    call.reply.set("reward_id", reward->id());
    if (reward->getBool("by_level")) countDeed(call, "daily_rewards");
}

const Command giftCommands[] = {
    {"LoginRewardsGroupSync", syncGifts},
    {"LoginRewardsGroupClaim2", claimGift},
};
}  // namespace

namespace {
// Those that are sold and have days left.
std::vector<TabulonRowPtr> boughtGifts(CommandCall& call) {
    std::vector<TabulonRowPtr> bought;
    for (TabulonRow& row : call.me()["login_reward_groups_2"])
        if (row.getBool("pass_step") && row.getLong("end_time") > call.now) bought.push_back(row.shared_from_this());
    return bought;
}

// What he has not fetched by the end waits for him all the same.
const Settling keepGifts("gifts", [](CommandCall& call, Elapsed) {
    for (TabulonRow& row : call.me()["login_reward_groups_2"]) {
        passOverWhatIsGone(row);
        if (!row.getBool("pass_step") || row.getLong("end_time") > call.now) continue;
        int32_t missed = LoginRewardGroups::UnclaimedDays(row);
        TypeRowPtr reward = missed > 0 ? TypeSelect::Select("login_rewards", row.getInt("next_reward_id")) : nullptr;
        if (!reward) continue;
        Unclaimed::layBy(call, *Unclaimed::sumOf(payoutOf(*reward, row), missed));
        row.set("next_claim_time", row.getLong("end_time"));
    }
});

void postpone(TabulonRow& mine, int64_t seconds) {
    for (const char* column : {"start_time", "end_time", "next_claim_time"})
        mine.set(column, mine.getLong(column) + seconds);
}
}  // namespace

// Each day that is paid for brings one gift of what it was bought as, the first at once. Only one group runs at a time:
// another, a different tier of the same pass, begins when it is over.
void extendGifts(CommandCall& call, int32_t group, int64_t days) {
    TabulonRowPtr mine = call.me()["login_reward_groups_2"]->getOrCreate(group);
    std::vector<TabulonRowPtr> bought = boughtGifts(call);
    if (std::ranges::count(bought, mine) == 0) {
        int64_t start = call.today() * aDay;
        for (const TabulonRowPtr& other : bought) start = std::max(start, other->getLong("end_time"));
        beginSeries(*mine, *TypeSelect::Select("login_reward_groups", group), start, start, start);
        mine->set("payout", "");
    }
    if (TypeRowPtr reward = TypeSelect::Select("login_rewards", mine->getInt("next_reward_id")))
        mine->set("payout", Convert::text(payoutOf(*reward, *mine)));
    for (const TabulonRowPtr& other : bought)
        if (other->getLong("start_time") >= mine->getLong("end_time")) postpone(*other, days * aDay);
    mine->set("end_time", mine->getLong("end_time") + days * aDay);
}

void beginBoughtGifts(CommandCall& call) {
    std::vector<TabulonRowPtr> bought = boughtGifts(call);
    int64_t wait = INT64_MAX;
    for (const TabulonRowPtr& each : bought) wait = std::min(wait, each->getLong("start_time") - call.today() * aDay);
    for (const TabulonRowPtr& each : bought)
        if (wait > 0) postpone(*each, -wait);
}

void putOffGift(CommandCall& call, int32_t group) {
    syncGifts(call);
    call.me()["login_reward_groups_2"]->getOrCreate(group)->set("next_claim_time", (call.today() + 1) * aDay);
}
