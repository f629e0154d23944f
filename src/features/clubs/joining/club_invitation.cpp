#include "features/clubs/joining/club_invitation.hpp"

#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/text/rich_text.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/commands/connection.hpp"
#include "net/commands/social/clubs.hpp"

namespace {
Text ownClub() {
    Alliance* club = Game::Me()->alliance();
    return club ? club->id() : Text();
}
}  // namespace

void explainLostInvitation(const ServerRequest& reply) {
    if (opensLater(Constants::FeatureUnlocks::ClubsId)) return;
    constexpr int expired = -4, alreadyIn = -5, clubGone = -6, levelTooLow = -7, clubFull = -9;
    explainRefusal(reply,
                   {{expired, "club_accept_invite_fail_4"},
                    {alreadyIn, "club_accept_invite_fail_5"},
                    {clubGone, "club_accept_invite_fail_6"},
                    {levelTooLow, "club_accept_invite_fail_7"},
                    {clubFull, "club_accept_invite_fail_9"}},
                   "join_club_fail");
}

bool isOpenToAll(Alliance& club) {
    constexpr int32_t open = 0;
    return club.joinRules() == open;
}

bool takesGuests(Alliance& club) {
    constexpr int32_t closed = 2;
    return club.joinRules() != closed && std::cmp_less(club.people().size(), Helpers::settingInt("alliance_size", 0));
}

void warnOfLeaving(StringLocalized& question) {
    constexpr int32_t newcomer = 1;
    Alliance* own = Game::Me()->alliance();
    if (!own) return;
    auto add = [&](const StringLocalized& warning) { question.appendString(" " + warning.value().string()); };
    if (own->endsWithMe()) return add(StringLocalized("club_leave_last"));
    if (!isOpenToAll(*own)) add(StringLocalized("club_leave_door"));
    if (own->rank() > newcomer)
        add(StringLocalized("club_leave_rank", {TypeSelect::Select("alliance_ranks", newcomer)->getString("name")}));
}

void followClubInvitation(int32_t clubId, const Text& clubName) {
    Alliance* own = Game::Me()->alliance();
    if (own && own->id() == Text(std::to_string(clubId))) return Helpers::OpenClub();
    StringLocalized question = own ? StringLocalized("club_switch_confirm", {Markup::literal(own->name().view())})
                                   : StringLocalized("club_take_chair", {Markup::literal(clubName.view())});
    warnOfLeaving(question);
    Action accept = [clubId, clubName, leaving = ownClub()] {
        Action stopWaiting = WaitingVeil::cover();
        // The server may still be founding his own club, and would close it again.
        ServerBase::EmptyRequest([=](const ServerRequest&) {
            if (ownClub() != leaving) {
                stopWaiting();
                return followClubInvitation(clubId, clubName);
            }
            ServerBase::AlliancesGlobalInviteAccept(clubId, [stopWaiting](const ServerRequest& reply) {
                stopWaiting();
                reply.wasSuccessful() ? Helpers::OpenClub() : explainLostInvitation(reply);
            });
        });
    };
    own ? ModalConfirm1::MakeParting(question, accept) : ModalConfirm1::Make(question, accept);
}
