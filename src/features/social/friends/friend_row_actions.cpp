// What the buttons of ChickletFriends do.
#include <algorithm>

#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/selectable.hpp"
#include "features/clubs/showing/modal_club_card.hpp"
#include "features/social/friends/chicklet_friends.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/giving/modal_collection_quick_send.hpp"
#include "features/social/letters/modal_message_compose.hpp"
#include "features/social/people/modal_block_or_report.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/commands/social/friends.hpp"
#include "net/pipeline/server_request.hpp"
#include "services/support/support_manager.hpp"

using FriendRow = ChickletFriends;

void FriendRow::foldUp() {
    constexpr double folding = 0.2;
    object().get<CanvasGroup>()->setInteractable(false);
    tween::fadeTo(object(), 0, folding);
    tween::heightTo(object(), 0, folding).onComplete([this] { object().destroy(); });
}

void FriendRow::tapFriendPic() {
    if (_modalProfile->isSelectable()) ModalProfileV2::MakeOther(*_who);
}

void FriendRow::tapMessage() {
    ModalMessageCompose::Make(userID());
}

void FriendRow::tapGift() {
    ModalCollectionQuickSend::Make(*_who);
}

void FriendRow::tapClub() {
    if (Alliance* club = _who->alliance()) ModalClubCard::Show(club->id());
}

void FriendRow::tapSelect() {
    _modalProfile->exploreSelect(*_who);
}

// All buttons of the row rest while one of them is being answered. What that changes, the lists show by themselves.
void FriendRow::restWhileAsked() {
    constexpr const char* deeds[] = {"FriendsListAsk",      "FriendsListCancelRequest", "FriendsListReply",
                                     "FriendsListUnfriend", "FriendsListBlock2",        "FriendsListUnblock2"};
    bool asked = std::ranges::any_of(
        deeds, [this](const char* deed) { return ServerRequest::IsAsked(deed, {{"userId", userID()}}); });
    for (Selectable* button : activeStateObject()->getAllBelow<Selectable>(true)) button->setResting(asked);
}

void FriendRow::tapAddFriend() {
    FriendManager::Ask(userID(), [](bool) {});
}

void FriendRow::tapCancelRequest() {
    ServerBase::FriendsListCancelRequest(userID(), FriendManager::ExplainRefusal);
}

void FriendRow::tapReplyFriend(int32_t value) {
    constexpr int32_t blockOrReport = 3;
    if (value != blockOrReport) return ServerBase::FriendsListReply(userID(), value, FriendManager::ExplainRefusal);
    ModalBlockOrReport::Make(
        ModalBlockOrReport::Report::User, [id = userID(), name = _person.name] { blockPlayer(id, name); },
        [id = userID()] { Helpers::openReportFlow({id}); });
}

// The list may be filled anew before he has answered, since somebody else asks him.
void FriendRow::tapRemoveFriend() {
    auto remove = [id = userID()] { ServerBase::FriendsListUnfriend(id, FriendManager::ExplainRefusal); };
    ModalConfirm1::MakeParting(StringLocalized("friend_remove_confirm", {Markup::literal(_person.name)}), remove);
}

void FriendRow::doBlockAndReport(const Text& message) {
    blockPlayer(userID(), _person.name, [id = userID(), message] { ServerBase::UserReport(id, "Marigale", message); });
}

void FriendRow::tapUnblock() {
    ServerBase::FriendsListUnblock(userID(), FriendManager::ExplainRefusal);
}
