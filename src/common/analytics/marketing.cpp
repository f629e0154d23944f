#include "common/analytics/marketing.hpp"

#include "common/analytics/analytics_manager.hpp"
#include "common/settings/config.hpp"
#include "common/settings/secret_words.hpp"
#include "common/settings/settings.hpp"
#include "engine/services/insight/attribution.hpp"
#include "engine/services/people/social.hpp"

namespace {
bool attributes() {
    return Config::HardwarePlatform() != HardwarePlatform::WebGL && !Helpers::AttributionToken().empty();
}

bool isDigit(char c) {
    return c >= '0' && c <= '9';
}
bool isLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}
}  // namespace

Text Helpers::AttributionToken() {
    bool amazon = Config::DistributionPlatform() == DistributionPlatform::AmazonApps;
    return amazon ? Config::AttributionAmazonToken : Config::AttributionToken;
}
void Helpers::AttributionEvent(const Text& token) {
    if (!attributes()) return;
    AnalyticsManager::LogEvent(token);
    AttributionService::track(token);
}
void Helpers::AttributionRevenueEvent(double revenue, const Text& currency, const Text& transactionId) {
    if (!attributes() || settingInt("log_purchase_attribution", 1) == 0) return;
    AnalyticsManager::LogEvent("attribution_revenue_token",
                               {{"revenue", revenue}, {"currency", currency}, {"transactionId", transactionId}});
}

void Helpers::LogFacebookLevelEvent(float level, Map parameters) {
    parameters.set("fb_level", level);
    SocialService::log("fb_mobile_level_achieved", parameters);
}
void Helpers::LogFacebookTutorialEvent(const Text& contentData, Map parameters) {
    parameters.set("fb_content_type", contentData);
    SocialService::log("fb_mobile_tutorial_completion", parameters);
}

std::string Helpers::ToAnalyticsSafeName(std::string_view name) {
    std::string safe;
    for (char c : name) {
        if (c == ' ') c = '_';
        if (c == '_' || isDigit(c) || isLetter(c)) safe += c;
    }
    return !safe.empty() && isDigit(safe[0]) ? "fire_" + safe : safe;
}
