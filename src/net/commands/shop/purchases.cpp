#include "net/commands/shop/purchases.hpp"

#include "common/settings/config.hpp"
#include "data/types/type_select.hpp"
#include "net/commands/command_link.hpp"

namespace {
void restore(const char* method, const Text& payload, int32_t typeId, ServerBase::Callback callback,
             const Map& additionalParameters) {
    ServerBase::syncRequest(
        method,
        parameters(
            {{"payload", payload}, {"typeId", typeId}, {"distro", Config::DistributionPlatform()}, {"logOnly", false}},
            additionalParameters),
        std::move(callback));
}
}  // namespace

void ServerBase::IAPProcess2(const Text& payload, int32_t typeId, int32_t iapLogId, Callback callback,
                             const Map& additionalParameters) {
    send(
        Way::Alone, "IAPProcess2",
        parameters(
            {{"payload", payload}, {"logId", iapLogId}, {"typeId", typeId}, {"distro", Config::DistributionPlatform()}},
            additionalParameters),
        std::move(callback));
}
void ServerBase::IAPRestore(const Text& payload, int32_t typeId, Callback callback, const Map& additionalParameters) {
    restore("IAPRestore", payload, typeId, std::move(callback), additionalParameters);
}
void ServerBase::IAPRestoreNative(const Text& payload, int32_t typeId, Callback callback,
                                  const Map& additionalParameters) {
    restore("IAPRestoreNative", payload, typeId, std::move(callback), additionalParameters);
}

bool ServerBase::isJudged(const ServerRequest& reply) {
    return reply.wasSuccessful() || reply.code() == receiptNotTrue || reply.code() == paidAlready;
}

void ServerBase::ShopBuy(int32_t id, Callback callback, bool checkAfford, Action fail,
                         const Map& additionalParameters) {
    TypeRowPtr item = TypeSelect::Select("shop_items", id);
    if (!item) throw GameError("the shop has no item " + std::to_string(id));
    Map data = parameters({{"id", id}}, additionalParameters);
    payFirst(
        item->getZML("cost"), checkAfford, [data, callback] { syncRequest("ShopBuy", data, callback); },
        std::move(fail));
}

void ServerBase::ChanceDropsPull(int32_t chanceDropType, Callback callback, bool checkAfford,
                                 const Map& additionalParameters) {
    TypeRowPtr group = TypeSelect::Select("chance_drop_groups", chanceDropType);
    if (!group) throw GameError("there is no chance drop " + std::to_string(chanceDropType));
    Map data = parameters({{"chanceDropGroup", chanceDropType}}, additionalParameters);
    payFirst(TabulonML::Make(group->getJsonList("cost").value_or(List())), checkAfford,
             [data, callback] { syncRequest("ChanceDropsPull", data, callback); });
}

void ServerBase::CurrencyTopUp(const std::vector<std::pair<int32_t, int32_t>>& map, Callback callback) {
    Map amounts;
    for (auto& [currency, amount] : map) amounts.set(toParameter(currency), toParameter(amount));
    syncRequest("CurrencyTopUp", parameters({{"map", amounts}}), std::move(callback));
}
