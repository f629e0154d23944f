#pragma once

#include "common/localization/text_localized.hpp"
#include "features/liveops/boards/rows/entrant_row.hpp"

class MLDisplay;

// A line of a tournament or of the daily contest, with the prize that it would win.
class ChickletRoomLeaderboardLiveOp : public EntrantRow {
    REGISTERED_CLASS
public:
    void init(const Map& entry);
    using MonoChicklet::initData;
    void initData(const Map& entry) override { init(entry); }
    void setPrize(int32_t rewardId, int32_t cohort);  // of the tier of that group which begins at this rank

private:
    class StateRewards;
    class StateNoRewards;
    void showPrize(const TypeRowPtr& tier);
    void showTierIcon(const Text& picture);
    void placeScore(bool boardPays);

    Ref<Image> _collectionItem;  // what the score counts
    Ref<Object> _scoreArea;
    float _scorePlace = 0;  // of a row with a prize
    Ref<MLDisplay> _mlDisplay;
    Ref<Image> _tierIcon;  // these may be left out
    std::vector<Ref<Image>> _tierIcons;
    Ref<Object> _meGradientTop, _meGradientBottom;  // of a pinned copy
};

// A line without a prize: after a round, and in the results of a contest.
class ChickletLeaderboard : public EntrantRow {
    REGISTERED_CLASS
public:
    void processData(const Map& entry);
    using MonoChicklet::initData;
    void initData(const Map& entry) override { processData(entry); }
    void initialize(const Text& objectId, const Text& name, int32_t rank, int32_t score, int32_t tournamentType,
                    bool isMe);
    void setRank(int32_t rank);

private:
    Ref<Image> _collectionItem;
};

// A line in the panel of an event. The first three have captions in place of their numbers.
class ChickletLeaderboardEvent : public EntrantRow {
    REGISTERED_CLASS
public:
    void init(const Map& row);
    using MonoChicklet::initData;
    void initData(const Map& row) override { init(row); }

private:
    Ref<Image> _collectionItem;  // what the score counts
    Ref<MLDisplay> _mlDisplay;
    Ref<Object> _mlArea;
    Ref<Object> _isHonor;                      // any other rank that wins something
    Text _firstRank, _secondRank, _thirdRank;  // keys of texts
};

// A player or a club with the best badge that it has won.
class ChickletPreGameRank : public EntrantRow {
    REGISTERED_CLASS
public:
    using MonoChicklet::initData;
    void initData(const Map& map) override;
    void fillChickletData(const Map& map);

private:
    void showBadge(const Text& best);  // "t12" is that row of "tiered_rewards", any other letter a ribbon

    Ref<Object> _best_badge, _ownClubHighlight;
    Ref<Image> _bestBadgeImage;
};

// One of the top players, with his club.
class ChickletTopPlayers : public EntrantRow {
    REGISTERED_CLASS
public:
    void fillChickletData(const Map& entry);
    using MonoChicklet::initData;
    void initData(const Map& entry) override { fillChickletData(entry); }

private:
    TextLocalized _textScore;
    Ref<Label> _clubName;
};
