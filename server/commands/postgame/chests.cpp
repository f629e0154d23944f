#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "server/commands/command.hpp"
#include "server/commands/round/winnings.hpp"

namespace {
// A round opens its own chests. Those that he was given otherwise are opened here, all at once.
void collectChests(CommandCall& call) {
    TabulonRowPtr held = call.me()["currencies"]->get(int32_t{Winnings::Chests});
    int32_t count = held ? held->getInt("amount") : 0;
    call.need(count > 0);
    held->set("amount", 0);
    Winnings won;
    call.reply.set("item_conversions", Map{{"15", won.convertChests(call, count)}});
    call.reward(won.tokens());
}
const Command collectChestsCommand("BingoChestCollect", collectChests);
}  // namespace
