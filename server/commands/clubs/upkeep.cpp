// Any member's device may ask for a club's ranks to be put in order. Whom that concerns is judged here.
#include "data/types/type_select.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/command.hpp"
#include "server/commands/others.hpp"
#include "server/commands/settling.hpp"
#include "server/regulars/regulars.hpp"
#include "sync/club/club_upkeep.hpp"

namespace {
void kickIdle(CommandCall& call) {
    Club club = Club::need(call);
    Value named = call.json("userIds");
    call.need(named.ifList() != nullptr);
    for (const TabulonRowPtr& member : ClubUpkeep::toKick(club.rows(), call.now)) {
        Text id = member->getString("userid");
        if (std::ranges::count(*named.ifList(), Value(id)) > 0) club.leave(id, ClubEvent::StayedAway);
    }
}

// A month away costs one rank, however often the others look in meanwhile.
void demoteIdle(CommandCall& call) {
    Club club = Club::need(call);
    for (const TabulonRowPtr& member : ClubUpkeep::toDemote(club.rows(), call.now)) {
        int32_t rank = member->getInt("rank");
        int32_t mayBeAway = TypeSelect::Select("alliance_ranks", rank)->getInt("idle_demote");
        if (call.now <= member->getLong("rank_time") + mayBeAway) continue;
        club.setRank(*member, std::max(1, rank - 1));
        if (rank == Club::host) club.write(member->getString("userid"), Club::hostRelieved);
    }
}

void promoteByTime(CommandCall& call) {
    Club club = Club::need(call);
    for (const TabulonRowPtr& member : ClubUpkeep::toPromote(club.rows(), call.now))
        club.setRank(*member, member->getInt("rank") + 1);
}

const Command upkeepCommands[] = {
    {"AlliancesSync",
     [](CommandCall& call) {
         Club club = Club::need(call);
         for (TabulonRow& member : &club.members()) tellAbout(call, member.getString("userid").string());
         for (TabulonRow& guest : &club.invitations()) tellAbout(call, guest.getString("id").string());
         tellAbout(call, std::to_string(club.rows().descriptionPrivateAuthor()));  // of the news; he may have left
         call.whole.push_back({"alliance", std::to_string(club.id())});
     }},
    {"AlliancesKickAuto", kickIdle},
    {"AlliancesIdleDemote", demoteIdle},
    {"AlliancesFillMinRanks", [](CommandCall& call) { Club::need(call).fillRanks(); }},
    {"AlliancesTimedAutoPromote", promoteByTime},
};

// To the minute, so that not every post changes the club.
const Settling noteActivity("club_activity", [](CommandCall& call, Elapsed) {
    TabulonObject* club = call.world.club();
    TabulonRowPtr member = club ? (*club)["members"]->get(call.me().id()) : nullptr;
    if (member && call.now >= member->getLong("last_active") + 60) member->set("last_active", call.now);
});
}  // namespace
