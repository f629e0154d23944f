#include "data/types/type_select.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "server/commands/command.hpp"
#include "server/commands/contests/contest.hpp"
#include "server/commands/liveops/calendar.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/commands/passes/unclaimed.hpp"
#include "server/commands/settling.hpp"
#include "server/commands/store/goods.hpp"
#include "server/definitions/schedule.hpp"

// The seasons of the Story Pass. Its rewards are claimed like those of any track.
namespace {
// The season's frame lies at the beginning of the paid row, and its dauber at the end. Who has one gets something else,
// also when it has come to him during the season. What he has claimed stays as it is.
void chooseLooks(CommandCall& call, const TypeRow& pass) {
    TabulonRowPtr chosen = call.me()["currencies"]->getOrCreate(pass.getInt("currency"));
    RewardMilestones paid(pass.getInt("reward_milestone_premium_id"));
    for (auto [prize, step] : {std::pair{"frame", paid.milestones().front()}, {"look", &paid.getLastMilestone()}}) {
        if (paid.lastClaim() >= step->target()) continue;
        TabulonRowPtr owned = call.me()["customizations"]->get(pass.getInt(prize));
        chosen->set(prize, owned && owned->getBool("unlocked") ? 0 : pass.getInt(prize));
    }
}

// Points of missions that he has fulfilled by its end count for the old season, also when he has not claimed them, or
// when only the last day's contest fulfils them.
void beginSeason(CommandCall& call, const TypeRow& pass, TabulonRow& mine) {
    Contest::closeWhatIsOver(call);
    renewMissions(call);
    Unclaimed::payInTime(call, pass.getInt("currency"));
    int32_t paid = pass.getInt("reward_milestone_premium_id");
    bool used = Unclaimed::usesUpPass(paid);
    Unclaimed::closeTracks(call, {pass.getInt("reward_milestone_basic_id"), pass.getInt("reward_milestone_loop_id")},
                           {paid});
    call.pay(pass.getRaw("reset_ml"));
    if (used) call.pay(pass.getRaw("lock_ml"));
    Goods::reopenPass(call, mine);
    mine.set("pass_unlocked", call.me()["currencies"]->getOrCreate(pass.getInt("currency"))->getInt("pass"));
    mine.set("has_reset", 1);
}

// Before every post, so that nothing is bought for a season that has ended, or paid into it.
const Settling storySeasons("story_pass", [](CommandCall& call, Elapsed) {
    constexpr int64_t seasons = 6;
    CalendarEntry season(Timetable::current(call.definitions, seasons, call.now));
    TypeRowPtr pass = season.typeRow("bingo_pass");
    if (!pass) return;
    if (TabulonRowPtr mine = season.mine(call); !mine->getBool("has_reset")) beginSeason(call, *pass, *mine);
    chooseLooks(call, *pass);
});

// The device asks for it. By then it has begun.
const Command storyPassCommand("LiveOpsBingoPass", [](CommandCall& call) {
    TypeRowPtr pass = CalendarEntry::needRunning(call).typeRow("bingo_pass");
    call.need(pass && pass->id() == call.number("bingoPassId"));
});
}  // namespace
