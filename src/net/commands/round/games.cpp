#include "net/commands/round/games.hpp"

void Server::DailySpinBegin(Callback callback, int32_t wheelId) {
    syncRequest("DailySpinBegin", parameters({{"wheelId", wheelId}}), std::move(callback));
}
