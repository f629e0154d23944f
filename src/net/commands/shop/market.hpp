#pragma once

#include "data/live/row.hpp"
#include "net/commands/server_command.hpp"

// What players sell to each other.
namespace ServerBase {
// Today's game never sends these.
inline const Command<> CommodityMarketGet("CommodityMarketGet");
inline const Command<int32_t> CommodityMarketGetFor("CommodityMarketGetFor", {"commodityMarketType"});
inline const Command<> CommodityMarketListings("CommodityMarketListings");

void CommodityMarketListRow(int32_t typeId, int32_t price, const std::vector<TabulonRowPtr>& toSell,
                            Callback callback = {});
void CommodityMarketListAmount(int32_t typeId, int32_t price, int32_t amount, Callback callback = {});
inline const Command<int32_t, int32_t> CommodityMarketDelist("CommodityMarketDelist", {"marketId", "amount"});
inline const Command<int32_t, int32_t, int32_t> CommodityMarketBuy("CommodityMarketBuy", {"typeId", "amount", "price"});
}  // namespace ServerBase
