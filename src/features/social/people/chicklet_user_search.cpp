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

using Found = ChickletUserSearch;

class Found::ParentState : public StateOf<Found> {};
class Found::StateNotFriends : public ParentState {};
class Found::StateRequested : public ParentState {};
class Found::StateFriends : public ParentState {};
class Found::StateOther : public ParentState {};

const ClassInfo Found::info("ChickletUserSearch", &MonoChicklet::info, makes<Found>(),
                            {field("_avatar", &Found::_avatar), field("_buttonAddFriend", &Found::_buttonAddFriend),
                             field("_userName", &Found::_userName), field("_recruitSearch", &Found::_recruitSearch)},
                            {method("tapUser", &Found::tapUser), method("tapAddFriend", &Found::tapAddFriend)});

void Found::initialize(const Map& result) {
    _userId = Convert::text(result["userid"]);
    _userName->setTypedText(Convert::text(result["name"]));
    _who = TabulonAuthorityServer::Singleton().get<User>(_userId);
    _avatar->process(_userId);
    detectState();
}

void Found::detectState() {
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

void Found::tapUser() {
    ModalProfileV2::MakeOther(*_who);
}

void Found::tapAddFriend() {
    if (!state<StateNotFriends>() || !_buttonAddFriend->interactable()) return;
    _buttonAddFriend->setInteractable(false);
    FriendManager::Ask(_userId, whileAlive(this, [this](bool asked) {
                           if (asked) toState<StateRequested>();
                       }));
}
