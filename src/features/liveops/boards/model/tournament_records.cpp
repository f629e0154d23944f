#include "features/liveops/boards/model/tournament_records.hpp"

#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/tournaments/tournament_sync.hpp"

namespace {
int32_t wholeAt(const Map& map, std::string_view key, int32_t otherwise = 0) {
    return UtilsSerialization::GetValueForKey<int32_t>(map, key, otherwise);
}

TournamentPromotionInfo::Moves readMoves(const Value& listed) {
    TournamentPromotionInfo::Moves moves;
    if (!listed.ifMap()) return moves;
    for (auto& [key, each] : *listed.ifMap()) {
        TournamentPromotionData move;
        move.Deserialize(UtilsSerialization::DeserializeValue<Map>(each));
        moves[move.objectId()] = move;
    }
    return moves;
}

Map writeMoves(const TournamentPromotionInfo::Moves& moves) {
    Map written;
    for (auto& [id, move] : moves) written.set(std::to_string(id), move.Serialize());
    return written;
}

const TournamentPromotionData* moveOf(const TournamentPromotionInfo::Moves& moves, int32_t id) {
    auto found = moves.find(id);
    return found == moves.end() ? nullptr : &found->second;
}
}  // namespace

// An entrant

TournamentLeaderInfo::TournamentLeaderInfo(Text name, int32_t score, int32_t objectId, int32_t scoreTime,
                                           int32_t displayRank, int32_t absoluteRank, bool isMe, Map objectData)
    : _objectData(std::move(objectData)),
      _name(std::move(name)),
      _score(score),
      _objectId(objectId),
      _scoreTime(scoreTime),
      _displayRank(displayRank),
      _absoluteRank(absoluteRank),
      _isMe(isMe) {}

void TournamentLeaderInfo::updateScore(int32_t newScore) {
    _score = newScore;
    _scoreTime = ServerTime::Now();
}

void TournamentLeaderInfo::updateRank(int32_t absoluteRank, int32_t displayRank) {
    _absoluteRank = absoluteRank;
    _displayRank = displayRank;
}

Map TournamentLeaderInfo::Serialize() const {
    return {{"object_data", objectData()},
            {"object_id", _objectId},
            {"name", _name},
            {"score", _score},
            {"score_time", _scoreTime},
            {"rank", _displayRank},
            {"absoluteRank", _absoluteRank},
            {"totalJoinedUsers", _totalJoinedUsers},
            {"me", _isMe ? 1 : 0}};
}

void TournamentLeaderInfo::Deserialize(const Map& map) {
    const Value& given = map["object_data"];
    Value data = given.ifText() ? Json::read(given.text()) : given.deepCopy();
    _objectData = data.ifMap() ? data : Value();
    _name = Convert::text(map["name"]);
    if (_name.empty()) _name = Convert::text(_objectData["name"]);
    _score = wholeAt(map, "score", -1);
    _objectId = wholeAt(map, "object_id");
    _scoreTime = wholeAt(map, "score_time", -1);
    _displayRank = wholeAt(map, "rank");
    _absoluteRank = wholeAt(map, "absoluteRank");
    _totalJoinedUsers = wholeAt(map, "totalJoinedUsers");
    _isMe = wholeAt(map, "me") == 1;
}

// Moves between leagues

void TournamentPromotionData::Deserialize(const Map& map) {
    _objectId = wholeAt(map, "objectId");
    _toLeague = wholeAt(map, "toLeague");
}

TournamentPromotionInfo::PromotionState TournamentPromotionInfo::GetPromotionStateForUser(int32_t objectId) const {
    if (std::ranges::find(_players, objectId) == _players.end()) return PromotionState::NotJoined;
    if (_promotions.contains(objectId)) return PromotionState::Promoted;
    return _demotions.contains(objectId) ? PromotionState::Demoted : PromotionState::StaySame;
}

const TournamentPromotionData* TournamentPromotionInfo::getPromotionData(int32_t objectId) const {
    return moveOf(_promotions, objectId);
}

const TournamentPromotionData* TournamentPromotionInfo::getDemotionData(int32_t objectId) const {
    return moveOf(_demotions, objectId);
}

Map TournamentPromotionInfo::Serialize() const {
    List players;
    for (int32_t id : _players) players.add(id);
    return {{"tournamentId", _tournamentId},
            {"tournamentTypeId", _tournamentTypeRow ? _tournamentTypeRow->id() : 0},
            {"tournamentLeagueId", _leagueId},
            {"roomId", _roomId},
            {"players", players},
            {"promotedPlayers", writeMoves(_promotions)},
            {"demotedPlayers", writeMoves(_demotions)}};
}

void TournamentPromotionInfo::Deserialize(const Map& map) {
    _players.clear();
    if (map.has("players")) _players = UtilsSerialization::DeserializeList<int32_t>(map, "players");
    _promotions = readMoves(map["promotedPlayers"]);
    _demotions = readMoves(map["demotedPlayers"]);
    _tournamentId = wholeAt(map, "tournamentId");
    _tournamentTypeRow = TypeSelect::Select("tournaments", wholeAt(map, "tournamentTypeId"));
    _leagueId = wholeAt(map, "tournamentLeagueId");
    _roomId = wholeAt(map, "roomId");
}

// The whole reply

TournamentInfoData TournamentInfoData::Make(const Map& map) {
    TournamentInfoData made;
    made.Deserialize(map);
    return made;
}

void TournamentInfoData::Deserialize(const Map& map) {
    using namespace UtilsSerialization;
    _rawInfo = map;
    _tournamentId = wholeAt(map, "tournament_id");
    int32_t type = wholeAt(map, "tournament_type");
    _tournamentTypeRow = TypeSelect::Select("tournaments", type);
    _leagueTypeRow = TournamentSync::FindLeague(type, wholeAt(map, "league"));
    _leaders.clear();
    if (map.has("leaders")) _leaders = GetSerializedObjectList<TournamentLeaderInfo>(map, "leaders");
    indexLeaders();
    _promotions = GetSerializedObject<TournamentPromotionInfo>(map, "promotions");
    _me.reset();
    if (map.has("me")) _me = GetSerializedObject<TournamentLeaderInfo>(map, "me");
}

void TournamentInfoData::indexLeaders() {
    _leaderMap.clear();
    for (size_t i = 0; i < _leaders.size(); ++i) _leaderMap[_leaders[i].objectId()] = i;
}

int32_t TournamentInfoData::tournamentRewardsId() const {
    if (int32_t own = _leagueTypeRow ? _leagueTypeRow->getInt("reward_id") : 0; own >= 1) return own;
    return _tournamentTypeRow ? _tournamentTypeRow->getInt("reward_id") : 0;
}

const TournamentLeaderInfo* TournamentInfoData::getLeaderInfo(int32_t objectId) const {
    auto found = _leaderMap.find(objectId);
    return found == _leaderMap.end() ? nullptr : &_leaders[found->second];
}

void TournamentInfoData::updateLeaderScore(int32_t objectId, int32_t newScore) {
    auto found = _leaderMap.find(objectId);
    if (found == _leaderMap.end()) return;
    TournamentLeaderInfo& scorer = _leaders[found->second];
    scorer.updateScore(newScore);
    if (scorer.isMe() && _me) _me->updateScore(newScore);

    std::ranges::stable_sort(_leaders, {}, [](const TournamentLeaderInfo& one) {
        return std::tuple(-int64_t{one.score()}, one.scoreTime(), one.absoluteRank());
    });
    indexLeaders();
    int32_t place = 0, scored = 0;
    for (TournamentLeaderInfo& one : _leaders) {
        one.updateRank(++place, one.score() == -1 ? scored + 1 : ++scored);
        if (one.isMe() && _me) _me->updateRank(one.absoluteRank(), one.displayRank());
    }
}
