#pragma once

#include "data/ml/tabulon_ml.hpp"

// One outside service that counts what players do. It gets every report and decides what it passes on. All are given
// the same map, one after the other.
class AnalyticsProvider {
public:
    virtual ~AnalyticsProvider() = default;

    virtual void logEvent(const Text& /*name*/, Map* /*parameters, or none*/) {}
    virtual void logTransactionEvent(const Text& /*name*/, Map& /*purchaseData*/, const TabulonMLPtr& /*payout*/) {}
    virtual void logAttribute(const Text& /*name*/, const Value& /*value*/) {}
    virtual void setAnalyticsOptOut(bool /*optedOut*/) {}
    void setPresetParameter(const Text& key, Value value) { _presetParameters.set(key, std::move(value)); }

protected:
    Map _presetParameters;
};

// Makes a provider known under the word by which the setting "analytics_providers" asks for it. It may give none where
// the service cannot be used. Providers are told in the order in which one file declares their kinds.
class AnalyticsProviderKind {
public:
    using Maker = std::unique_ptr<AnalyticsProvider> (*)();
    AnalyticsProviderKind(std::string_view name, Maker maker);

    const std::string_view word;
    const Maker make;
};
