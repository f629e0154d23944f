#include "net/commands/live/operations.hpp"

void Server::LiveOpsResetBingoPassSpecialMission(int32_t contentId, int32_t missionId, Callback callback) {
    syncRequest("LiveOpsResetBingoPassSpecialMission", parameters({{"missionId", missionId}, {"contentId", contentId}}),
                std::move(callback));
}
void Server::LiveOpsEducationSeen(int32_t schedulerId, int32_t educationId, Callback callback) {
    syncRequest("LiveOpsEducationSeen", parameters({{"educationId", educationId}, {"schedulerId", schedulerId}}),
                std::move(callback));
}
void Server::LiveOpsUpdateTabSeen(int32_t contentId, int32_t championId, int32_t tabId, Callback callback) {
    syncRequest("LiveOpsUpdateTabSeen",
                parameters({{"championId", championId}, {"contentId", contentId}, {"tabId", tabId}}),
                std::move(callback));
}
