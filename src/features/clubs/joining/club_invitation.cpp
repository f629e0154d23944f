#include "features/clubs/joining/club_invitation.hpp"

#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/text/rich_text.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/commands/social/clubs.hpp"

namespace {
// Expired, already in it, gone, too low a level, and full have words of their own.
void afterFollowing(const ServerRequest& reply) {
    if (reply.wasSuccessful()) return Helpers::OpenClub();
    bool known = (reply.code() <= -4 && reply.code() >= -7) || reply.code() == -9;
    ModalMessage::Make(StringLocalized(known ? Text("club_accept_invite_fail_" + std::to_string(-reply.code()))
                                             : Text("join_club_fail")));
}
}  // namespace

void followClubInvitation(int32_t clubId, const Text& clubName) {
    Alliance* own = Game::Me()->alliance();
    if (own && own->id() == Text(std::to_string(clubId))) return Helpers::OpenClub();
    StringLocalized question = own ? StringLocalized("club_switch_confirm", {Markup::literal(own->name().view())})
                                   : StringLocalized("club_take_chair", {Markup::literal(clubName.view())});
    ModalConfirm1::Make(question,
                        Action([clubId] { ServerBase::AlliancesGlobalInviteAccept(clubId, afterFollowing); }));
}
