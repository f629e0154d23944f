#include "data/types/type_select.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "server/commands/command.hpp"
#include "server/commands/liveops/calendar.hpp"
#include "server/commands/passes/unclaimed.hpp"
#include "server/commands/settling.hpp"
#include "server/definitions/schedule.hpp"

// The seasons of the Story Pass. Its rewards are claimed like those of any track.
namespace {
// A pass that was bought since the last season is for the new one, and opens nothing of that.
bool hadPassBefore(CommandCall& call, const CalendarEntry& season) {
    constexpr int32_t idsOfATurn = 1000;
    int32_t last = 0;
    bool had = false;
    for (TabulonRow& mine : call.me()["scheduler_data"]) {
        int32_t id = mine.getInt("type");
        if (id <= last || id >= season.id()) continue;
        if (TypeSelect::Select("bingo_pass")->where("scheduler_id", "=", id % idsOfATurn)->count() == 0) continue;
        last = id;
        had = mine.getBool("pass_unlocked");
    }
    return had;
}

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

const Settling chooseLooksAgain("story_pass", [](CommandCall& call, Elapsed) {
    constexpr int64_t seasons = 6;
    CalendarEntry season(Timetable::current(call.definitions, seasons, call.now));
    TypeRowPtr pass = season.typeRow("bingo_pass");
    if (pass && season.mine(call)->getBool("has_reset")) chooseLooks(call, *pass);
});

// Once for each season. A pass that was bought for it before the device has asked stays open.
void beginSeason(CommandCall& call) {
    CalendarEntry season = CalendarEntry::needRunning(call);
    TypeRowPtr pass = season.typeRow("bingo_pass");
    call.need(pass && pass->id() == call.number("bingoPassId"));
    TabulonRowPtr mine = season.mine(call);
    if (mine->getBool("has_reset")) return;

    std::vector<int32_t> tracks{pass->getInt("reward_milestone_basic_id"), pass->getInt("reward_milestone_loop_id")};
    int32_t paidTrack = pass->getInt("reward_milestone_premium_id");
    if (hadPassBefore(call, season)) tracks.push_back(paidTrack);
    Unclaimed::layByRewardsOf(call, tracks);
    for (int32_t track : {tracks[0], tracks[1], paidTrack})
        call.me()["reward_milestones"]->getOrCreate(track)->set("last_claim", 0);
    call.pay(pass->getRaw("reset_ml"));
    chooseLooks(call, *pass);
    if (!mine->getBool("pass_unlocked")) call.pay(pass->getRaw("lock_ml"));
    mine->set("has_reset", 1);
}

const Command storyPassCommand("LiveOpsBingoPass", beginSeason);
}  // namespace
