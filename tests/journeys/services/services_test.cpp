#include "engine/files/files.hpp"
#include "engine/files/settings.hpp"
#include "engine/services/people/social.hpp"
#include "engine/services/scripted_outside.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/passes/events/reward_milestones_operation.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/root/game.hpp"
#include "services/accounts/publishing_engine.hpp"
#include "services/notifications/notification_wrapper.hpp"
#include "tests/journeys/support/round_journey.hpp"

namespace {
std::function<void()> accountsSay(std::string what) {
    return [what] {
        ScriptedOutside::current()->play(
            *Files::readJson(Files::resources(), "services/accounts-" + what + ".json").ifMap());
    };
}

class ServicesJourney : public RoundJourney {
protected:
    // One entry of each time that a service was asked this.
    static std::vector<std::string> told(const char* service, const char* operation, const char* entry) {
        std::vector<std::string> all;
        for (const Map& call : ScriptedOutside::current()->calls(service, operation))
            all.push_back(Convert::text(call[entry]).string());
        return all;
    }
    void openPanel(const char* title) {
        tap("developer");
        tapText(title);
    }
    static PublishingSession::ConnectedState stateOf(AuthenticationPlatform platform) {
        return PublishingEngine::CurrentSession()->getConnectionState(platform);
    }
};

using SignInCase = std::tuple<const char*, const char*>;
class SignInJourney : public Journey, public testing::WithParamInterface<SignInCase> {};
}  // namespace

TEST_P(SignInJourney, ThePlayerGetsInAndIsKnownAgain) {
    auto [profile, answer] = GetParam();
    begin({.profile = profile, .prepare = accountsSay(answer)});
    StoredObjects::Name first = me();
    restart(day);
    EXPECT_EQ(me(), first);
}
INSTANTIATE_TEST_SUITE_P(Devices, SignInJourney,
                         testing::Combine(testing::Values("desktop", "phone-android", "phone-amazon", "iphone-notch"),
                                          testing::Values("yes", "no", "nothing")),
                         [](const auto& each) {
                             std::string name = std::string(std::get<0>(each.param)) + "_" + std::get<1>(each.param);
                             std::erase(name, '-');
                             return name;
                         });

TEST_F(ServicesJourney, ABrowserAsksUntilAnAccountSaysWhoPlays) {
    begin({.profile = "web", .waits = false, .prepare = accountsSay("nothing")});
    waitFor([&] { return dialog<ModalMessage>(); }, 12);
    restartAndStay();
    waitFor([&] { return dialog<ModalMessage>(); }, 12);
    look("who plays");
    accountsSay("no")();
    tapText("button_connect");
    run(2);
    accountsSay("yes")();
    tapText("button_connect");
    waitFor([] { return Game::Context(); });
    StoredObjects::Name first = me();
    EXPECT_EQ(ScriptedOutside::current()->calls("social", "logIn").size(), 3u);

    begin({.profile = "web"});
    StoredObjects::Name second = me();
    EXPECT_FALSE(second == first);
    begin({.profile = "web"});
    EXPECT_EQ(me(), second) << "his card is good for each browser";
}

TEST_F(ServicesJourney, AConnectedAccountBringsThePlayerToAnotherDeviceWhoseOwnIsNotLost) {
    begin({.player = "dev", .profile = "iphone-notch"});
    StoredObjects::Name first = me();
    openPanel("Accounts");
    tapText("They say no");
    tapText("Ask Facebook");
    run(1);
    EXPECT_EQ(stateOf(AuthenticationPlatform::Facebook), PublishingSession::ConnectedState::NotConnected);
    tapText("They say yes");
    tapText("Ask Facebook");
    look("connected");
    EXPECT_TRUE(shows("Facebook connected"));
    EXPECT_EQ(me(), first);
    server.setRow(me(), "crafting_recipes", "1101", {{"type", 1101}, {"crafts", 1}});
    server.setRow(me(), "currencies", "25", {{"amount", 13}});
    Map choices = stored("personal").ifMap()->copy();
    for (const char* refused : {"targeted_ads_opted_out", "notifs_disabled"}) choices.set(refused, 1);
    server.setRow(me(), "personal", "", choices);

    begin({.player = "dev", .profile = "phone-android"});
    StoredObjects::Name second = me();
    EXPECT_NE(second, first);
    Settings::current().set("practice_login", R"({"user": "practice-social"})");  // as there
    openPanel("Accounts");
    tapText("Ask Facebook");
    waitFor([&] { return me() == first; });
    look("the other player", 2);
    EXPECT_EQ(PublishingEngine::CurrentSession()->getForeignId(AuthenticationPlatform::DeviceID), Text(second.id));
    auto& event = *LiveOps::ActiveItems<RewardMilestonesLiveOperation>().at(0);
    EXPECT_TRUE(event.isReady());
    EXPECT_EQ(event.getPremiumItemCount(), 13);
    EXPECT_EQ(ProgressCraftingLiveOperation::GetActiveLiveOp()->getActiveRoomNode()->childNodes()[0].crafts(), 1);
    EXPECT_THAT(told("ads", "setOption", "value"), testing::ElementsAre("True", "False", first.id, "False", "True"))
        << "consent and doNotSell of each";
    EXPECT_EQ(NotificationWrapper::GetUserPermissionState(), NotificationWrapper::Permission::Denied);

    restart();
    EXPECT_EQ(me(), first);
    SocialService::logOut();
    run(0.1);
    restartAndStay();
    waitFor([&] { return shows("card_lost_text"); }, 20);
    back();
    reachLobby();
    EXPECT_EQ(me(), second);
}

TEST_F(ServicesJourney, TheServicesHearOfAPurchaseAFilmAndARound) {
    using testing::ElementsAre;
    begin({.player = "dev", .rows = R"({"currencies": {"100": {"amount": 0}}})", .profile = "phone-android"});
    run(0.5);
    openPanel("Offers");
    tap("item12003/buy");
    tapText("practice_purchase_buy");
    run(4);
    tapText("button_collect");
    run(4);
    tap("item12052/buy");
    run(10);
    tapText("button_collect");
    run(4);
    Game::loadContext("contextProgressionLobby");
    run(2);
    startRound({.cards = 1});
    EXPECT_EQ(told("messaging", "showMessages", "when").back(), "later");
    playToTheEnd(Hands::Daubs);
    backToLobby();

    EXPECT_TRUE(waitFor([] { return told("messaging", "showMessages", "when").back() == "now"; }));
    EXPECT_THAT(told("analytics", "log", "event"),
                ElementsAre("enters_lobby", "enters_lobby", "game_played", "enters_lobby"));
    EXPECT_THAT(told("attribution", "track", "token"), ElementsAre("money1", "video1", "play01"));
    EXPECT_THAT(told("messaging", "logPurchase", "price"), ElementsAre("4.99"));
}

TEST_F(ServicesJourney, TheGameNetworkHasTheScoresOfThePlayer) {
    begin({.player = "dev", .profile = "phone-android"});
    openPanel("Accounts");
    tapText("Leaderboards");
    look("scores");
    EXPECT_TRUE(shows("board_level") && shows("12"));
    EXPECT_THAT(told("gaming", "reportScore", "score"), testing::ElementsAre("12", "0", "0", "0"));
}

TEST_F(ServicesJourney, SigningUpForOffersLinksThatAccount) {
    begin({.player = "dev", .profile = "phone-android"});
    openPanel("Accounts");
    for (const char* answer : {"They say nothing", "They say no", "They say yes"}) {
        EXPECT_EQ(stateOf(AuthenticationPlatform::Tamberlane), PublishingSession::ConnectedState::NotConnected);
        tapText(answer);
        tapText("Ask Tamberlane");
        waitFor([&] { return shows("Player "); });
    }
    EXPECT_EQ(stateOf(AuthenticationPlatform::Tamberlane), PublishingSession::ConnectedState::Connected);
}

TEST_F(ServicesJourney, APushAsksForLeaveAndTheAnswerIsKept) {
    using Permission = NotificationWrapper::Permission;
    begin({.player = "dev", .profile = "iphone-notch"});
    EXPECT_EQ(NotificationWrapper::GetUserPermissionState(), Permission::NotDetermined);
    ScriptedOutside::current()->answerNext("push", "askLeave", Map{{"allowed", false}});
    ScriptedOutside::current()->say("push", "opened", Map{{"data", Map{{"messagingPushPrompt", "pushPrompt"}}}});
    waitFor([] { return NotificationWrapper::GetUserPermissionState() == Permission::Denied; });

    openPanel("Badges and pushes");
    server.refuseNext("NotifToggle");
    tapText("Ask the player");
    run(2);
    EXPECT_TRUE(shows("Notifications are off."));
    server.loseNextReply("NotifToggle");
    tapText("Ask the player");
    look("allowed", 2);
    EXPECT_TRUE(shows("Notifications are on."));
    EXPECT_EQ(stored("personal")["notifs_disabled"], Value(0));

    ScriptedOutside::current()->say("push", "token", Map{{"token", "t1"}});
    waitFor([&] { return stored("_identifiers", "android_notif_token")["value"] == Value("t1"); });
    EXPECT_EQ(stored("_identifiers", "vendor")["value"], Value("practice-id"));

    restart();
    EXPECT_EQ(NotificationWrapper::GetUserPermissionState(), Permission::Authorized);
    EXPECT_EQ(Settings::current().integer(NotificationWrapper::PreferenceKey()), 1);
}

TEST_F(ServicesJourney, ACodeThatCameInARoundWaitsForTheLobby) {
    begin("settled");
    playStory({});
    RunParameters::DeepLinkActivated("marigale://bonusCode/MARIGOLD");
    run(2);
    EXPECT_TRUE(server.commands("BonusCode").empty());
    restart(minute);
    tapText("button_collect");  // what the round owed him
    EXPECT_TRUE(waitFor([&] { return server.commands("BonusCode").size() == 1; }));
    run(1);
    restart(minute);
    run(8);
    EXPECT_EQ(server.commands("BonusCode").size(), 1u);
}

TEST_F(ServicesJourney, ALinkBringsAllThatItNames) {
    begin("settled");
    RunParameters::DeepLinkActivated("marigale://x?customizationReward=102&bonusCode=MARIGOLD");
    run(2);
    EXPECT_TRUE(server.commands("CustomizationUnlock").empty()) << "one after the other";
    tapText("button_collect");
    EXPECT_TRUE(waitFor([&] { return server.commands("CustomizationUnlock").size() == 1; }));
    EXPECT_EQ(server.commands("BonusCode").size(), 1u);
}

TEST_F(ServicesJourney, ANotificationThatOpensTheGameBringsItsGift) {
    begin({.profile = "phone-android", .prepare = [] {
               ScriptedOutside::current()->setFact("push", "launch",
                                                   Map{{"data", Map{{"uri", "marigale://bonusCode/MARIGOLD"}}}});
           }});
    look("gift", 3);
    EXPECT_EQ(server.commands("BonusCode").size(), 1u);
    auto reports = ScriptedOutside::current()->calls("analytics", "log");
    std::erase_if(reports, [](const Map& report) { return report["event"] == Value("enters_lobby"); });
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(reports[0]["event"], Value("bonusCodeRedeemed"));
    EXPECT_EQ(reports[0]["parameters"]["code"], Value("MARIGOLD"));
}
