#include "base/value/contents.hpp"
#include "common/settings/constants.hpp"
#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/round/winnings.hpp"

// A round opens its own chests. Those that a reward has brought are opened with it if the device can show that, else
// when it asks for it: all at once.
namespace {
bool openHeldChests(CommandCall& call, Winnings& won) {
    TabulonRowPtr held = call.me()["currencies"]->get(Constants::Currencies::ChestId);
    int32_t count = held ? held->getInt("amount") : 0;
    if (count < 1) return false;
    held->set("amount", 0);
    Map results = mapIn(call.reply["item_conversions"]);
    results.set("15", won.convertChests(call, count));
    call.reply.set("item_conversions", results);
    return true;
}

void collectChests(CommandCall& call) {
    Winnings won;
    call.need(openHeldChests(call, won));
    call.reward(won.tokens());
}
const Command collectChestsCommand("BingoChestCollect", collectChests);

const Hearing<Paid> openWithReward([](CommandCall& call, const Paid&) {
    Winnings won;
    if (call.number("item_conversions_auto") == 1 && openHeldChests(call, won)) call.pay(won.tokens());
});
}  // namespace
