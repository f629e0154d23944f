/*
 * Connects the game with the attribution service and passes device ids on to the game's server.
 * `AttributionSdkWrapper::Init` subscribes to the service's reports and links, then starts it. A
 * report of a session that went through leads to a request for the service's id, which a flag lets
 * through to the server once; other reports are only logged, and links go to RunParameters. Apart
 * from this, `LogAdvertisingId` asks for the ids of the store that the build is for.
 */
#include "services/analytics/attribution.hpp"

#include "common/analytics/marketing.hpp"
#include "common/platform/device.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_row.hpp"
#include "engine/services/insight/attribution.hpp"
#include "framework/links/run_parameters.hpp"
#include "net/commands/account/session.hpp"

namespace {
struct AttributionState {
    bool _adidLogged = false;
    bool _isStarted = false, _isEnabled = false;
    ScopedConnection sent, link;
};
PerWorld<AttributionState> attributionState;

std::string said(const Value& report, const char* entry) {
    return Convert::text(report[entry]).string();
}

void logAttributionId(const Value& id) {
    // An empty id returns before the flag is touched, so the next successful session asks again.
    // The flag is tested here as well as before the request, because two requests may be under way
    // before the first answer.
    if (id.text().empty() || std::exchange(attributionState->_adidLogged, true)) return;
    ServerBase::InstallAttributionMap(id.text());
}

void sessionTrackingComplete() {
    if (attributionState->_adidLogged) return;
    bool amazon = Config::DistributionPlatform() == DistributionPlatform::AmazonApps;
    AttributionService::id(amazon ? "amazon" : "own", logAttributionId);
}

void onSessionFailure(const Value& report) {
    Helpers::LogError("Session tracking failed");
    Helpers::LogError("Adid: " + said(report, "id"));
    Helpers::LogError("Message: " + said(report, "message"));
    Helpers::LogError("Response: " + said(report, "response"));
}

void logEventReport(const Value& report) {
    Helpers::Log("Message: " + said(report, "message"));
    Helpers::Log("Event token: " + said(report, "token"));
    if (!report["done"].flag()) Helpers::Log("Will retry: " + said(report, "willRetry"));
    Helpers::LogError("Response: " + said(report, "response"));
}

void onAttributionReport(const Value& report) {
    if (report["kind"].text() != "session") return logEventReport(report);
    if (report["done"].flag()) return sessionTrackingComplete();
    onSessionFailure(report);
}

void logAdvertisingId(const Value& id) {
    ServerBase::LogAdvertisingId(id.text());
}
void logVendorId(const Value& id) {
    ServerBase::LogVendorId(id.text());
}
}  // namespace

bool AttributionWrapper::canInit() {
    return !Helpers::AttributionToken().empty() && Config::HardwarePlatform() != HardwarePlatform::WebGL;
}

void AttributionWrapper::Init(Action completion) {
    // The completion belongs to RunParameters alone, so the start-up does not depend on the
    // service, which is left out where `canInit` is false.
    RunParameters::Initialize(std::move(completion));
    if (canInit()) AttributionSdkWrapper::Init();
}

void AttributionSdkWrapper::Init() {
    // Both handlers are connected before `start`, or a report or link raised while it runs could
    // be missed.
    attributionState->sent = AttributionService::onSent().add(onAttributionReport);
    attributionState->link = AttributionService::onLink().add(
        [](const Value& link) { RunParameters::DeepLinkActivated(link["address"].text()); });
    AttributionService::start(
        {{"token", Helpers::AttributionToken()}, {"production", true}, {"log", "verbose"}, {"opensLinks", true}});
    attributionState->_isStarted = attributionState->_isEnabled = true;
}

void AttributionSdkWrapper::SetEnabled(bool enabled) {
    AttributionService::enable(enabled);
    // `_isStarted` is left alone, so a service that is switched off still counts as started.
    attributionState->_isEnabled = enabled;
}

bool AttributionSdkWrapper::IsStarted() {
    return attributionState->_isStarted;
}

bool AttributionSdkWrapper::IsEnabled() {
    return attributionState->_isEnabled;
}

// A goal without the column of this store gives an empty token; the other store's token is not
// used in its place.
Text AttributionSdkWrapper::TokenOf(const TypeRow& goal) {
    bool amazon = Config::DistributionPlatform() == DistributionPlatform::AmazonApps;
    const char* column = amazon ? "amazon_attribution_token" : "attribution_token";
    return goal.hasColumn(column) ? goal.getString(column) : Text();
}

void AttributionSdkWrapper::TrackEvent(const Text& token, const Map& details) {
    AttributionService::track(token, details);
}

void AttributionSdkWrapper::LogAdvertisingId() {
    switch (Config::DistributionPlatform()) {
        case DistributionPlatform::AmazonApps:
            return AttributionService::id("amazon", logAdvertisingId);
        case DistributionPlatform::GooglePlay:
            AttributionService::id("google", logAdvertisingId);
            // The app set id goes to the server as the vendor id. With no failure callback the
            // Android version is not looked at.
            return fetchAppSetId(logVendorId, {});
        case DistributionPlatform::AppleAppStore:
            AttributionService::id("apple", logAdvertisingId);
            return AttributionService::id("appleVendor", logVendorId);
        case DistributionPlatform::FacebookCanvas:
        case DistributionPlatform::Dev:
            return;
    }
}

void AttributionSdkWrapper::fetchAppSetId(IdCallback success, IdCallback failure) {
    constexpr int32_t firstWithAppSets = 30;
    // Level 29 reports a failure here and 30 does not. An answer without an id reports one too, so
    // `failure` must bear being called twice.
    if (failure && Helpers::getAndroidSDKVersion() < firstWithAppSets) failure("ApiLevel is too low");
    // The callbacks are copied into the handler, as the answer can come after this function has
    // returned.
    AttributionService::appSetId([success, failure](const Value& answer) {
        if (!answer["id"].ifText()) {
            Helpers::LogError("Failed to get App Set ID: " + said(answer, "error"));
            if (failure) failure(said(answer, "error"));
            return;
        }
        Helpers::Log("App Set ID: " + said(answer, "id") + ", Scope: " + said(answer, "scope"));
        if (success) success(answer["id"].text());
    });
}
