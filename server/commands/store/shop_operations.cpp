#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/liveops/calendar.hpp"

namespace {
// Once for each occurrence: what could be bought only so often can be bought again.
void stockShop(CommandCall& call) {
    CalendarEntry entry = CalendarEntry::needRunning(call, "contentId");
    TypeRowPtr shop = entry.typeRow("lo_shop");
    call.need(shop && shop->getInt("shops") == call.number("shopId"));
    if (entry.mine(call)->getBool("has_reset")) return;
    for (TypeRow& item : TypeSelect::Select("shop_items")->where("shop", "=", shop->getInt("shops")))
        if (TabulonRowPtr mine = call.me()["shop_items"]->get(item.id())) mine->set("buys", 0);
    entry.mine(call)->set("has_reset", 1);
}

const Command stockShopCommand("LiveOpsSetupShop", stockShop);
}  // namespace
