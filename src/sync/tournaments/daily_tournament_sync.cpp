#include "sync/tournaments/daily_tournament_sync.hpp"

#include "common/settings/logging.hpp"
#include "net/commands/live/contests.hpp"

namespace {
struct DailyStanding {
    std::shared_ptr<const ServerRequest> req;
    DailyTournamentSync::Callback callback;
};
const PerWorld<DailyStanding> dailyStanding;

void AfterRequest(const ServerRequest& reply) {
    if (reply.wasSuccessful())
        dailyStanding->req = std::static_pointer_cast<const ServerRequest>(reply.shared_from_this());
    if (auto waiting = std::exchange(dailyStanding->callback, {})) waiting(dailyStanding->req.get());
    if (!reply.wasSuccessful()) Helpers::LogError("Server Error Code: " + std::to_string(reply.code()));
}
}  // namespace

void DailyTournamentSync::GetDailyTournamentInfo(int32_t userId, Callback callback) {
    dailyStanding->callback = std::move(callback);
    UpdateInfo(userId);
}

void DailyTournamentSync::UpdateInfo(int32_t userId) {
    Server::DailyTournamentInfo(userId, AfterRequest);
}
