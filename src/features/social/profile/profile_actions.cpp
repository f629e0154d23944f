// What the buttons of SharedProfileInfo do.
#include "common/format/durations.hpp"
#include "common/game/screens.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/collections/looks/modal_customization_info.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/giving/modal_collection_quick_send.hpp"
#include "features/social/letters/modal_message_compose.hpp"
#include "features/social/names/own_name.hpp"
#include "features/social/peer/p2p_listener.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "features/social/profile/shared_profile_info.hpp"
#include "features/social/records/modal_profile_records.hpp"
#include "features/social/records/modal_profile_trophies.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/realtime/socket_manager.hpp"
#include "services/support/support_manager.hpp"

using ProfileInfo = SharedProfileInfo;

void ProfileInfo::tapRecords() {
    ModalProfileRecords::Make(_who.get(),
                              isMe() ? ModalProfileRecords::Compare::No : ModalProfileRecords::Compare::Yes);
}

void ProfileInfo::tapTrophies() {
    ModalProfileTrophies::Make(*_who);
}

void ProfileInfo::tapInfoRank() {
    if (_sealComes->activeSelf()) return;
    const char* key = _tierName.empty() ? isMe() ? "profile_no_seal_me" : "profile_no_seal"
                      : isMe()          ? "profile_seal_me"
                                        : "profile_seal";
    ModalMessage::Make(StringLocalized(key, {Markup::literal(_who->name()), _tierName}));
}

void ProfileInfo::tapInfoLevel() {
    ModalMessage::Make(StringLocalized("profile_level", {Markup::literal(_who->name()), _who->getLevel()}));
}

// One's own lead to the others. Of somebody's the player learns how to get the same. In a round they only show.
void ProfileInfo::tapLook(int32_t slot) {
    TypeRowPtr look = Customizations::getCustomization(slot, _who.get());
    if (!look || Game::inRound()) return;
    if (isMe())
        _modalProfile->viewCollection({{"profile_tab", 1}, {"collections_tab", slot - 1}});
    else
        ModalCustomizationInfo::Make(look, *Game::Me());
}

void ProfileInfo::tapDaubShop() {
    tapLook(ModalProfileV2::CollectionsSlotDaubers);
}

void ProfileInfo::tapBingoBalls() {
    tapLook(ModalProfileV2::CollectionsSlotBingoBalls);
}

void ProfileInfo::tapEditName() {
    if (isMe()) OwnName::edit(*this);
}

void ProfileInfo::tapEditAvatar() {
    ModalConfirm1::Make(StringLocalized("profile_upload"), Action(whileAlive(this, [this] { _avatar->doAvatar(); })));
}

void ProfileInfo::tapFriendRequest() {
    auto doAddFriend = whileAlive(this, [this] {
        FriendManager::Ask(_who->id(), [who = _who](bool asked) {
            if (!asked) return;
            TabulonRowPtr relation = (*Game::Me())["friends"]->get(who->id());
            bool both = relation && relation->getString("state") == "Friend";
            ModalMessage::Make(both ? StringLocalized("accepted_your_friend_request", {Markup::literal(who->name())})
                                    : StringLocalized("friend_request_sent"));
        });
    });
    ModalConfirm1::Make(StringLocalized("friend_request_confirm"), Action(doAddFriend));
}

void ProfileInfo::tapRecruit() {
    auto sendInvite = [guest = _who] {
        ServerBase::AlliancesInvite(*guest, [who = guest->id()](const ServerRequest& reply) {
            if (reply.wasSuccessful()) P2PListener::Tell(who, P2PListener::Message);  // an invitation is a letter
            tellWhetherInvited(who, reply);
        });
    };
    ModalConfirm1::Make(StringLocalized("club_invite_confirm", {Markup::literal(_who->name())}), Action(sendInvite));
}

void ProfileInfo::tellWhetherInvited(const Text& who, const ServerRequest& reply) {
    constexpr int tooSoon = -7, tooMany = -8, clubTakesNobody = -9;
    if (reply.wasSuccessful()) return ModalMessage::Make(StringLocalized("club_invite_sent"));
    if (reply.code() != tooSoon)
        return explainRefusal(reply, {{tooMany, "club_invite_limit"}, {clubTakesNobody, "club_takes_nobody"}},
                              "club_invite_failed", {Helpers::settingInt(Constants::Settings::ClubInviteLimit)});

    // Without the row of an earlier invitation it is the whole time.
    Alliance* club = Game::Me()->alliance();
    TabulonRowPtr invite = club ? (*club)["invites"]->get(who) : nullptr;
    int64_t sent = invite ? invite->getLong("send_time") : ServerTime::Now();
    auto left =
        static_cast<double>(Helpers::settingInt(Constants::Settings::ClubInviteInterval) + sent - ServerTime::Now());
    ModalMessage::Make(StringLocalized("club_invite_wait", {Helpers::TimeToHuman(left)}));
}

void ProfileInfo::tapMessage() {
    ModalMessageCompose::Make(_who->id());
}

void ProfileInfo::tapGift() {
    ModalCollectionQuickSend::Make(*_who);
}

void ProfileInfo::tapBlock() {
    blockOrReport(ModalBlockOrReport::Report::User);
}

void ProfileInfo::tapReportAndBlock() {
    blockOrReport(ModalBlockOrReport::Report::Message);
}

void ProfileInfo::blockOrReport(ModalBlockOrReport::Report what) {
    ModalBlockOrReport::Make(what, whileAlive(this, [this] { doBlock(); }),
                             [id = _who->id()] { Helpers::openReportFlow({id}); });
}

// The profile stays until the player has read that it is done: whoever opened it, such as the chat, may come back then.
void ProfileInfo::doBlock() {
    blockPlayer(_who->id(), _who->name(), [profile = _modalProfile] {
        if (profile) profile->close();
    });
}
