#pragma once

#include "common/analytics/analytics_manager.hpp"

// Tells with a reward or a cost how many bingo tokens, power-ups, pink tickets and club balls the player has, and how
// many come or go.
class AnalyticsBingo : public AnalyticsClient {
public:
    void AddZMLDeltas(Map& parameters, TabulonML& expression, bool negativeDeltas) override;
};
