#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/liveops/calendar.hpp"

// The seasons of the Story Pass. Its rewards are claimed like those of any track.
namespace {
// Once for each season. A pass that was bought for it before the device has asked stays open.
void beginSeason(CommandCall& call) {
    CalendarEntry season = CalendarEntry::needRunning(call);
    TypeRowPtr pass = season.typeRow("bingo_pass");
    call.need(pass && pass->id() == call.number("bingoPassId"));
    TabulonRowPtr mine = season.mine(call);
    if (mine->getBool("has_reset")) return;

    for (const char* track : {"reward_milestone_basic_id", "reward_milestone_premium_id", "reward_milestone_loop_id"})
        call.me()["reward_milestones"]->getOrCreate(pass->getInt(track))->set("last_claim", 0);
    call.pay(pass->getRaw("reset_ml"));
    if (!mine->getBool("pass_unlocked")) call.pay(pass->getRaw("lock_ml"));
    mine->set("has_reset", 1);
}

const Command storyPassCommands[] = {
    {"LiveOpsBingoPass", beginSeason},
    {"LiveOpsEducationSeen",
     [](CommandCall& call) { CalendarEntry::needRunning(call).mine(call)->set("has_seen", 1); }},
};
}  // namespace
