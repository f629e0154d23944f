#include "boot/dialogs/modal_age_verification.hpp"
#include "boot/dialogs/terms_dialogs.hpp"
#include "boot/overlay/shared_loading.hpp"
#include "data/types/type_data_loader.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "engine/files/files.hpp"
#include "engine/files/memory_folder.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/text/label.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "services/accounts/authentications.hpp"
#include "services/practice/practice_pages.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
class WelcomeJourney : public Journey {
protected:
    void beginAtTheWelcome(const char* profile = "") {
        begin({.profile = profile, .firstPlay = true, .waits = false});
        waitFor([] { return Game::Context() && !SharedLoading::instance(); });
    }
    void answerAge(const std::string& age) {
        tap("field/age");
        for (int i = 0; i < 3; ++i) robot.press(Key::Backspace);
        robot.type(age);
        tap("submit");
        run(0.2);
    }
};
}  // namespace

TEST_F(WelcomeJourney, ANewPlayerIsGreetedOnceAndKnownAgain) {
    begin({.firstPlay = true, .waits = false});
    waitFor([] { return Game::Context(); });
    film("loading ends", 4.5, 6);
    back();
    tap("witch");
    look("welcome");
    EXPECT_TRUE(shows("tutorial_welcome"));
    EXPECT_FALSE(shows("account_apple"));
    tap("like");
    waitFor([&] { return dialog<ModalPracticePage>(); });
    look("the library's page");
    back();
    waitFor([&] { return !dialog<ModalPracticePage>(); });
    server.delayNextReply("TutorialStart", 4);
    tap("guest");
    look("the story is on its way", 1);
    EXPECT_TRUE(WaitingVeil::isUp()) << "else nothing would be left but the title";
    waitFor([&] { return dialog(); });
    waitFor([&] { return robot.tap("openingStory/advance", 0.1), !dialog(); }, 30);
    EXPECT_FALSE(Scene::current().find("modalWelcomeScreen/title")) << "it flashes up before the question";
    reachLobby();
    EXPECT_EQ(server.commands("TutorialStart").size(), 2u) << "the opening story, and the question after it";
    StoredObjects::Name first = me();

    server.setRow(first, "stats", "games_completed", {{"name", "games_completed"}, {"c", 1}});
    restartAndStay(day);
    waitFor([] { return Game::CurrentContext() == "contextProgressionLobby"; });
    EXPECT_EQ(me(), first);

    send("DeleteAccount");
    restartAndStay(minute);
    waitFor([] { return Game::Context() && !SharedLoading::instance(); });
    tap("witch");
    EXPECT_TRUE(waitFor([&] { return shows("tutorial_welcome"); })) << "she does not know whoever plays here next";
}

TEST_F(WelcomeJourney, WhoWillBeForgottenIsTold) {
    begin({.firstPlay = true, .waits = false, .prepare = [] {
               ScriptedOutside::current()->setFact("device", "forgets", true);
           }});
    waitFor([] { return Game::Context() && !SharedLoading::instance(); });
    look("forgotten");
    EXPECT_TRUE(shows("account_forgotten"));

    begin({.firstPlay = true, .waits = false, .prepare = [] {
               static_cast<MemoryFolder&>(Files::persistent()).setFull(true);
           }});
    waitFor([] { return Game::Context() && !SharedLoading::instance(); });
    expectError("the disk is full");
    look("no room");
    EXPECT_TRUE(shows("account_no_room"));
}

TEST_F(WelcomeJourney, AnAccountThatSaysNoLeavesAGuestAndOneThatSaysYesBringsItsPlayer) {
    beginAtTheWelcome("iphone-notch");
    look("two accounts");
    tapText("account_apple");
    reachLobby();
    EXPECT_FALSE(PublishingEngine::AuthenticationApple::Connected());

    beginAtTheWelcome();
    connectAccount();
    waitFor([] { return Game::CurrentContext() == "contextLoadUser"; });
    reachLobby();
    StoredObjects::Name first = me();
    tapText("button_play");
    EXPECT_TRUE(waitFor([&] { return shows("opening_ink"); })) << "he has not heard the story at the front door";
    waitFor([&] { return robot.tap("openingStory/advance", 0.1), shows("first_play_new"); }, 30);

    beginAtTheWelcome("phone-android");
    EXPECT_NE(me(), first);
    connectAccount();
    waitFor([] { return Game::CurrentContext() == "contextLoadUser"; });
    reachLobby();
    EXPECT_EQ(me(), first);
    look("the other player's lobby");
}

TEST_F(WelcomeJourney, WhyAnAccountDoesNotLetHimInIsReadBeforeTheStory) {
    beginAtTheWelcome();
    ScriptedOutside::current()->answerNext("social", "logIn", Map{{"error", "app not active"}});
    tapText("account_facebook");
    waitFor([&] { return shows("account_silent"); });
    expectError("app not active");
    look("no way in", 2);
    EXPECT_TRUE(shows("account_silent"));
    tapText("okay");
    EXPECT_TRUE(waitFor([&] { return shows("opening_ink"); }));

    beginAtTheWelcome();
    connectAccount();
    reachLobby();
    restartAndStay();
    waitFor([&] { return shows("button_play"); });
    EXPECT_FALSE(shows("account_guest")) << "he has an account";
}

TEST_F(WelcomeJourney, TheAgeGateShutsForHoursAndIsFollowedByTheTerms) {
    server.setSetting("age_prompt_account_age", 7 * day);
    server.setSetting("tos_version", 1);
    beginAtTheWelcome();
    tap("guest");
    tap("submit");
    look("age");
    EXPECT_TRUE(shows("age_enter_something"));
    answerAge("17");
    look("too young");
    EXPECT_TRUE(textAt("error").ends_with("1"));
    answerAge("999");
    back();
    EXPECT_TRUE(shows("age_try_later"));

    restartAndStay(3 * hour);
    tap("guest");
    look("shut");
    EXPECT_TRUE(shows("age_try_later"));
    pass(hour);
    answerAge("18");
    waitFor([&] { return dialog<ModalTermsAccept>(); });
    look("terms");
    Object& links = *dialog()->object().child("panel/StateNeverAccepted/links");
    for (float side : {-120.0f, 170.0f}) {
        robot.tapAt(links.toWorld(links.rect().centre() + Vec2{side, 0}));
        look("a page");
        back();
        run(0.5);
    }
    std::vector<Map> opened = ScriptedOutside::current()->calls("device", "openAddress");
    ASSERT_EQ(opened.size(), 2u);
    EXPECT_TRUE(opened[0]["address"].text().ends_with("terms"));
    EXPECT_TRUE(opened[1]["address"].text().ends_with("privacy"));
    server.loseNextReply("TermsAccept");
    tapText("button_agree");
    EXPECT_TRUE(waitFor([&] { return shows("opening_ink"); })) << "the terms have taken the story along";
    reachLobby();
    EXPECT_EQ(stored("personal")["tos_accepted"], Value(1));

    server.setRow(me(), "stats", "games_completed", {{"name", "games_completed"}, {"c", 1}});
    server.setSetting("tos_version", 2);
    restartAndStay();
    waitFor([&] { return dialog<ModalTermsAccept>() && !SharedLoading::instance(); });
    back();
    look("new terms");
    EXPECT_TRUE(shows("terms_updated"));
    tapText("button_agree");
    reachLobby();
}

TEST_F(WelcomeJourney, AnAccountFollowsTheTerms) {
    server.setSetting("age_prompt_account_age", 7 * day);
    server.setSetting("tos_version", 1);
    beginAtTheWelcome();
    tapText("account_facebook");
    answerAge("18");
    tapText("button_agree");
    tapText("practice_login_go");
    waitFor([] { return Game::CurrentContext() == "contextLoadUser"; });
    reachLobby();
}

TEST_F(WelcomeJourney, SettingsSayWhomTheAgeGateAsks) {
    begin({.player = "settled", .profile = "phone-android"});
    struct Case {
        Map settings;
        bool asked;
    };
    // Each on top of the one before.
    const Case cases[] = {
        {{{"age_prompt_account_age", 1}}, false},
        {{{"age_prompt_distribution_flag", 1}, {"age_prompt_distribution", R"({"GooglePlay": 1})"}}, true},
        {{{"age_prompt_timezone_flag", 1}, {"age_prompt_timezone_ranges", "[-8,-5]"}}, false},
        {{{"age_prompt_timezone_ranges", "[]"}}, true},
        {{{"age_prompt_distribution", R"({"AmazonApps": 1})"}}, false},
    };
    for (const Case& each : cases) {
        for (auto& [name, value] : each.settings) server.setSetting(name, value);
        bool loaded = false;
        TypeDataLoader::load([&] { loaded = true; }, TypeDataLoader::When::Reload);
        waitFor([&] { return loaded; });
        EXPECT_EQ(ModalAgeVerification::Prompt(), each.asked) << &each - cases;
    }
}

TEST_F(WelcomeJourney, ADeveloperRedeemsACodeOnceThoughTheConnectionFails) {
    begin("dev");
    int64_t before = storedAmount(27);
    tap("developer");
    look("developer menu");
    tapText("a bonus code");
    look("code");

    cutConnection();
    tapText("button_save");
    waitFor([&] { return dialog<ModalConnectionError>(); });
    look("no connection");
    EXPECT_EQ(storedAmount(27), before);

    restoreConnection();
    server.loseNextReply("BonusCode");
    tap("retry");
    run(1);
    tap("retry");
    look("reward", 2);
    EXPECT_TRUE(shows("title_for_you"));
    EXPECT_EQ(server.commands("BonusCode").size(), 2u);
    EXPECT_EQ(storedAmount(27), before + 1000);
}
