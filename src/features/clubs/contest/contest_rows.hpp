#pragma once

#include "data/live/row.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;
class MLDisplay;
class SharedAvatarRound;
class User;

// What a member has brought his club in the week's contest.
class ChickletClubVsClubContribs : public MonoChicklet {
    REGISTERED_CLASS
public:
    using MonoChicklet::initData;
    void initData(const TabulonRowPtr& member) override;
    void tapMe();

private:
    // Authored.
    Ref<SharedAvatarRound> _avatar;
    Ref<Label> _eventScore, _nameText;

    Ref<User> _who;
};

// A club on the board of all time, with its medals.
class ChickletClubLeaderboard : public MonoChicklet {
    REGISTERED_CLASS
public:
    using MonoChicklet::initData;
    void initData(const Map& leader) override;
    void tapMe();

private:
    // Authored.
    Ref<Object> _highlight;                          // on the player's own
    Ref<Label> _first, _second, _third, _t10, _t25;  // how often it came in there
    Ref<Label> _name, _rank;

    Text _clubId;
};

// What a place in the contest is worth: a row of "club_rewards".
class ClubMedalRow : public MonoChicklet {
    REGISTERED_CLASS
public:
    using MonoChicklet::initData;
    void initData(const TypeRowPtr& medal) override;

private:
    // Authored.
    Ref<Image> _picture;
    Ref<Label> _name;
    Ref<MLDisplay> _payout;
};
