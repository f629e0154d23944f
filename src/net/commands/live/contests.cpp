#include "net/commands/live/contests.hpp"

#include "common/game/session.hpp"
#include "data/user/user.hpp"

void ServerBase::EventsLeaders(int32_t eventId, Callback callback, int32_t offset, int32_t amount, bool sendObjects,
                               bool friendsOnly) {
    send(Way::InPassing, "EventsLeaders",
         parameters({{"friendsOnly", friendsOnly},
                     {"sendObjects", sendObjects},
                     {"eventId", eventId},
                     {"offset", offset},
                     {"amount", amount}}),
         std::move(callback));
}
void ServerBase::EventLeadersByType(int32_t eventType, Callback callback, int32_t offset, int32_t amount,
                                    bool sendObjects, bool friendsOnly) {
    send(Way::InPassing, "EventLeaders",
         parameters({{"friendsOnly", friendsOnly},
                     {"sendObjects", sendObjects},
                     {"eventId", eventType},
                     {"byType", true},
                     {"offset", offset},
                     {"amount", amount}}),
         std::move(callback));
}

void ServerBase::EventsTierInfo(int32_t eventId, bool includeFriendData, Callback callback) {
    syncRequest("EventsTierInfo",
                parameters({{"idIsType", false}, {"eventId", eventId}, {"includeFriendData", includeFriendData}}),
                std::move(callback));
}
void ServerBase::EventTierInfoByType(int32_t eventTypeId, bool includeFriendData, Callback callback) {
    syncRequest("EventTierInfo",
                parameters({{"idIsType", true}, {"eventId", eventTypeId}, {"includeFriendData", includeFriendData}}),
                std::move(callback));
}

void ServerBase::PELeaderboardsTop(int32_t boardType, int32_t limit, Callback callback, bool sendObjectRecords) {
    send(Way::InPassing, "PELeaderboardsTop",
         parameters({{"boardType", boardType}, {"limit", limit}, {"sendObjectRecords", sendObjectRecords}}),
         std::move(callback));
}

namespace {
Map playerOrMe(int32_t userId) {
    if (userId == 0 && Game::Me()) return parameters({{"userId", *Game::Me()}});
    return parameters({{"userId", userId}});
}
}  // namespace

void Server::DailyTournamentInfo(int32_t userId, Callback callback) {
    send(Way::InPassing, "DailyTournamentInfo", playerOrMe(userId), std::move(callback));
}
void Server::DailyTournamentMyRank(int32_t userId, Callback callback) {
    send(Way::InPassing, "DailyTournamentMyRank", playerOrMe(userId), std::move(callback));
}

void Server::DailyTournamentPayTier(int32_t tournamentId, int32_t tierId, Callback callback,
                                    const Map& additionalParameters) {
    if (tournamentId == -1 || tierId == -1) return DailyTournamentPayTier(std::move(callback), additionalParameters);
    syncRequest("DailyTournamentPayTier",
                parameters({{"tournamentId", tournamentId}, {"tierId", tierId}}, additionalParameters),
                std::move(callback));
}
void Server::DailyTournamentPayTier(Callback callback, const Map& additionalParameters) {
    syncRequest("DailyTournamentPayTier", additionalParameters, std::move(callback));
}
