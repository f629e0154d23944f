#pragma once

#include "net/commands/server_command.hpp"

// Where players compare themselves: events, tournaments and leaderboards. An event is asked about by its own id or by
// its type's.
namespace ServerBase {
inline const Command<> EventsSync("EventsSync", Way::InPassing);
inline const Command<int32_t> EventsSingleUpdate("EventsSingleUpdate", {"eventID"}, Way::InPassing);
inline const Command<int32_t> EventsJoin("EventsJoin", {"eventId"}, Way::InPassing);
inline const Command<int32_t> EventsScoreUpdate("EventsScoreUpdate", {"eventId"});
void EventsLeaders(int32_t eventId, Callback callback, int32_t offset, int32_t amount, bool sendObjects,
                   bool friendsOnly);
void EventLeadersByType(int32_t eventType, Callback callback, int32_t offset, int32_t amount, bool sendObjects,
                        bool friendsOnly);

inline const Command<> TournamentsSync("TournamentsSync", Way::InPassing);
inline const Command<int32_t, int32_t, bool, bool, bool, int32_t> TournamentsInfo(
    "TournamentsInfo", {"tournament_id", "typeId", "getFriends", "getGlobalLeaders", "getPromotions", "limit"},
    Way::InPassing);
inline const Command<int32_t> TournamentsJoin("TournamentsJoin", {"tournament_id"}, Way::InPassing);

void PELeaderboardsTop(int32_t boardType, int32_t limit, Callback callback, bool sendObjectRecords);

// Today's game never sends these.
inline const Command<> EventsAllianceContributions("EventsAllianceContributions");
inline const Command<int32_t> EventsScoreBoard("EventsScoreBoard", {"eventType"});
inline const Command<> EventsGetRank("EventsGetRank");
inline const Command<int32_t, float> EventsAnimatedLeaderboard("EventsAnimatedLeaderboard",
                                                               {"eventType", "pointsEarned"});
void EventsTierInfo(int32_t eventId, bool includeFriendData, Callback callback = {});
void EventTierInfoByType(int32_t eventTypeId, bool includeFriendData, Callback callback = {});
inline const Command<int32_t> SumGlobalEventDelta("SumGlobalEventDelta", {"eventType"});
inline const Command<int32_t> RoomTournamentInfo("RoomTournamentInfo", {"event_type"});
inline const Command<> TournamentsLeaders("TournamentsLeaders");
inline const Command<int32_t, int32_t> TournamentsLeave("TournamentsLeave", {"tournament_id", "object_id"});
inline const Command<int32_t> LeaderboardsFriends("LeaderboardsFriends", {"boardType"});
inline const Command<int32_t, int32_t, int32_t> LeaderboardsWindow("LeaderboardsWindow",
                                                                   {"boardType", "limit", "windowSize"});
}  // namespace ServerBase

namespace Server {
// Of the player himself when the id is 0.
void DailyTournamentInfo(int32_t userId, Callback callback = {});
void DailyTournamentMyRank(int32_t userId, Callback callback = {});
inline const Command<> DailyTournamentRefresh("DailyTournamentRefresh");
inline const Command<int32_t> DailyTournamentPointsDoubled("DailyTournamentPointsDoubled", {"points"}, Way::Alone);
inline const Command<int32_t> DailyTournamentScoring("DailyTournamentScoring", {"points"}, Way::Alone);
// Pays one tier's reward; without ids, all that are due.
void DailyTournamentPayTier(int32_t tournamentId, int32_t tierId, Callback callback = {},
                            const Map& additionalParameters = {});
void DailyTournamentPayTier(Callback callback = {}, const Map& additionalParameters = {});
inline const Command<Text> DailyTournamentRankHistoric("DailyTournamentRankHistoric", {"tournament_id"},
                                                       Way::InPassing);

// Today's game never sends these.
inline const Command<> DailyTournamentFixScoringAttempt("DailyTournamentFixScoringAttempt");
inline const Command<int32_t> DailyTournamentRankScores("DailyTournamentRankScores", {"tournamentTypeId"});
}  // namespace Server
