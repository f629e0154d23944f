#pragma once

#include <map>
#include <optional>

#include "data/serial/utils_serialization.hpp"
#include "data/types/type_row.hpp"

// A tournament's standings as the server tells them, in typed form. They read, look up and rank anew; they know no
// screen.

// One entrant.
class TournamentLeaderInfo : public ISerialized {
public:
    TournamentLeaderInfo() = default;
    TournamentLeaderInfo(Text name, int32_t score, int32_t objectId, int32_t scoreTime, int32_t displayRank,
                         int32_t absoluteRank, bool isMe, Map objectData = {});

    const Text& name() const { return _name; }
    int32_t score() const { return _score; }  // -1: none
    int32_t scoreTime() const { return _scoreTime; }
    int32_t objectId() const { return _objectId; }
    int32_t displayRank() const { return _displayRank; }
    int32_t absoluteRank() const { return _absoluteRank; }
    int32_t totalJoinedUsers() const { return _totalJoinedUsers; }
    bool isMe() const { return _isMe; }
    Value objectData() const { return _objectData.deepCopy(); }  // a map, or none

    void updateScore(int32_t newScore);
    void updateRank(int32_t absoluteRank, int32_t displayRank);

    Map Serialize() const override;
    void Deserialize(const Map& map) override;

private:
    Value _objectData;
    Text _name;
    int32_t _score = -1, _objectId = 0, _scoreTime = -1, _displayRank = 0, _absoluteRank = 0, _totalJoinedUsers = 0;
    bool _isMe = false;
};

// An entrant's move to another league.
class TournamentPromotionData : public ISerialized {
public:
    TournamentPromotionData() = default;
    TournamentPromotionData(int32_t objectId, int32_t toLeague) : _objectId(objectId), _toLeague(toLeague) {}

    int32_t objectId() const { return _objectId; }
    int32_t toLeague() const { return _toLeague; }

    Map Serialize() const override { return {{"objectId", _objectId}, {"toLeague", _toLeague}}; }
    void Deserialize(const Map& map) override;

private:
    int32_t _objectId = 0, _toLeague = 0;
};

// Who would move up or down if the tournament ended now.
class TournamentPromotionInfo : public ISerialized {
public:
    enum class PromotionState { NotJoined, Demoted, StaySame, Promoted };
    using Moves = std::map<int32_t, TournamentPromotionData>;

    const Moves& promotion() const { return _promotions; }
    const Moves& demotions() const { return _demotions; }
    int32_t tournamentId() const { return _tournamentId; }
    const TypeRowPtr& tournamentTypeRow() const { return _tournamentTypeRow; }
    int32_t leagueId() const { return _leagueId; }
    int32_t roomId() const { return _roomId; }

    PromotionState GetPromotionStateForUser(int32_t objectId) const;
    const TournamentPromotionData* getPromotionData(int32_t objectId) const;
    const TournamentPromotionData* getDemotionData(int32_t objectId) const;

    Map Serialize() const override;
    void Deserialize(const Map& map) override;

private:
    std::vector<int32_t> _players;
    Moves _promotions, _demotions;
    int32_t _tournamentId = -1, _leagueId = 0, _roomId = 0;
    TypeRowPtr _tournamentTypeRow;
};

// The whole reply.
class TournamentInfoData : public ISerialized {
public:
    static TournamentInfoData Make(const Map& map);

    int32_t tournamentId() const { return _tournamentId; }
    const TypeRowPtr& tournamentTypeRow() const { return _tournamentTypeRow; }
    const TypeRowPtr& leagueTypeRow() const { return _leagueTypeRow; }  // or none
    int32_t tournamentRewardsId() const;                                // the league's group wins over the type's
    const std::vector<TournamentLeaderInfo>& leaders() const { return _leaders; }
    const TournamentPromotionInfo& promotions() const { return _promotions; }
    const std::optional<TournamentLeaderInfo>& me() const { return _me; }
    bool hasMe() const { return _me.has_value(); }
    const Map& rawInfo() const { return _rawInfo; }

    const TournamentLeaderInfo* getLeaderInfo(int32_t objectId) const;  // until the next change
    // Ranks everybody anew. Those without a score share the rank behind the last who has one.
    void updateLeaderScore(int32_t objectId, int32_t newScore);

    Map Serialize() const override { return _rawInfo; }
    void Deserialize(const Map& map) override;

private:
    void indexLeaders();

    int32_t _tournamentId = 0;
    TypeRowPtr _tournamentTypeRow, _leagueTypeRow;
    std::vector<TournamentLeaderInfo> _leaders;
    std::map<int32_t, size_t> _leaderMap;
    TournamentPromotionInfo _promotions;
    std::optional<TournamentLeaderInfo> _me;
    Map _rawInfo;
};
