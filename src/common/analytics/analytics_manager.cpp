#include "common/analytics/analytics_manager.hpp"

#include "common/analytics/analytics_bingo.hpp"
#include "common/analytics/analytics_provider.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "net/commands/parameter.hpp"
#include "net/commands/server_command.hpp"

namespace {
std::vector<const AnalyticsProviderKind*>& kinds() {
    static std::vector<const AnalyticsProviderKind*> all;  // filled before the program starts
    return all;
}

std::unique_ptr<AnalyticsClient> makeClient() {
    Text name = Helpers::settingString("analytics_client_class", "AnalyticsClient");
    if (Config::HardwarePlatform() == HardwarePlatform::WebGL) return std::make_unique<AnalyticsClient>();
    if (name == "AnalyticsBingo") return std::make_unique<AnalyticsBingo>();
    if (name != "AnalyticsClient") return {};
    Log::warning(
        "You do not have an Analytics Class for this project setup./n Create one for this project and "
        "analytics_client_class to the settings typetable.");
    return std::make_unique<AnalyticsClient>();
}

class Reports {
public:
    template <class Tell>
    void tell(Tell tell) {
        if (lastLoaded && *lastLoaded != Game::Me()) return;  // only his record says whether he has opted out
        if (_player != Game::Me()) initialize();
        if (_optedOut) return;
        for (auto& provider : _providers) tell(*provider);
    }
    void optOut(bool optedOut) {
        _optedOut = optedOut;
        for (auto& provider : _providers) provider->setAnalyticsOptOut(optedOut);
    }
    std::unique_ptr<AnalyticsClient> client;
    std::optional<Ref<User>> lastLoaded;  // the player whose record came last, where that is followed

private:
    void initialize() {
        _player = Game::Me().get();
        _providers.clear();
        client.reset();
        if (!_player) return;
        client = makeClient();
        if (Config::HardwarePlatform() != HardwarePlatform::WebGL) makeProviders();
        TabulonRowPtr personal = Game::Me()->personal();
        optOut(personal && personal->getInt("analytics_opted_out") == 1);
    }
    void makeProviders() {
        std::vector<Text> wanted = Helpers::settingListString("analytics_providers");
        for (const AnalyticsProviderKind* kind : kinds()) {
            if (std::find(wanted.begin(), wanted.end(), kind->word) == wanted.end()) continue;
            if (auto provider = kind->make()) _providers.push_back(std::move(provider));
        }
    }

    std::vector<std::unique_ptr<AnalyticsProvider>> _providers;
    Ref<User> _player;  // whom they were made for
    bool _optedOut = false;
};
PerWorld<Reports> reports;

void log(std::string_view kind, const Text& name, const std::string& what) {
    Helpers::Log("[Analytics]: " + std::string(kind) + " " + name.string() + " - " + what, "analytics");
}
}  // namespace

AnalyticsProviderKind::AnalyticsProviderKind(std::string_view name, Maker maker) : word(name), make(maker) {
    kinds().push_back(this);
}

void AnalyticsManager::LogEvent(const Text& name) {
    reports->tell([&](AnalyticsProvider& provider) { provider.logEvent(name, nullptr); });
    log("Log Event", name, "null");
}
void AnalyticsManager::LogEvent(const Text& name, Map parameters) {
    reports->tell([&](AnalyticsProvider& provider) { provider.logEvent(name, &parameters); });
    log("Log Event", name, Json::write(parameters));
}
void AnalyticsManager::LogTransactionEvent(const Text& name, Map purchaseData, const TabulonMLPtr& payout) {
    reports->tell([&](AnalyticsProvider& provider) { provider.logTransactionEvent(name, purchaseData, payout); });
    log("Transaction Event", name, Json::write(purchaseData));
}
void AnalyticsManager::LogAttribute(const Text& name, const Value& value) {
    reports->tell([&](AnalyticsProvider& provider) { provider.logAttribute(name, value); });
    log("Log Attribute", name, Convert::text(value).string());
}
void AnalyticsManager::SetPresetParameter(const Text& key, const Value& value) {
    reports->tell([&](AnalyticsProvider& provider) { provider.setPresetParameter(key, value); });
}
void AnalyticsManager::setAnalyticsOptOut(bool optedOut) {
    reports->optOut(optedOut);
}
void AnalyticsManager::FollowPlayer() {
    reports->lastLoaded = Ref<User>(Game::Me().get());
    ServerBase::OnAfterGetMe->add([] { reports->lastLoaded = Ref<User>(Game::Me().get()); });
    User::OnAttribute->add([](const Text& name, int32_t value) { LogAttribute(name, value); });
    User::OnLevelUp->add([](int32_t level, TabulonML& payout) {
        Map report{{"levelAchieved", level}, {"platform", toParameter(Config::DistributionPlatform())}};
        DictionaryExtensions::AnalyticsDeltas(report, payout);
        LogEvent("levelUp", report);
    });
}
AnalyticsClient* AnalyticsManager::Client() {
    return reports->client.get();
}

void DictionaryExtensions::AnalyticsDeltas(Map& parameters, TabulonML& expression, bool negativeDeltas) {
    if (AnalyticsClient* client = AnalyticsManager::Client())
        client->AddZMLDeltas(parameters, expression, negativeDeltas);
}
