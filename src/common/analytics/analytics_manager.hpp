#pragma once

#include "data/ml/tabulon_ml.hpp"

class AnalyticsClient;

// Where the whole game reports what its players do: events, purchases and what is known of a player. It tells all
// providers that the settings name. Until a player's record has come they hear nothing, and nothing is kept for
// later; for another player they are made anew.
namespace AnalyticsManager {
void LogEvent(const Text& name);
void LogEvent(const Text& name, Map parameters);
// What a store has sold stands under "purchase_event_args" or "productInfo", as a map of "product", "transaction",
// "price" and "currency". Its receipt stays out: reports are logged.
void LogTransactionEvent(const Text& name, Map purchaseData, const TabulonMLPtr& payout = {});
void LogAttribute(const Text& name, const Value& value);
void SetPresetParameter(const Text& key, const Value& value);
void setAnalyticsOptOut(bool optedOut);  // who has opted out is reported to nobody

// By the start-up, once: from now on reports what changes about whoever is signed in.
void FollowPlayer();

AnalyticsClient* Client();  // none before the first report of a player who has signed in
}  // namespace AnalyticsManager

// Adds what this game wants to know with a reward or a cost. This one adds nothing.
class AnalyticsClient {
public:
    virtual ~AnalyticsClient() = default;
    virtual void AddZMLDeltas(Map& /*parameters*/, TabulonML& /*expression*/, bool /*negativeDeltas*/) {}
};

namespace DictionaryExtensions {
// The player's balances, and how the expression changes them.
void AnalyticsDeltas(Map& parameters, TabulonML& expression, bool negativeDeltas = false);
}  // namespace DictionaryExtensions
