#pragma once

#include "framework/lists/mono_chicklet.hpp"

class Label;
class MonoStateMachine;
class SharedAvatarRound;
class TabulonRow;

// One member on a club's card: picture, name and the badge of his rank. A tap opens his profile.
class ChickletClubQuickView : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const TabulonRow& member);  // of a club's row set "members"
    void tapMe();

    // The badges, by rank from 1 on.
    class StateMember;
    class StateSeniorMember;
    class StateLeader;
    class StateSeniorLeader;

private:
    // Authored.
    Ref<MonoStateMachine> _rankStateMachine;
    Ref<Label> _name;
    Ref<SharedAvatarRound> _avatar;

    Text _id;
};
