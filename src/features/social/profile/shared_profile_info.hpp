#pragma once

#include "common/localization/string_localized.hpp"
#include "features/social/people/modal_block_or_report.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class Image;
class Label;
class ModalProfileV2;
class ServerRequest;
class SharedAvatarRound;
class TabulonRow;
class User;

// Who somebody is, in his profile: picture, name, level, what he wears, and what he has reached in today's contest. It
// also has what the player can do about himself, or about the other.
class SharedProfileInfo : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void setupSelfProfile(User& who, ModalProfileV2& modalProfile);
    void setupOtherProfile(User& who, bool hasInvitesEnabled, ModalProfileV2& modalProfile);

    // What he is and has.
    void tapRecords();
    void tapTrophies();
    void tapInfoRank();
    void tapInfoLevel();
    void tapDaubShop();
    void tapBingoBalls();

    // The player himself.
    void tapEditName();
    void tapEditAvatar();

    // Somebody else.
    void tapFriendRequest();
    void tapRecruit();
    void tapBlock();
    void tapReportAndBlock();  // when it is about what he has written
    void tapMessage();
    void tapGift();

private:
    class ParentState;
    class StateMe;
    class StateOther;

    void follow(User& who, ModalProfileV2& modalProfile);
    void userUpdated();
    void showLooks();
    void fillLevel();
    void tapLook(int32_t slot);
    void displayButtons();
    bool mayRecruit() const;
    bool isMe() const;
    void invokeDailyTournamentCommand();
    void setupTournamentStat(const ServerRequest& reply);
    static void tellWhetherInvited(const Text& who, const ServerRequest& reply);
    void blockOrReport(ModalBlockOrReport::Report what);
    void doBlock();

    // Authored.
    Ref<SharedAvatarRound> _avatar;
    Ref<Label> _userName;
    std::vector<Ref<Label>> _userLevel;
    Ref<Image> _userDauber, _userBingoBall, _userTierIcon, _userLevelFill;
    Ref<Label> _userTier;
    Ref<Object> _sealComes;             // until the server has said which
    Ref<Label> _patron;                 // his own VIP level, while it lasts
    Ref<Object> _onlineBall, _regular;  // here now; played by the game
    Ref<Object> _buttonEditAvatar, _addFriendButton, _messageButton, _giftButton;
    Ref<Button> _recruitButton, _blockButton;

    Ref<User> _who;
    Ref<ModalProfileV2> _modalProfile;
    bool _hasInvitesEnabled = false;
    Text _tierName;
    int32_t _shownDauber = 0, _shownBalls = 0;
    ScopedConnection _rowChanges, _slotChanges;
};
