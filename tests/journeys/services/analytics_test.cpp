#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "services/accounts/authentications.hpp"
#include "tests/journeys/support/round_journey.hpp"

namespace {
using testing::HasSubstr;

// What the game writes into its log about its players.
class AnalyticsJourney : public RoundJourney {
protected:
    void beginListening() {
        begin({.player = "dev",
               .rows = R"({"users": {"": {"verbose": 1, "log_analytics": 1}}, "currencies": {"100": {"amount": 0}}})",
               .profile = "phone-android",
               .prepare = [this] {
                   Log::onLine().add([this](LogKind, std::string_view line) { (_lines += line) += "\n"; });
               }});
    }
    // The events since the last time, each "name - parameters".
    std::string heard() {
        std::string events;
        std::string_view lines = _lines;
        for (size_t at = _heard; (at = lines.find("[Analytics]: ", at)) != lines.npos; ++at)
            events += lines.substr(at + 13, lines.find('\n', at) - at - 12);
        _heard = _lines.size();
        return events;
    }
    const std::string& lines() const { return _lines; }

private:
    std::string _lines;
    size_t _heard = 0;
};
}  // namespace

TEST_F(AnalyticsJourney, TheLogTellsOfAnEveningAndKeepsItsSecrets) {
    beginListening();
    EXPECT_THAT(heard(), HasSubstr("Log Event enters_lobby - null"));

    tap("dailyGift");
    tap("panel/StateAvailable/collect");
    waitFor([&] { return !dialog(); }, 20);
    EXPECT_THAT(heard(), HasSubstr(R"(Log Event daily_reward_last_claimed - {"last_claimed_time":)"));

    tap("dailySpin");
    tap("hub/press");
    run(12);
    std::string spin = heard();
    EXPECT_THAT(spin, HasSubstr("Log Event attribution_daily_spin_token - null"));
    EXPECT_THAT(spin, HasSubstr(R"(Log Event daily_spin_last_claimed - {"last_claim_time":)"));
    Game::loadContext("contextProgressionLobby");
    run(3);

    tap("developer");
    tapText("Offers");
    tap("item12003/buy");
    tapText("practice_purchase_buy");
    run(4);
    tapText("button_collect");
    run(4);
    tap("item12052/buy");
    run(10);
    std::string shop = heard();
    EXPECT_THAT(shop, HasSubstr("Transaction Event attribution_transaction - {"));
    EXPECT_THAT(shop, HasSubstr("Transaction Event transaction - {"));
    EXPECT_THAT(shop, HasSubstr(R"("usd_cost":"4.99")"));
    EXPECT_THAT(shop, HasSubstr("Log Event ad_show_rewarded - null"));
    EXPECT_THAT(shop, HasSubstr("Log Event attribution_video_token - null"));
    Game::loadContext("contextProgressionLobby");
    run(3);

    startRound({.cards = 3, .light = 2});
    std::string start = heard();
    EXPECT_THAT(start, HasSubstr("Log Event attribution_play_game_token - null\nLog Event 3_card_games - null\n"
                                 "Log Event super_played - null\n"));
    playToTheEnd(Hands::Daubs);
    backToLobby();
    run(2);
    std::string round = heard();
    EXPECT_THAT(round, HasSubstr(R"(Log Event game_played - {"game_sequence":)"));
    EXPECT_THAT(round, HasSubstr(R"("missed_daubs":)"));

    PublishingEngine::FacebookConnect("contextLoadAssetBundles", {}, "contextLoadUser");
    tapText("practice_login_go");
    waitFor([&] { return PublishingEngine::AuthenticationFacebook::Connected(); });
    run(5);
    waitForLobby();
    EXPECT_THAT(heard(), HasSubstr("Log Event attribution_facebook_token - null"));

    for (const Text& secret : {TabulonAuthorityServer::Singleton().credential().auth,
                               PublishingEngine::Authenication::known(AuthenticationPlatform::DeviceID).authKey,
                               PublishingEngine::Authenication::known(AuthenticationPlatform::Facebook).authKey,
                               Game::Me()->personal()->getString("chat_key")}) {
        ASSERT_FALSE(secret.empty());
        EXPECT_EQ(lines().find(secret.view()), std::string::npos) << lines().substr(lines().find(secret.view()), 200);
    }
}

TEST_F(AnalyticsJourney, TheFirstRoundReachesItsGoalsOnce) {
    begin();
    EXPECT_NE(send("PlayerMilestone")["code"], Value(1));
    EXPECT_NE(send("PlayerConversionClaim", {{"conversionId", 1}})["code"], Value(1));
    server.loseNextReply("PlayerConversionClaim");
    arriveAfterRound({});
    waitFor([&] { return stored("player_conversions", "1")["conversion_count"] == Value(1); });
    EXPECT_EQ(stored("personal")["player_milestone"], Value(1));
    run(3);
    restart();
    run(3);
    EXPECT_EQ(stored("player_conversions", "1")["conversion_count"], Value(1));
    EXPECT_EQ(stored("personal")["player_milestone"], Value(1));
    EXPECT_NE(send("PlayerConversionClaim", {{"conversionId", 1}})["code"], Value(1));
}
