#pragma once

#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;

// One line of a ranking of clubs or players: its place, with a medal for the first three, its name, its score and the
// best that it has ever reached. The player and his own club are lit.
class ChickletClubRanks : public MonoChicklet {
    REGISTERED_CLASS
public:
    // As the server ranks: "objectid" (a club) or "userid", "name" or "user_name", "rank", "score", "is_me", "best".
    void initData(const Map& entry) override;
    void fillChickletData(const Map& entry);
    void setRankDisplay(int32_t rank);
    void disableAllRankDisplays();

    void tapMe();    // the player's profile
    void tapClub();  // the club's card

private:
    void showBest(const Text& best);

    // Authored; `_best_badge` with its image, `_ownClubHighlight` and `_isMe` may be missing.
    Ref<Object> _best_badge;
    Ref<Object> _ownClubHighlight;
    Ref<Object> _rankFirst, _rankSecond, _rankThird, _rankHigh, _rankLow, _isMe;
    Ref<Image> _bestBadgeImage;
    Ref<Label> _userNameDisplayText, _rankDisplayTextHigh, _rankDisplayTextLow, _scoreDisplayText;

    Text _id;
};
