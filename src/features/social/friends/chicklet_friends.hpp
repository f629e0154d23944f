#pragma once

#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;
class ModalProfileV2;
class SharedAvatarRound;
class User;

// Somebody whom the player knows, as the lists of his profile show him.
struct KnownPlayer {
    Text userId, name;
    Text state;  // as a FriendRecord's, or "Blocked"
    int32_t level = 0;
    bool plays = false;  // just now
    Text club = {};      // its name
    Text looks = {};     // whatever he wears, to see whether it has changed

    bool operator==(const KnownPlayer&) const = default;
};

// One row of these lists: who it is, what he wears, and what can be done about him, which depends on how the two stand.
// The lists follow when that changes.
class ChickletFriends : public MonoChicklet {
    REGISTERED_CLASS
public:
    void initialize(const KnownPlayer& person, ModalProfileV2& modalProfile);
    const Text& userID() const { return _person.userId; }
    void foldUp();  // and goes

    void tapFriendPic();
    void tapMessage();
    void tapGift();
    void tapSelect();
    void tapClub();
    void tapAddFriend();
    void tapCancelRequest();
    void tapReplyFriend(int32_t value);  // 1 yes, 2 no, 3 to block or report him
    void tapRemoveFriend();
    void tapUnblock();
    void doBlockAndReport(const Text& message);  // asks first

private:
    class StateNotFriends;
    class StatePending;
    class StateAsked;
    class StateFriends;
    class StateBlocked;
    class StateSelectable;

    void showLooks();
    void showRelation();
    void showClub();
    void showControls();
    bool accountDeleted() const;

    void restWhileAsked();

    // Authored.
    std::vector<Ref<Object>> _messageButtons, _giftButtons;
    Ref<Object> _buttonBlock, _buttonRemove, _buttonBefriend, _clubDisplay;
    Ref<Object> _onlineBall, _daubHolder, _levelStar;
    Ref<Object> _asksMe;  // lights the row up
    Ref<Label> _relation, _clubName, _userNameTextDisplay, _userLevelDisplay;
    Ref<Image> _daubIcon, _bingoBallIcon;
    Ref<SharedAvatarRound> _avatar;

    Ref<ModalProfileV2> _modalProfile;
    Ref<User> _who;
    KnownPlayer _person;
    ScopedConnection _asking;
};
