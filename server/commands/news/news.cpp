#include "base/value/convert.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "server/commands/command.hpp"
#include "server/commands/liveops/calendar.hpp"

// The presents of the news, and of the dialogs that announce something new. Each is paid once.
namespace {
void newsPayout(CommandCall& call) {
    CalendarEntry article = CalendarEntry::needRunning(call, "scheduler_id");
    const Value& payout = article.data()["payout"];
    call.need(article.category() == "news" && !payout.none());
    call.need(call.me().getInt("level") >= Convert::integer32(article.data()["min_level"]).value_or(0));
    TabulonRowPtr mine = article.mine(call);
    call.need(mine->getInt("has_paid") == 0);
    mine->set("has_paid", 1);
    call.reward(payout);
}

// A setting holds the present, since the dialog shows it. Only those that "_launch_rewards" names are any.
void payLaunchReward(CommandCall& call, int64_t settingId) {
    const Value& reward = call.definitions.rows("_launch_rewards")[std::to_string(settingId)];
    call.need(!reward.none());
    TypeRowPtr setting = TypeSelect::Select("settings", settingId);
    call.need(setting && TabulonML::Make(reward["req_ml"], 1, &call.me())->canAfford());
    TabulonRowPtr mine = call.me()["launch_rewards"]->getOrCreate(settingId);
    call.need(mine->getInt("claimed") == 0);
    mine->set("claimed", 1);
    call.reward(setting->getRaw("value"));
}

const Command newsCommands[] = {
    {"NewsPayout", newsPayout},
    {"LaunchModalRewardClaim", [](CommandCall& call) { payLaunchReward(call, call.number("rewardId")); }},
    {"ProgressionLaunchRewards",
     [](CommandCall& call) {
         constexpr int64_t withTheBooks = 575;
         payLaunchReward(call, withTheBooks);
     }},
};
}  // namespace
