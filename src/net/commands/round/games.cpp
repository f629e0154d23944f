#include "net/commands/round/games.hpp"

void Server::DailySpinBegin(Callback callback, int32_t wheelId) {
    send(Way::InPassing, "DailySpinBegin", parameters({{"wheelId", wheelId}}), std::move(callback));
}
