#include "net/commands/shop/market.hpp"

#include "base/text/strings.hpp"

void ServerBase::CommodityMarketListRow(int32_t typeId, int32_t price, const std::vector<TabulonRowPtr>& toSell,
                                        Callback callback) {
    std::vector<Text> ids;
    for (const TabulonRowPtr& row : toSell) ids.push_back(row->getString("id"));
    syncRequest("CommodityMarketListRow",
                parameters({{"price", price}, {"commodityMarketType", typeId}, {"rowKeys", Strings::join(ids, ",")}}),
                std::move(callback));
}

void ServerBase::CommodityMarketListAmount(int32_t typeId, int32_t price, int32_t amount, Callback callback) {
    syncRequest("CommodityMarketListAmount",
                parameters({{"price", price}, {"commodityMarketType", typeId}, {"amount", amount}}),
                std::move(callback));
}
