#pragma once

#include "framework/lists/mono_chicklet.hpp"

class Button;
class Label;
class SharedAvatarRound;
class User;

// A player whom a search has found: a tap opens his profile, and a button asks him to be friends. A club that looks for
// members offers no friendship; its template says so.
class ChickletUserSearch : public MonoChicklet {
    REGISTERED_CLASS
public:
    void initialize(const Map& result);  // "userid" and "name", as the server gives them
    void detectState();
    void tapUser();
    void tapAddFriend();

    const Text& userId() const { return _userId; }
    User* who() const { return _who.get(); }

private:
    class ParentState;
    class StateNotFriends;
    class StateRequested;
    class StateFriends;
    class StateOther;

    // Authored.
    Ref<SharedAvatarRound> _avatar;
    Ref<Button> _buttonAddFriend;
    Ref<Label> _userName;
    bool _recruitSearch = false;

    Text _userId;
    Ref<User> _who;
};
