// What those do who lead a club. Each deed asks for its own right, which comes with the rank.
#include <algorithm>

#include "common/rules/reply_codes.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/clubs/people/club_words.hpp"
#include "server/commands/command.hpp"
#include "server/regulars/regulars.hpp"

namespace {
// Of the four only what is sent and differs is a change.
void updateInfo(CommandCall& call) {
    constexpr int rude = -5, taken = -6;
    Club club = Club::need(call);
    Alliance& rows = club.rows();
    auto differs = [&](const char* parameter, const Text& present, const char* right) {
        if (!call.parameters.has(parameter) || call.text(parameter) == present) return false;
        call.need(club.allows(right));
        return true;
    };
    if (differs("name", rows.name(), "edit_name"))
        rows.defaultRow()->set("name", ClubWords::needName(call, {.taken = taken, .rude = rude}));
    if (differs("description", rows.description(), "edit_news"))
        rows.defaultRow()->set("description",
                               ClubWords::needText(call, "description", "alliance_desc_public_max", rude));
    if (differs("descriptionPrivate", rows.descriptionPrivate(), "edit_description")) {
        // Words that were long on their way do not undo what somebody else has written since.
        call.need(call.now >= rows.descriptionPrivateTimestamp(), ReplyCode::settled);
        TabulonRowPtr own = rows.personal();
        own->set("description_private",
                 ClubWords::needText(call, "descriptionPrivate", "alliance_desc_private_max", rude));
        own->set("description_private_author", call.player());
        own->set("description_private_timestamp", call.now);
        call.me().personal()->set("alliance_news_seen", call.now);
    }
    int64_t rules = call.number("joinRules");
    if (call.parameters.has("joinRules") && rules != rows.joinRules()) {
        call.need(club.allows("edit_join_rules") && ClubWords::isRule(rules));
        rows.defaultRow()->set("join_rules", rules);
    }
    club.wakeMembers();
}

void updateMinLevel(CommandCall& call) {
    Club club = Club::need(call);
    call.need(club.allows("edit_min_level") && ClubWords::isLevel(call.number("minLevel")));
    club.rows().defaultRow()->set("min_level", call.number("minLevel"));
    club.wakeMembers();
}

void resetPasscode(CommandCall& call) {
    Club club = Club::need(call);
    call.need(club.allows("reset_passcode") && club.rows().joinRules() == Club::ByInvitation);
    club.renewPasscode();
}

TabulonRowPtr needOther(CommandCall& call, const Club& club) {
    TabulonRowPtr member = club.member(std::to_string(call.number("userid")));
    call.need(member != nullptr, ReplyCode::settled);
    call.need(member->getString("userid") != call.me().id());
    return member;
}

bool isTaken(const Club& club, int32_t rank) {
    TypeRowPtr type = TypeSelect::Select("alliance_ranks", rank);
    auto holders = club.members().where("rank", "=", rank)->count();
    return type && type->getInt("max_count") >= 0 && std::cmp_greater_equal(holders, type->getInt("max_count"));
}

// One step up or down. Who raises somebody to his own rank, when no more may hold it, changes places with him. Regulars
// would never give it back.
void setRank(CommandCall& call) {
    Club club = Club::need(call);
    TabulonRowPtr member = needOther(call, club);
    int32_t before = member->getInt("rank");
    int64_t rank = call.number("allianceRank");
    call.need(rank != before, ReplyCode::settled);
    bool up = rank == before + 1 && before < club.right("can_promote_to");
    bool down = rank == before - 1 && before >= 2 && before <= club.right("can_demote_at");
    call.need(up || down);
    if (up && isTaken(club, before + 1)) {
        TabulonRowPtr own = club.member(call.me().id());
        call.need(own->getInt("rank") == rank && !Regular::find(member->getLong("userid")));
        club.setRank(*own, before);
    }
    club.setRank(*member, static_cast<int32_t>(rank));
}

void kick(CommandCall& call) {
    Club club = Club::need(call);
    TabulonRowPtr member = needOther(call, club);
    call.need(member->getInt("rank") <= club.right("can_demote_at"));
    club.leave(member->getString("userid"), ClubEvent::Kicked);
}

const Command leadingCommands[] = {
    {"AlliancesUpdateInfo", updateInfo},
    {"AlliancesUpdateMinLevel", updateMinLevel},
    {"AlliancesPasscodeReset", resetPasscode},
    {"AlliancesSetRank", setRank},
    {"AlliancesKick", kick},
};
}  // namespace
