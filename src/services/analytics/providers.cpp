#include <algorithm>

#include "base/value/convert.hpp"
#include "common/analytics/analytics_provider.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/services/insight/analytics.hpp"
#include "engine/services/insight/crashes.hpp"
#include "engine/services/people/messaging.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "services/analytics/attribution.hpp"

// The three services that hear of what players do. Each passes on only what its settings name, as they were when it
// was made.
namespace {
bool admits(const std::vector<Text>& names, const Text& name) {
    return std::find(names.begin(), names.end(), name) != names.end();
}

Map asTexts(const Map* parameters) {
    Map texts;
    if (parameters)
        for (auto& [key, value] : *parameters) texts.set(key, Convert::text(value));
    return texts;
}

class AttributionAnalyticsProvider : public AnalyticsProvider {
    void logEvent(const Text& name, Map* parameters) override {
        if (const Value* token = _attributionEventTokens.find(inThisStore(name)))
            AttributionSdkWrapper::TrackEvent(Convert::text(*token), {{"parameters", asTexts(parameters)}});
    }

    void logTransactionEvent(const Text& name, Map& purchaseData, const TabulonMLPtr&) override {
        if (name != "attribution_transaction") return;
        const Value purchase = purchaseData["purchase_event_args"];
        if (!purchase.ifMap()) return ErrorReporting::ErrorOccured("Could not find the purchase event arguments");
        ValidateAndTrackPurchase(*purchase.ifMap(), purchaseData);
    }

    void ValidateAndTrackPurchase(const Map& purchase, Map& additionalData) {
        const Value* token = _attributionPurchaseTokens.find(inThisStore("attribution_revenue_token"));
        if (!token) return;
        Map parameters{{"productID", purchase["product"]}, {"transactionID", purchase["transaction"]}};
        if (!_amazon) {
            additionalData.remove("productID");
            additionalData.remove("transactionID");
            for (auto& [key, value] : additionalData)
                if (key != "purchase_event_args") parameters.set(key, value);
        }
        AttributionSdkWrapper::TrackEvent(Convert::text(*token),
                                          {{"revenue", Convert::number(purchase["price"]).value_or(0)},
                                           {"currency", purchase["currency"]},
                                           {"transaction", purchase["transaction"]},
                                           {"parameters", asTexts(&parameters)}});
    }

    void setAnalyticsOptOut(bool optedOut) override { AttributionSdkWrapper::SetEnabled(!optedOut); }

    std::string inThisStore(std::string_view name) const { return (_amazon ? "amazon_" : "") + std::string(name); }

    bool _amazon = Config::DistributionPlatform() == DistributionPlatform::AmazonApps;
    Map _attributionPurchaseTokens = Helpers::settingDictionary("attribution_purchase_tokens").value_or(Map());
    Map _attributionEventTokens = Helpers::settingDictionary("attribution_tokens").value_or(Map());
};

class MessagingAnalyticsProvider : public AnalyticsProvider {
    void logEvent(const Text& name, Map* parameters) override {
        if (!admits(_events, name)) return;
        if (!parameters) return MessagingService::log(name);
        if (name != "purchase") return MessagingService::log(name, parameters->copy());
        const Map& bought = *parameters;
        if (!bought.has("iap_id") || !bought.has("currencyCode") || !bought.has("price")) return;
        MessagingService::logPurchase({{"product", Convert::text(bought["iap_id"])},
                                       {"currency", Convert::text(bought["currencyCode"])},
                                       {"price", Convert::number(bought["price"]).value_or(0)}});
    }

    void logTransactionEvent(const Text& name, Map& purchaseData, const TabulonMLPtr&) override {
        if (!admits(_events, name) || Convert::integer(purchaseData["iapTypeID"]).value_or(0) <= 0) return;
        MessagingService::logPurchase({{"product", Convert::text(purchaseData["iapTypeID"])},
                                       {"currency", "USD"},
                                       {"price", Convert::number(purchaseData["usd_cost"]).value_or(0)},
                                       {"quantity", 1},
                                       {"properties", purchaseData.copy()}});
    }

    void logAttribute(const Text& name, const Value& value) override {
        if (!admits(_attributes, name)) return;
        if (const char* unfit = unfitKind(value))
            return Helpers::LogError("The attribute " + name.string() + " cannot be sent: it is " + unfit);
        bool isDouble = value.kind() == Value::Kind::Double;
        MessagingService::setAttribute(name, isDouble ? Value(static_cast<float>(value.number())) : value);
    }

    static const char* unfitKind(const Value& value) {
        if (value.none()) return "nothing";
        if (value.ifMap()) return "a map";
        if (value.kind() == Value::Kind::Object) return "an object";
        if (const List* list = value.ifList())
            for (const Value& item : *list)
                if (!item.ifText()) return "a list of something else than texts";
        return nullptr;
    }

    void setAnalyticsOptOut(bool optedOut) override { MessagingService::enable(!optedOut); }

    std::vector<Text> _events = Helpers::settingListString("messaging_events");
    std::vector<Text> _attributes = Helpers::settingListString("messaging_attributes");
};

class AppAnalyticsProvider : public AnalyticsProvider {
public:
    AppAnalyticsProvider() {
        AnalyticsService::setUser(Game::Me()->id());
        CrashService::setUser(Game::Me()->id());
        AnalyticsService::enable(true);
    }

private:
    void logEvent(const Text& name, Map* parameters) override {
        if (admits(_appAnalyticsEventTokens, name)) AnalyticsService::log(name, asTexts(parameters));
    }
    void setAnalyticsOptOut(bool optedOut) override { AnalyticsService::enable(!optedOut); }

    std::vector<Text> _appAnalyticsEventTokens = Helpers::settingListString("app_analytics_events");
};

using ProviderPtr = std::unique_ptr<AnalyticsProvider>;

// They are told in this order.
const AnalyticsProviderKind providerKinds[] = {
    {"attribution",
     []() -> ProviderPtr {
         // Also when the player before this one has switched it off.
         return AttributionSdkWrapper::IsStarted() ? std::make_unique<AttributionAnalyticsProvider>() : nullptr;
     }},
    {"messaging", []() -> ProviderPtr { return std::make_unique<MessagingAnalyticsProvider>(); }},
    {"app_analytics", []() -> ProviderPtr { return std::make_unique<AppAnalyticsProvider>(); }},
};
}  // namespace
