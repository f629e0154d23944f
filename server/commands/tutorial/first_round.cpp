// A newcomer's first round is planned: its room names the plan, and the room in which he goes on afterwards. Tilde
// waits for him with each ball.
#include "common/settings/constants.hpp"
#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/round/happenings.hpp"
#include "server/commands/round/winnings.hpp"

namespace {
void setPatience(CommandCall& call, int rounds) {
    call.me()["currencies"]->getOrCreate(Constants::Currencies::TutorialRoundId)->set("amount", rounds);
}

const Hearing<RoundBegan> planFirstRound([](CommandCall& call, const RoundBegan& round) {
    const TypeRow& room = *round.place.room;
    if (room.getInt("plan") == 0) return;
    call.me().personal()->set("next_rigged_id", room.getInt("plan"));
    call.me().personal()->set("last_bingo_room", room.getInt("next_room"));
    setPatience(call, 1);
});

// One that he has left must not make his next round a planned one as well.
const Hearing<RoundOver> dropPlan([](CommandCall& call, const RoundOver& round) {
    if (!round.left || round.place.room->getInt("plan") == 0) return;
    call.me().personal()->set("next_rigged_id", 0);
    setPatience(call, 0);
});
}  // namespace
