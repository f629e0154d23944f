/*
 * Checks what reaches analytics providers, and when. A provider that writes down what it is told
 * in one string is chosen by a setting, and the tests script the server's replies. Events count
 * only once the player and his choice about tracking are known; earlier ones are dropped, not kept
 * for later.
 */
#include "common/analytics/analytics_manager.hpp"
#include "common/analytics/analytics_provider.hpp"
#include "common/analytics/marketing.hpp"
#include "engine/platform/profile.hpp"
#include "engine/services/scripted_outside.hpp"
#include "net/commands/progress/things.hpp"
#include "tests/net/server_test.hpp"

namespace {
std::string heard;

class Listener : public AnalyticsProvider {
    void logEvent(const Text& name, Map* parameters) override {
        // Parameters may be null; a space then closes the entry.
        heard += name.string() + (parameters ? Json::write(*parameters) : " ");
    }
    void logAttribute(const Text& name, const Value& value) override {
        heard += name.string() + "=" + Convert::text(value).string();
    }
    void setAnalyticsOptOut(bool optedOut) override { heard += optedOut ? "off " : "on "; }
};
// Makes the listener selectable by the name that the fixture puts into the setting.
const AnalyticsProviderKind listener("listener", []() -> std::unique_ptr<AnalyticsProvider> {
    return std::make_unique<Listener>();
});

class AnalyticsTest : public ServerTest {
protected:
    AnalyticsTest() {
        // The string is shared by the tests and may hold leftovers.
        heard.clear();
        setting("analytics_providers", R"(["listener"])");
        setting("analytics_client_class", "AnalyticsBingo");
    }
    // Empties the string as it is read, so each check sees what came since the last.
    static std::string hear() { return std::exchange(heard, {}); }
};
}  // namespace

TEST_F(AnalyticsTest, ProvidersHearOfThePlayerOnceHeHasSignedIn) {
    Ref<User> me(Game::Me().get());
    Game::setMe({});
    AnalyticsManager::LogEvent("early");
    EXPECT_EQ(hear(), "");
    Game::setMe(me);
    AnalyticsManager::LogEvent("late", {{"a", 1}});
    // "on" comes first: the provider learns the choice before the first event.
    EXPECT_EQ(hear(), R"(on late{"a":1})");
}

TEST_F(AnalyticsTest, NothingIsToldOfAnotherPlayerBeforeHisChoiceIsKnown) {
    AnalyticsManager::FollowPlayer();
    Game::setMe(TabulonAuthorityServer::Singleton().get<User>("43"));
    AnalyticsManager::LogEvent("early");
    Game::Me()->personal()->set("analytics_opted_out", 1);
    (*ServerBase::OnAfterGetMe)();
    AnalyticsManager::LogEvent("late");
    // Both events are missing, since the choice turned out to be no.
    EXPECT_EQ(hear(), "off ");
    AnalyticsManager::setAnalyticsOptOut(false);
    AnalyticsManager::LogEvent("again");
    EXPECT_EQ(hear(), "on again ");
}

TEST_F(AnalyticsTest, ARewardIsToldWithBalancesAndChanges) {
    (*Game::Me())["currencies"]->getOrCreate(14)->setNativeData({{"type", 14}, {"amount", 8}});
    AnalyticsManager::LogEvent("first");
    // Throws away the opening "on" and the first event.
    hear();
    auto reward =
        TabulonML::Make(R"([{"type":"cell","rowSet":"currencies","rowKey":"14","column":"amount","target":3},)"
                        R"({"type":"cell","rowSet":"currencies","rowKey":"7","column":"amount","target":2}])");
    Map report;
    // With true the targets count as costs: 3 of currency 14 gives pinkTicketDelta -3, 2 of
    // currency 7 gives powerUpDelta -2. The bank shows 8, the balance without the change.
    DictionaryExtensions::AnalyticsDeltas(report, *reward, true);
    EXPECT_EQ(Json::write(report), R"({"bingoTokenBank":0,"powerUpBank":0,"pinkTicketBank":8,"clubBallBank":0,)"
                                   R"("bingoTokenDelta":0,"powerUpDelta":-2,"pinkTicketDelta":-3,"clubBallDelta":0})");
}

TEST_F(AnalyticsTest, ALevelIsReportedAsAnEventAndAsAnAttribute) {
    AnalyticsManager::FollowPlayer();
    answer = [](const Map&) { return R"({"code":1,"new_level":8,"payout":[]})"; };
    Game::Me()->levelUp();
    // Gives the scripted reply time to arrive; the reported level 8 comes from it.
    frames(3);
    EXPECT_EQ(hear(), R"(on levelUp{"levelAchieved":8,"platform":"Dev"}level=8)");
}

TEST_F(AnalyticsTest, OnlyWhatWasCraftedIsReported) {
    // Crafting all is answered with code 7, a single craft with 1, and only the latter may be
    // reported.
    answer = [](const Map& post) { return post["craftAll"] == Value("1") ? R"({"code":7})" : R"({"code":1})"; };
    ServerBase::CraftingRecipe(5, tells(), true);
    frames(3);
    EXPECT_EQ(hear(), "");
    ServerBase::CraftingRecipe(6, tells(), false);
    frames(3);
    EXPECT_EQ(hear(), R"(on craftItem{"craftingRecipeId":"6"})");
    // The caller hears of both replies, though analytics hears of one.
    EXPECT_EQ(take(), "CraftingRecipe:7 CraftingRecipe:1 ");
}

TEST_F(AnalyticsTest, AttributionEndsAtTheWebAndTheSetting) {
    Helpers::AttributionEvent("tok");
    Helpers::AttributionRevenueEvent(1.5, "EUR", "t1");
    EXPECT_EQ(hear(), R"(on tok attribution_revenue_token{"revenue":1.5,"currency":"EUR","transactionId":"t1"})");
    setting("log_purchase_attribution", "0");
    Helpers::AttributionRevenueEvent(1.5, "EUR", "t2");
    // On Canvas the attribution event is not reported, unlike the same call above.
    PlatformProfile::current().shop = PlatformProfile::Shop::Canvas;
    Helpers::AttributionEvent("tok");
    EXPECT_EQ(hear(), "");
    EXPECT_EQ(ScriptedOutside::current()->calls("attribution", "track").size(), 1u);
}

TEST(AnalyticsNames, AreSafe) {
    EXPECT_EQ(Helpers::ToAnalyticsSafeName("Level 2 Done!"), "Level_2_Done");
    // A leading digit gets a prefix. Characters that are not allowed at the end vanish, so the
    // next name is left empty.
    EXPECT_EQ(Helpers::ToAnalyticsSafeName("3 stars"), "fire_3_stars");
    EXPECT_EQ(Helpers::ToAnalyticsSafeName("é!"), "");
}
