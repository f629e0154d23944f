#include "sync/tournaments/daily_tournament_sync.hpp"

#include "common/settings/logging.hpp"
#include "net/commands/live/contests.hpp"
#include "sync/detail/reading.hpp"

namespace {
struct DailyStanding {
    std::shared_ptr<const ServerRequest> _req;
    int32_t _lastUpdate = 0;
    int32_t _lastUserId = 0;  // never 0 for the player: who that is may change
    DailyTournamentSync::Callback _callback;
};
const PerWorld<DailyStanding> dailyStanding;

void AfterRequest(int32_t userId, const ServerRequest& reply) {
    DailyStanding& known = *dailyStanding;
    if (userId != known._lastUserId) return;  // the reply for the one who was asked for since will answer
    if (reply.wasSuccessful()) {
        known._req = std::static_pointer_cast<const ServerRequest>(reply.shared_from_this());
        known._lastUpdate = ServerTime::Now();
    }
    if (auto waiting = std::exchange(known._callback, {})) waiting(known._req.get());
    if (!reply.wasSuccessful()) Helpers::LogError("Server Error Code: " + std::to_string(reply.code()));
}
}  // namespace

void DailyTournamentSync::GetDailyTournamentInfo(int32_t userId, Callback callback) {
    dailyStanding->_callback = std::move(callback);
    UpdateInfo(userId);
}

void DailyTournamentSync::UpdateInfo(int32_t userId) {
    DailyStanding& known = *dailyStanding;
    int32_t who = userId != 0 ? userId : mirrors::whole(mirrors::myId());
    if (std::exchange(known._lastUserId, who) != who) {
        known._req.reset();
        known._lastUpdate = 0;
    }
    Server::DailyTournamentInfo(userId, std::bind_front(AfterRequest, who));
}

int32_t DailyTournamentSync::LastUpdate() {
    return dailyStanding->_lastUpdate;
}
