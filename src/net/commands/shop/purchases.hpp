#pragma once

#include "net/commands/server_command.hpp"

// What the player buys, for money or for the game's currencies, and what he is given.
namespace ServerBase {
// A purchase for money. The reply's "logId" belongs to the other two.
inline const Command<int32_t, Map> IAPInitiate("IAPInitiate", {"typeId", "params"});
inline const Command<int32_t, int32_t> IAPAbort("IAPAbort", {"typeId", "logId"}, Way::AloneInPassing);
void IAPProcess2(const Text& payload, int32_t typeId, int32_t iapLogId, Callback callback = {},
                 const Map& additionalParameters = {});
// They may name the "logId" of the purchase, and as "buyer" the player who has paid, when that is not who plays: then
// it is he who gets it.
void IAPRestore(const Text& payload, int32_t typeId, Callback callback = {}, const Map& additionalParameters = {});
void IAPRestoreNative(const Text& payload, int32_t typeId, Callback callback = {},
                      const Map& additionalParameters = {});

// What the server says of a payment: it has paid out, the receipt is not true, or it has paid out before. Any other
// answer is no verdict: then the payment comes again at the next start.
inline constexpr int32_t receiptNotTrue = -1, paidAlready = -2;
bool isJudged(const ServerRequest& reply);

// When the cost is to be checked and the player lacks something, he is first offered a way to get it. If he declines,
// nothing is sent; then only `fail` is called.
void ShopBuy(int32_t id, Callback callback, bool checkAfford, Action fail = {}, const Map& additionalParameters = {});

inline const Command<> SalePackagesGet("SalePackagesGet", Way::InPassing);
inline const Command<> SalePackagesRecover("SalePackagesRecover");  // whose purchase was interrupted
inline const Command<int32_t> SalePackagesBuy("SalePackagesBuy", {"salePackageId"});
inline const Command<int32_t> SalePackagesClaim("SalePackagesClaim", {"salePackageId"}, Way::Alone);

inline const Command<> CurrencySync("CurrencySync", Way::InPassing);
inline const Command<> VipLevelUp("VipLevelUp");
inline const Command<Text> BonusCode("BonusCode", {"code"}, Way::Lasting);

// Today's game never sends these.
inline const Command<int32_t> IAPShopBuy("IAPShopBuy", {"shopId"}, Way::Sync, "ShopIAPRedeem");
void ChanceDropsPull(int32_t chanceDropType, Callback callback, bool checkAfford, const Map& additionalParameters = {});
inline const Command<bool> SalePackagesOpen("SalePackagesOpen", {"afterGame"});
void CurrencyTopUp(const std::vector<std::pair<int32_t, int32_t>>& map, Callback callback = {});  // amounts by currency
inline const Command<> ClaimMobileBonus("ClaimMobileBonus");
}  // namespace ServerBase

namespace Server {
// Whenever he comes back to the game: what he taps then does not wait for it.
inline const Command<> WebstoreCheckForPurchase("WebstoreCheckForPurchase", Way::InPassing);

// What the page of the web store asks of the practice server: to sell for a receipt, and to give the free gift.
inline const Command<int32_t, int32_t, Text> WebstoreOrder("WebstoreOrder", {"typeId", "salePackageId", "payload"});
inline const Command<> WebstoreGift("WebstoreGift");

// Today's game never sends these.
inline const Command<> SaleBetweenGamesTime("SaleBetweenGamesTime");
inline const Command<> Freebie("Freebie");
inline const Command<int32_t> PayGiveAwayReward("PayGiveAwayReward", {"giveAwayId"});
}  // namespace Server
