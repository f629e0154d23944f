#include "boot/start_up.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "services/analytics/attribution.hpp"

namespace {
const StartUp::Step analyticsSteps[] = {
    {StartUp::Layer::Wiring, AnalyticsManager::FollowPlayer},
    {StartUp::Layer::Services, AttributionWrapper::Init},
    {StartUp::Layer::Background, AttributionSdkWrapper::LogAdvertisingId},
};
}  // namespace
