#pragma once

#include "base/life/found.hpp"
#include "common/localization/text_localized.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class ServerRequest;
class SharedAvatarRound;
class User;

// A member in the list of his club, or somebody whom it has invited: who it is, when he was last here, how many balls
// he has called this week, and what the player may do about him.
class ChickletAllianceInfo : public MonoChicklet {
    REGISTERED_CLASS
public:
    void initData(const Kept<TabulonRow>& row) override;  // of a club's "members" or "invites"
    void setRank(int32_t rank);
    void determinePermissions();

    void tapName();  // his profile
    void tapPicFrame() { tapName(); }
    void tapPromote();
    void tapDemote();
    void tapKick();
    void tapCancel();  // takes the invitation back

private:
    // The looks, by rank from 1 on, and that of somebody invited.
    class StateMember;
    class StateSeniorMember;
    class StateLeader;
    class StateSeniorLeader;
    class StatePending;

    void showMember();
    void showInvited();
    void showName();
    void showWho();
    int32_t userId() const;
    int32_t myRight(std::string_view column) const;
    bool changesPlaces(int32_t rank) const;  // with the player, who gives him his own
    // Once he has said yes. The list may have been filled anew by then, since somebody has come or gone.
    Action rankChange(int32_t rank, bool swaps);
    void remove();  // from the list

    // Authored.
    TextLocalized _textMemberOffline, _textMemberOnline, _textMemberBallsCalled;
    Ref<Object> _promoteButton, _demoteButton, _kickButton, _cancelInvite;
    Ref<Object> _daubberHolder, _clubBalls, _onlineStatus, _active, _inActive;
    Ref<Object> _isMe;  // lights the player's own row
    Ref<Image> _daubberIcon;
    Ref<SharedAvatarRound> _avatar;
    Ref<Label> _name, _rankName;
    TextLocalized _kickPlayerConfirm, _promotePlayerConfirm, _promotePlayerWarning, _promotePlayerCannotUndo;
    TextLocalized _demotePlayerConfirm, _cancelClubInvite;

    Kept<TabulonRow> _tabulonRow;
    Text _id;
    Ref<User> _who;
    int32_t _rank = 0;
    TypeRowPtr _myUserRank;  // of "alliance_ranks"
    ScopedConnection _following;
};
