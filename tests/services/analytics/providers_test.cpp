/*
 * Logs events, attributes and purchases and compares the calls that come out at the scripted
 * outside services. The constructor sets the lists and tokens that decide what each provider lets
 * through. A test then picks a store with start(), which sets up attribution and logs one event,
 * and reads the new calls as text with asked(). Because asked() remembers how far it has read,
 * each comparison covers only what happened since the one before.
 */
#include "common/analytics/analytics_manager.hpp"
#include "engine/platform/profile.hpp"
#include "engine/services/scripted_outside.hpp"
#include "framework/links/run_parameters.hpp"
#include "services/analytics/attribution.hpp"
#include "tests/net/server_test.hpp"

namespace {
using Shop = PlatformProfile::Shop;

class ProvidersTest : public ServerTest {
protected:
    ProvidersTest() {
        setting("analytics_providers", R"(["app_analytics", "messaging", "attribution"])");
        setting("analytics_client_class", "AnalyticsBingo");
        setting("attribution_tokens", R"({"won": "w1", "amazon_won": "w2"})");
        setting("attribution_purchase_tokens",
                R"({"attribution_revenue_token": "r1", "amazon_attribution_revenue_token": "r2"})");
        setting("messaging_events", R"(["won", "purchase", "transaction"])");
        setting("messaging_attributes", R"(["level", "tags"])");
        setting("app_analytics_events", R"(["won"])");
    }
    void start(Shop shop) {
        // The store is set before Init and the first event, so that both already run with it.
        PlatformProfile::current().shop = shop;
        AttributionWrapper::Init({});
        AnalyticsManager::LogEvent("first");
        // Throws away the calls of the start-up, so that a test compares only its own.
        asked();
    }
    // What the outside services were asked since the last time.
    std::string asked() {
        std::string all;
        for (; _heard < outside.calls().size(); ++_heard) {
            auto& call = outside.calls()[_heard];
            all += call.service + "." + call.operation + Json::write(call.arguments) + "\n";
        }
        // Without the quotes the expected texts are easy to read, but a text and a number look
        // alike: "1.5" and 1.5 both come out as price:1.5.
        std::erase(all, '"');
        return all;
    }
    // The product is named twice on purpose, p inside purchase_event_args and other outside it, to
    // show which one is passed on.
    static Map purchase() {
        return {
            {"purchase_event_args", Map{{"product", "p"}, {"transaction", "t"}, {"price", 1.5}, {"currency", "EUR"}}},
            {"productID", "other"},
            {"shopItemId", 3}};
    }

    ScriptedOutside& outside = *ScriptedOutside::current();

private:
    // Index of the first call that asked() has not reported yet. The record of calls is not
    // emptied, so this may only grow.
    size_t _heard = 0;
};
}  // namespace

TEST_F(ProvidersTest, EachPassesOnWhatItsListAdmitsInAFixedOrder) {
    start(Shop::Google);
    // The event is on both event lists and has a token, so all three providers pass it on.
    // Attribution comes first and analytics last, the reverse of their order in the setting.
    AnalyticsManager::LogEvent("won", {{"n", 2}});
    EXPECT_EQ(asked(),
              "attribution.track{token:w1,details:{parameters:{n:2}}}\n"
              "messaging.log{event:won,properties:{n:2}}\n"
              "analytics.log{event:won,parameters:{n:2}}\n");

    // None of these five gets through: lost is on no list, the purchase has neither currency nor
    // price, the transaction has item 0 and no cost, secret is not a listed attribute, and tags is
    // listed but its value is a list.
    AnalyticsManager::LogEvent("lost");
    AnalyticsManager::LogEvent("purchase", {{"iap_id", 4}});
    AnalyticsManager::LogTransactionEvent("transaction", {{"iapTypeID", 0}});
    AnalyticsManager::LogAttribute("secret", 1);
    AnalyticsManager::LogAttribute("tags", List{1, 2});
    EXPECT_EQ(asked(), "");

    AnalyticsManager::LogAttribute("level", 3);
    // A purchase brings its own currency, while the transaction below has only usd_cost and is
    // reported in USD, with quantity 1 and its whole data as properties.
    AnalyticsManager::LogEvent("purchase", {{"iap_id", 4}, {"currencyCode", "EUR"}, {"price", "1.5"}});
    AnalyticsManager::LogTransactionEvent("transaction", {{"iapTypeID", 4}, {"usd_cost", "0.5"}});
    EXPECT_EQ(
        asked(),
        "messaging.setAttribute{name:level,value:3}\n"
        "messaging.logPurchase{product:4,currency:EUR,price:1.5}\n"
        "messaging.logPurchase{product:4,currency:USD,price:0.5,quantity:1,properties:{iapTypeID:4,usd_cost:0.5}}\n");
}

TEST_F(ProvidersTest, APurchaseIsAttributedWithTheStoresOwnIds) {
    start(Shop::Apple);
    Map data = purchase();
    AnalyticsManager::LogTransactionEvent("attribution_transaction", data);
    EXPECT_EQ(asked(),
              "attribution.track{token:r1,details:{revenue:1.5,currency:EUR,transaction:t,"
              "parameters:{productID:p,transactionID:t,shopItemId:3}}}\n");
    // The call changes the map it is given: productID was there as other and is gone afterwards.
    // Whoever needs the data later must keep a copy.
    EXPECT_FALSE(data.has("productID"));
}

TEST_F(ProvidersTest, TheAmazonStoreHasTokensOfItsOwn) {
    start(Shop::Amazon);
    AnalyticsManager::LogTransactionEvent("attribution_transaction", purchase());
    // The three closing braces right after transactionID show that it is the last parameter, so
    // shopItemId, which follows it on Apple, is not sent here.
    EXPECT_THAT(asked(), testing::AllOf(testing::HasSubstr("token:r2"), testing::HasSubstr("transactionID:t}}}")));
    AnalyticsManager::LogEvent("won");
    // Only the beginning is compared, because the other providers add their lines after it.
    EXPECT_THAT(asked(), testing::StartsWith("attribution.track{token:w2"));
}

TEST_F(ProvidersTest, TheNextPlayerIsNamedAndHisOptOutSwitchesAllOff) {
    start(Shop::Google);
    Game::setMe(TabulonAuthorityServer::Singleton().get<User>("43"));
    Game::Me()->personal()->set("analytics_opted_out", 1);
    AnalyticsManager::LogEvent("first");
    // Analytics is switched on for the new player before his opt-out switches it off again, so the
    // last call for each service is the one that counts.
    EXPECT_EQ(asked(),
              "analytics.setUser{id:43}\ncrashes.setUser{id:43}\nanalytics.enable{on:true}\n"
              "attribution.enable{on:false}\nmessaging.enable{on:false}\nanalytics.enable{on:false}\n");

    Game::setMe(TabulonAuthorityServer::Singleton().get<User>("44"));
    AnalyticsManager::LogEvent("first");
    EXPECT_THAT(asked(), testing::HasSubstr("attribution.enable{on:true}")) << "it was his alone";
}

TEST_F(ProvidersTest, TheWebTellsNobody) {
    start(Shop::Canvas);
    AnalyticsManager::LogEvent("won");
    AttributionSdkWrapper::LogAdvertisingId();
    // Looks at the whole record and not at asked(), so that a call made during start() would fail
    // the test too.
    EXPECT_THAT(outside.calls(), testing::IsEmpty());
}

TEST_F(ProvidersTest, TheAttributionIdReachesTheServerOnceAndLinksAreKept) {
    start(Shop::Google);
    // Three rounds: an empty id sends nothing, a1 is sent, and the same a1 again is not.
    for (auto [id, sent] : {std::pair{"", ""}, {"a1", "InstallAttributionMap"}, {"a1", ""}}) {
        outside.answerNext("attribution", "id", id);
        outside.say("attribution", "sent", Map{{"kind", "session"}, {"done", true}});
        frames(6);
        EXPECT_EQ(commands(), sent);
    }
    outside.say("attribution", "link", Map{{"address", "marigale://any?source=mail"}});
    frames(2);
    EXPECT_EQ(RunParameters::LaunchParam("source"), "mail");
}

TEST_F(ProvidersTest, EachStoreHasItsAdvertisingIds) {
    // Both ids have an answer for all stores, so a command that is missing below was held back by
    // the store and not by a silent service.
    outside.play(*read(R"({"attribution": {"id": {"answer": "x"}, "appSetId": {"answer": {"id": "y"}}}})").ifMap());
    Config::setBatchServerRequests(false);
    for (auto [shop, sent] : {std::pair{Shop::Google, "LogAdvertisingId LogVendorId"},
                              {Shop::Apple, "LogAdvertisingId LogVendorId"},
                              {Shop::Amazon, "LogAdvertisingId"},
                              {Shop::None, ""}}) {
        PlatformProfile::current().shop = shop;
        AttributionSdkWrapper::LogAdvertisingId();
        frames(8);
        EXPECT_EQ(commands(), sent);
    }
}
