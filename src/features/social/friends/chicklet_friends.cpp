#include "features/social/friends/chicklet_friends.hpp"

#include "common/content/content_slot.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/rules/gift_rules.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "features/collections/displays/show_look.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "net/pipeline/server_request.hpp"

using FriendRow = ChickletFriends;

class FriendRow::StateNotFriends : public MonoState {};
class FriendRow::StatePending : public MonoState {};
class FriendRow::StateAsked : public MonoState {};
class FriendRow::StateFriends : public MonoState {};
class FriendRow::StateBlocked : public MonoState {};
class FriendRow::StateSelectable : public MonoState {};

const ClassInfo FriendRow::info(
    "ChickletFriends", &MonoChicklet::info, makes<FriendRow>(),
    {field("_messageButtons", &FriendRow::_messageButtons), field("_giftButtons", &FriendRow::_giftButtons),
     field("_buttonBlock", &FriendRow::_buttonBlock), field("_buttonRemove", &FriendRow::_buttonRemove),
     field("_buttonBefriend", &FriendRow::_buttonBefriend), field("_clubDisplay", &FriendRow::_clubDisplay),
     field("_onlineBall", &FriendRow::_onlineBall), field("_daubHolder", &FriendRow::_daubHolder),
     field("_levelStar", &FriendRow::_levelStar), field("_asksMe", &FriendRow::_asksMe),
     field("_relation", &FriendRow::_relation), field("_clubName", &FriendRow::_clubName),
     field("_userNameTextDisplay", &FriendRow::_userNameTextDisplay),
     field("_userLevelDisplay", &FriendRow::_userLevelDisplay), field("_daubIcon", &FriendRow::_daubIcon),
     field("_bingoBallIcon", &FriendRow::_bingoBallIcon), field("_avatar", &FriendRow::_avatar)},
    {method("tapFriendPic", &FriendRow::tapFriendPic), method("tapMessage", &FriendRow::tapMessage),
     method("tapGift", &FriendRow::tapGift), method("tapSelect", &FriendRow::tapSelect),
     method("tapClub", &FriendRow::tapClub), method("tapAddFriend", &FriendRow::tapAddFriend),
     method("tapCancelRequest", &FriendRow::tapCancelRequest), method("tapReplyFriend", &FriendRow::tapReplyFriend),
     method("tapRemoveFriend", &FriendRow::tapRemoveFriend), method("tapUnblock", &FriendRow::tapUnblock),
     method("doBlockAndReport", &FriendRow::doBlockAndReport)});

void FriendRow::initialize(const KnownPlayer& person, ModalProfileV2& modalProfile) {
    _person = person;
    _modalProfile = &modalProfile;
    _who = TabulonAuthorityServer::Singleton().get<User>(person.userId);

    _avatar->process(person.userId);
    _userNameTextDisplay->setTypedText(person.name);
    _userLevelDisplay->setText(std::to_string(person.level));
    _onlineBall->setActive(person.plays);
    showRelation();
    showClub();
    showLooks();
    showControls();
    _asking = ServerRequest::OnAskedChange->add(this, &FriendRow::restWhileAsked);
    restWhileAsked();
}

bool FriendRow::accountDeleted() const {
    return _who->getInt("account_deleted") == 1;
}

// Before he answers somebody, he reads whether the game plays him.
void FriendRow::showRelation() {
    bool regularAsks = _person.state == "Asked" && _who->getInt("regular") == 1;
    const char* relation = regularAsks                   ? "friend_state_regular"
                           : _person.state == "Alliance" ? "friend_state_club"
                           : _person.state == "Facebook" ? "friend_state_network"
                           : _person.state == "Friend"   ? "friend_state_friend"
                                                         : nullptr;
    _relation->object().setActive(relation);
    if (relation) _relation->setText(StringLocalized(relation).value());
}

void FriendRow::showClub() {
    Alliance* club = accountDeleted() ? nullptr : _who->alliance();
    bool known = club && club->defaultRow();
    _clubDisplay->setActive(known);
    if (known) _clubName->setTypedText(club->name());
}

void FriendRow::showLooks() {
    TypeRowPtr dauber = _who->getActiveDaubber();
    TypeRowPtr balls = Customizations::getCustomization(ModalProfileV2::CollectionsSlotBingoBalls, _who.get());
    if (dauber) Helpers::SetContent(_daubIcon.get(), dauber->getString("sprite"));
    if (balls) Helpers::showLook(balls, *_bingoBallIcon, *_who);
}

void FriendRow::showControls() {
    bool canWrite = Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::MessagesId) && !accountDeleted() &&
                    _who->getLevel() >= Helpers::settingInt("friend_chicklet_level_req", 0);
    for (const auto& button : _messageButtons) button->setActive(canWrite);
    for (const auto& button : _giftButtons) button->setActive(canWrite && GiftRules::areClose(*_who));
    for (const auto& shown : {_levelStar, _buttonBlock, _daubHolder}) shown->setActive(!accountDeleted());
    // Only the network can part its friends, who can become friends in the game too.
    _buttonRemove->setActive(_person.state != "Facebook");
    _buttonBefriend->setActive(_person.state == "Facebook" && !accountDeleted());

    bool choosing = _modalProfile->mode() == ModalProfileV2::Mode::Select;
    _asksMe->setActive(_person.state == "Asked" && !choosing);
    if (choosing)
        toState<StateSelectable>();
    else if (_person.state == "Pending")
        toState<StatePending>();
    else if (_person.state == "Asked")
        toState<StateAsked>();
    else if (_person.state == "Blocked")
        toState<StateBlocked>();
    else if (_person.state == "Alliance")
        toState<StateNotFriends>();
    else
        toState<StateFriends>();
}
