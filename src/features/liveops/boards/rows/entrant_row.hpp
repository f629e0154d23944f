#pragma once

#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;
class SharedAvatarRound;
class User;

// What all rows of leaderboards have in common: somebody's picture and dauber, his name as he has typed it, his rank
// and score, and a light on the player's own row. Each kind says which keys of its entry these come from. A tap on a
// player opens his profile.
class EntrantRow : public MonoChicklet {
    REGISTERED_CLASS
public:
    const Text& entrant() const { return _id; }  // a user's id, or a club's
    bool isMe() const { return _isMe; }
    void changeFonts(const Text& material);  // an empty name changes nothing
    virtual void tapMe();                    // nothing in a round

protected:
    void showName(const Value& name);
    void showScore(const Value& score);
    void showMe(bool isMe);
    User* showPlayer();  // of `_id`; without one the template's picture stays
    void hidePlayer();
    void showClub();               // `_id` is one; a tap opens its card
    void showMedal(int32_t rank);  // for 1 to 3, in place of the rank's own label

    // Authored; all but the rank may be left out.
    Ref<Label> _name, _rankText, _scoreText;
    Ref<SharedAvatarRound> _avatar;
    Ref<Image> _dauber;
    Ref<Object> _crest;  // in the place of a player's picture, for a club
    Ref<Object> _meHighlight;
    std::vector<Ref<Object>> _highlights, _medals;  // gold, silver, bronze
    std::vector<Ref<Label>> _textFonts;             // these take the material of a medal, or of the player's own row
    Text _firstTextMat, _secondTextMat, _thirdTextMat, _meTextMat;

    Text _id;

private:
    void showDauber(User& who);
    void setClub(bool isClub);

    Ref<User> _who;
    bool _isMe = false, _isClub = false;
    ScopedConnection _ownRow;
};
