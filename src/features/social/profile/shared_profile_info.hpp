#pragma once

#include "framework/core/mono_state_machine.hpp"

class Button;
class Image;
class Label;
class ModalProfileV2;
class ServerRequest;
class SharedAvatarRound;
class TabulonRow;
class User;

// Who somebody is, in his profile: picture, name, level, what he wears, and how he stands in today's contest. It also
// has what the player can do about himself, or about the other.
class SharedProfileInfo : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // The contest's answer has come, or can't be had: all is shown.
    Event<> setupCallback;

    void setupSelfProfile(User& who, ModalProfileV2& modalProfile);
    void setupOtherProfile(User& who, bool hasInvitesEnabled, ModalProfileV2& modalProfile);

    void tapDaubShop();
    void tapBingoBalls();

private:
    class ParentState;
    class StateMe;
    class StateOther;

    void follow(User& who, ModalProfileV2& modalProfile);
    void userUpdated();
    void showLooks();
    void showLevel();
    void invokeDailyTournamentCommand();
    void setupTournamentStat(const ServerRequest& reply);

    // Authored.
    Ref<SharedAvatarRound> _avatar;
    Ref<Label> _userName, _userLevel;
    Ref<Image> _userDauber, _userBingoBall, _userTierIcon, _userLevelFill;
    Ref<Object> _onlineBall;  // may be left out

    Ref<User> _who;
    Ref<ModalProfileV2> _modalProfile;
    bool _hasInvitesEnabled = false;
    Text _tierName;
    int32_t _shownDauber = 0, _shownBalls = 0;
    ScopedConnection _rowChanges, _slotChanges;
};
