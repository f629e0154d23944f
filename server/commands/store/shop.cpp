#include "features/store/offers/shop_item.hpp"
#include "server/commands/command.hpp"
#include "server/commands/gifts/gifts.hpp"
#include "server/commands/store/goods.hpp"

// Offers that cost a currency.

bool Goods::onSale(CommandCall& call, const TypeRow& item) {
    TabulonRowPtr mine = call.me()["shop_items"]->get(item.id());
    return ShopItem::IsOnSale(item, mine ? mine->getInt("buys") : 0, ShopItem::RequirementOf(item).get());
}

void Goods::countPurchase(CommandCall& call, int32_t item) {
    TabulonRowPtr mine = call.me()["shop_items"]->getOrCreate(item);
    mine->set("buys", mine->getInt("buys") + 1);
}

void Goods::handOver(CommandCall& call, const TypeRow& row, const Text& promised) {
    call.reward(promised.empty() ? row.getRaw("payout") : Value(promised));
    if (row.hasColumn("grants")) call.pay(row.getRaw("grants"));
}

namespace {
void shopBuy(CommandCall& call) {
    TypeRowPtr item = call.needRow("shop_items", "id");
    call.need(ShopItem::PricingOf(*item) == ShopItem::ItemType::ZML && Goods::onSale(call, *item));
    call.need(call.charge(item->getRaw("cost")), Goods::cannotAfford);
    Goods::countPurchase(call, item->id());
    Goods::handOver(call, *item);
    if (int32_t refill = item->getInt("login_reward_group")) putOffGift(call, refill);
}

const Command shopCommand("ShopBuy", shopBuy);
}  // namespace
