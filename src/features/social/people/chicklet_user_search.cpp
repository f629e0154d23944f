#include "features/social/people/chicklet_user_search.hpp"

#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/buttons/rest_while_asked.hpp"

using FoundPlayer = ChickletUserSearch;

class FoundPlayer::ParentState : public StateOf<FoundPlayer> {};
class FoundPlayer::StateNotFriends : public ParentState {};
class FoundPlayer::StateRequested : public ParentState {};
class FoundPlayer::StateFriends : public ParentState {};
class FoundPlayer::StateOther : public ParentState {};

const ClassInfo FoundPlayer::info(
    "ChickletUserSearch", &MonoChicklet::info, makes<FoundPlayer>(),
    {field("_avatar", &FoundPlayer::_avatar), field("_buttonAddFriend", &FoundPlayer::_buttonAddFriend),
     field("_userName", &FoundPlayer::_userName), field("_recruitSearch", &FoundPlayer::_recruitSearch)},
    {method("tapUser", &FoundPlayer::tapUser), method("tapAddFriend", &FoundPlayer::tapAddFriend)});

void FoundPlayer::initialize(const Map& result) {
    _userId = Convert::text(result["userid"]);
    _userName->setTypedText(Convert::text(result["name"]));
    _who = TabulonAuthorityServer::Singleton().get<User>(_userId);
    _avatar->process(_userId);
    if (_buttonAddFriend) restWhileAsked(*_buttonAddFriend, "FriendsListAsk", {{"userId", _userId}});
    detectState();
    FriendManager::OnChange->add(this, &FoundPlayer::detectState);  // he may be asked from his profile as well
}

void FoundPlayer::detectState() {
    TabulonRowPtr relation = (*Game::Me())["friends"]->get(_userId);
    Text state = relation ? relation->getString("state") : Text("0");
    if (_recruitSearch || _userId == Game::Me()->id())
        toState<StateOther>();
    else if (state == "0")
        toState<StateNotFriends>();
    else if (state == "Pending")
        toState<StateRequested>();
    else if (state == "Friend")
        toState<StateFriends>();
    else
        toState<StateOther>();
}

void FoundPlayer::tapUser() {
    ModalProfileV2::MakeOther(*_who);
}

void FoundPlayer::tapAddFriend() {
    if (!state<StateNotFriends>() || !_buttonAddFriend->interactable()) return;
    FriendManager::Ask(_userId, [](bool) {});
}
