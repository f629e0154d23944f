/*
 * Lets a player without a club join an existing one, after checking his level, the club's rules
 * and its free chairs in that order.
 */
#include "server/commands/clubs/club.hpp"
#include "server/commands/command.hpp"

namespace {
void joinClub(CommandCall& call) {
    constexpr int32_t open = 0, byInvitation = 1;
    constexpr int levelTooLow = -7, noChair = -9;
    std::optional<Club> club = Club::find(call, call.number("allianceId"));
    call.need(club && !Club::mine(call));
    call.need(club->highEnough(call.me()), levelTooLow);
    int32_t rules = club->rows().joinRules();
    Text passcode = club->rows().passcode();
    // A club without a passcode would otherwise match a request that sends none.
    bool knowsIt = !passcode.empty() && passcode == call.text("passcode");
    call.need(rules == open || (rules == byInvitation && knowsIt));
    call.need(!club->full(), noChair);
    club->join(call.me());
}

const Command joiningCommands[] = {{"AlliancesJoin", joinClub}};
}  // namespace
