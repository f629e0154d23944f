// Invitations, to one or to everybody, and what members and others hear of a club.
#include "base/value/json.hpp"
#include "common/rules/reply_codes.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/letters/letters.hpp"
#include "server/commands/others.hpp"

namespace {
constexpr int expired = -4, takesNobody = -9;

Club needRecruiter(CommandCall& call) {
    Club club = Club::need(call);
    call.need(club.allows("can_recruit"));
    call.need(club.rows().joinRules() != Club::Closed && !club.full(), takesNobody);
    return club;
}

void invite(CommandCall& call) {
    constexpr int tooSoon = -7, tooMany = -8;
    Club club = needRecruiter(call);
    User& guest = call.needPlayer("whoId");
    call.need(!club.member(guest.id()) && !guest.personal()->getBool("enabled_club_invites"));
    call.need(!areApart(call.me(), guest));
    call.need(call.now >= club.lastInvited(guest) + Helpers::settingInt(Constants::Settings::ClubInviteInterval),
              tooSoon);
    call.need(club.invitations().get(guest.id()) ||
                  std::cmp_less(club.invitations().count(), Helpers::settingInt(Constants::Settings::ClubInviteLimit)),
              tooMany);
    club.invite(guest);
    sendLetter(call, guest,
               {.sender = call.player(),
                .text = Letter::clubInvitation,
                .metadata = {{"type", "allianceInvite"}, {"alliance", club.id()}}});
}

void cancel(CommandCall& call) {
    Club club = Club::need(call);
    TabulonRowPtr invitation = club.invitations().get(call.number("userid"));
    call.need(club.allows("can_recruit"));
    call.need(invitation != nullptr, ReplyCode::settled);
    club.withdraw(*invitation);
}

// Whoever is in another club leaves it.
void follow(CommandCall& call, int64_t id, const std::function<bool(Club&)>& holds) {
    constexpr int alreadyIn = -5, gone = -6, levelTooLow = -7;
    std::optional<Club> club = Club::find(call, id);
    call.need(club.has_value(), gone);
    call.need(!club->member(call.me().id()), alreadyIn);
    call.need(holds(*club) && club->rows().joinRules() != Club::Closed, expired);
    call.need(club->highEnough(call.me()), levelTooLow);
    call.need(!club->full(), takesNobody);
    club->join(call.me());
}

// 0 for any other letter.
int64_t clubOf(const TabulonRow& letter) {
    bool invites = letter.getInt("p2p") == 0 && letter.getInt("body") == Letter::clubInvitation;
    return invites ? Json::read(letter.getString("metadata").view())["alliance"].integer() : 0;
}

void followLetter(CommandCall& call) {
    TabulonRowPtr letter = call.me()["messages"]->get(call.number("messageId"));
    call.need(letter && clubOf(*letter) != 0, expired);
    follow(call, clubOf(*letter), [&](Club& club) { return club.invitations().get(call.me().id()) != nullptr; });
}

// A club has only so many invitations open, and may ask somebody else.
const Hearing<LetterThrownAway> decline([](CommandCall& call, const LetterThrownAway& thrown) {
    std::optional<Club> club = Club::find(call, clubOf(thrown.letter));
    TabulonRowPtr invitation = club ? club->invitations().get(call.me().id()) : nullptr;
    if (invitation) club->withdraw(*invitation);
});

void inviteEverybody(CommandCall& call) {
    Club club = needRecruiter(call);
    call.need(call.now >= club.everybodyUntil(), ReplyCode::settled);
    club.inviteEverybody();
}

void followInviteToEverybody(CommandCall& call) {
    follow(call, call.number("allianceId"),
           [&](Club& club) { return club.shelf() || (call.now < club.everybodyUntil() && !club.keepsOut(call.me())); });
}

void seeNews(CommandCall& call) {
    call.me().personal()->set("alliance_news_seen", Club::need(call).rows().descriptionPrivateTimestamp());
}

// With its members' pictures.
void viewClub(CommandCall& call) {
    std::optional<Club> club = Club::find(call, call.number("clubId"));
    call.need(club.has_value());
    for (TabulonRow& member : &club->members()) tellAbout(call, member.getString("userid").string());
    tellAboutClub(call, {"alliance", std::to_string(club->id())});
}

const Command invitingCommands[] = {
    {"AlliancesInvite", invite},
    {"AlliancesInviteCancel", cancel},
    {"AlliancesInviteAccept", followLetter},
    {"AlliancesGlobalInvite", inviteEverybody},
    {"AlliancesGlobalInviteAccept", followInviteToEverybody},
    {"AlliancesSeenNews", seeNews},
    {"ClubQuickView", viewClub},
};
}  // namespace
