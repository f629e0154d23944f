#include "common/analytics/analytics_manager.hpp"
#include "common/settings/logging.hpp"
#include "features/store/purchase/publishing_iap.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "net/commands/shop/purchases.hpp"
#include "net/diagnostics/error_reporting.hpp"

// One sale on its way through the store.
class SalePackages::SalePackagePurchase : public IIAPDelegate {
public:
    SalePackagePurchase(SalePtr bought, std::shared_ptr<IBuySalePackageDelegate> buyer, Map data)
        : delegate(std::move(buyer)), purchaseData(std::move(data)), sale(std::move(bought)) {}

private:
    void onRefused() override { delegate->onFail(); }
    void onTranscationAlreadyInProgress() override { delegate->onAlreadyBuying(); }
    void onTransactionFailed(const Text& reason) override {
        Text explanation = ExplanationOf(reason);
        if (explanation.empty()) return delegate->onCancelled();
        explanation == "purchase_on_its_way" ? delegate->onAlreadyBuying() : delegate->onFail();
    }

    void onServerFailed(const ServerRequest& reply) override {
        delegate->onFail();
        const Map* answer = reply.parsed().ifMap();
        ErrorReporting::ErrorOccured("SalePackage onServerFailed", LogKind::Error, reply.code(), {},
                                     answer ? *answer : Map());
    }

    void onServerSuccess(const ServerRequest& reply, const Value& args) override {
        Helpers::BigDataLog(Helpers::Log_type::QA, "purchasing", "5");
        delegate->onSuccess(reply, args);
        purchaseData.remove("shopItemId");
        purchaseData.remove("salePackageId");
        purchaseData.set("iapTypeID", sale->costId());
        purchaseData.set("shopItemID", 0);
        purchaseData.set("salePackageID", sale->id());
        purchaseData.set("productInfo", args);
        purchaseData.set("usd_cost", sale->price());
        AnalyticsManager::LogTransactionEvent("transaction", purchaseData, sale->payout());
    }

    std::shared_ptr<IBuySalePackageDelegate> delegate;
    Map purchaseData;
    SalePtr sale;
};

void SalePackages::buy(int32_t id, std::shared_ptr<IBuySalePackageDelegate> buyer, const Map& purchaseData,
                       const std::optional<Map>& processData) {
    SalePtr sale = getSpecificSale(id);
    if (!sale) return buyer->onFail();
    if (sale->expired()) return buyer->onSaleExpired();
    if (sale->soldOut()) return buyer->onMaxBuys();

    if (sale->soldForMoney()) {
        Map data = purchaseData;
        data.set("salePackageId", id);
        return PublishingIAP::Purchase(sale->costId(), std::make_shared<SalePackagePurchase>(sale, buyer, data), data,
                                       processData ? PublishingIAP::WithTexts(*processData, data) : Map());
    }
    TabulonMLPtr cost = TabulonML::Make(sale->definition()["cost"]);
    if (!cost->canAfford()) return buyer->onCannotAffordZML(cost);
    ServerBase::SalePackagesBuy(id, [buyer](const ServerRequest& reply) {
        reply.wasSuccessful() ? buyer->onSuccess(reply, {}) : buyer->onFail();
    });
}
