/*
 * Hands the start-up the functions of analytics and attribution that it is to run, each step under
 * its own operation.
 */
#include "common/analytics/analytics_manager.hpp"
#include "framework/root/start_up.hpp"
#include "services/analytics/attribution.hpp"

namespace {
const StartUp::Wiring analyticsWiring(AnalyticsManager::FollowPlayer);
const StartUp::Step analyticsSteps[] = {
    {StartUp::Operation::AttributionInit, AttributionWrapper::Init},
    {StartUp::Operation::LogAdvertisingId, AttributionSdkWrapper::LogAdvertisingId},
};
}  // namespace
