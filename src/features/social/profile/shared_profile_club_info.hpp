#pragma once

#include "framework/states/mono_state_machine.hpp"

class Image;
class Label;
class ServerRequest;
class User;

// The club in somebody's profile: its name, its place this week and what it has done; or the way to find one. On the
// player's own profile it follows him when he joins or leaves a club.
class SharedProfileClubInfo : public MonoStateMachine {
    REGISTERED_CLASS
public:
    Event<> setupCallback;  // all is shown

    void setupSelfProfile(User& who);
    void setupOtherProfile(User& who, int32_t clubRank);  // 0: without a place

    void tapClub();
    void tapFindClub();

    class ParentState;
    class StateClub;
    class StateMeNoClub;
    class StateOtherNoClub;
    class StateNoReq;

private:
    void checkClub();
    void afterClubInfo(const ServerRequest& reply);
    void setNoClub();
    void showClub();
    int32_t clubId() const;

    // Authored; what is missing is not shown.
    std::vector<Text> _tiers;  // pictures for the places 1, 2, 3, to 10, to 25, and all others
    Ref<Image> _clubTierIcon;
    Ref<Label> _clubName, _clubPointsDisplay, _clubMembers, _clubBallsCalled, _completedCollections;
    Ref<Label> _clubRankDisplay;
    Ref<Object> _clubRankArea;  // holds the place; a club without one has none
    Ref<Label> _noClubText, _requirementsNotMet;

    static constexpr int32_t unknown = -1;  // the server still has to say
    Ref<User> _who;
    int32_t _clubRank = 0;
    int32_t _alliance = 0;  // the club that was last asked for
    ScopedConnection _rowChanges;
};
