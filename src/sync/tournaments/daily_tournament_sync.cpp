#include "sync/tournaments/daily_tournament_sync.hpp"

#include "common/settings/logging.hpp"
#include "net/commands/live/contests.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "sync/detail/reading.hpp"

namespace {
// The last good reply.
struct DailyStanding {
    std::shared_ptr<const ServerRequest> _req;
    int32_t _lastUserId = 0;  // whom it is about; never 0 for the player, who may change
};
const PerWorld<DailyStanding> dailyStanding;

void AfterRequest(int32_t userId, const DailyTournamentSync::Callback& callback, const ServerRequest& reply) {
    if (reply.wasSuccessful()) *dailyStanding = {keepReply(reply), userId};
    if (callback) callback(dailyStanding->_lastUserId == userId ? dailyStanding->_req.get() : nullptr);
    if (!reply.wasSuccessful()) Helpers::LogError("Server Error Code: " + std::to_string(reply.code()));
}
}  // namespace

void DailyTournamentSync::GetDailyTournamentInfo(int32_t userId, Callback callback) {
    int32_t who = userId != 0 ? userId : mirrors::whole(mirrors::myId());
    Server::DailyTournamentInfo(userId, std::bind_front(AfterRequest, who, std::move(callback)));
}
