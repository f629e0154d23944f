#include "boot/overlay/shared_loading.hpp"
#include "common/game/screens.hpp"
#include "common/platform/navigation.hpp"
#include "engine/scene/scene.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/gifts/daily/modal_daily_reward.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "services/notifications/notification_wrapper.hpp"
#include "services/notifications/offers/modal_push_notif_opt_in.hpp"
#include "services/practice/practice_sheets.hpp"
#include "tests/journeys/support/round_journey.hpp"

namespace {
class NotificationsJourney : public RoundJourney {
protected:
    void open(const char* link) {
        ScriptedOutside::current()->say("push", "opened", Map{{"data", Map{{"uri", link}, {"ab_uri", link}}}});
    }
    void openPanel(const char* title) {
        tap("developer");
        tapText(title);
    }
    void closeAll() {
        while (MonoModal* newest = dialog()) {
            newest->close();
            run(1);
        }
    }
    size_t codesSent() { return server.commands("BonusCode").size(); }
};

constexpr const char* code = "marigale://bonusCode/MARIGOLD";

struct Phone {
    const char* profile;
    bool offers;
};
class NotificationOfferJourney : public NotificationsJourney, public testing::WithParamInterface<Phone> {};
}  // namespace

TEST_P(NotificationOfferJourney, ThePlayerIsAskedOnceAndPaidOnce) {
    begin({.player = "dev", .profile = GetParam().profile});
    openPanel("Badges and pushes");
    tapText("Offer a bonus");
    run(1);
    ASSERT_EQ(dialog<ModalPushNotifOptIn>() != nullptr, GetParam().offers);
    if (!GetParam().offers) return;
    look("offer");
    int64_t before = storedAmount(27);
    server.loseNextReply("IOSNotifBonus");
    server.delayNextReply("IOSNotifBonus", 3);
    tap("answers/accept");
    run(1);
    EXPECT_EQ(Scene::current().find("answers/accept")->get<Button>()->state(), Selectable::State::Disabled);
    back();
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    look("bonus", 2);
    tapText("button_collect");
    run(3);
    EXPECT_EQ(storedAmount(27), before + 500);
    EXPECT_EQ(stored("personal")["notifs_disabled"], Value(0));
    EXPECT_NE(send("IOSNotifBonus")["code"], Value(1));
    ModalPushNotifOptIn::Make();
    run(1);
    EXPECT_EQ(dialog<ModalPushNotifOptIn>(), nullptr);
}
INSTANTIATE_TEST_SUITE_P(Devices, NotificationOfferJourney,
                         testing::Values(Phone{"desktop", false}, Phone{"web", false}, Phone{"phone-amazon", false},
                                         Phone{"phone-android", true}, Phone{"phone-small", true},
                                         Phone{"iphone-notch", true}, Phone{"tablet", true}),
                         [](const auto& each) {
                             std::string name = each.param.profile;
                             std::erase(name, '-');
                             return name;
                         });

TEST_F(NotificationsJourney, TheLobbyAsksAPhoneAndWhoSaysNoToItGetsNothing) {
    server.setSetting("lobby_pop_ups_per_visit", 9);
    begin({.player = "settled", .profile = "iphone-notch", .popUps = true, .dailyGift = false});
    waitFor(
        [&] {
            if (dialog() && !dialog<ModalPushNotifOptIn>()) dialog()->close();  // other news come first
            return dialog<ModalPushNotifOptIn>();
        },
        20);
    look("asked in the lobby");
    EXPECT_NE(send("IOSNotifBonus")["code"], Value(1)) << "he has not answered yet";
    ScriptedOutside::current()->answerNext("push", "askLeave", Map{{"allowed", false}});
    tap("answers/accept");
    waitFor([&] { return !dialog<ModalPushNotifOptIn>(); });
    EXPECT_EQ(stored("personal")["notifs_disabled"], Value(1));
    EXPECT_THAT(server.commands("IOSNotifBonus"), testing::SizeIs(1));

    pass(minute);
    EXPECT_EQ(stored("personal")["notifs_disabled"], Value(1));
    ScriptedOutside::current()->setFact("push", "allowed", true);  // in the device's settings
    pass(minute);
    run(1);
    EXPECT_EQ(stored("personal")["notifs_disabled"], Value(0));
}

TEST_F(NotificationsJourney, TheDailyGiftOffersToRing) {
    begin({.player = "settled", .profile = "iphone-notch", .popUps = true});
    waitFor([&] { return dialog<ModalDailyReward>(); });
    look("daily gift");
    tap("StateNeverAsked/prompt");
    run(1);
    look("question");
    server.delayNextReply("IOSNotifViewed", 20);  // he need not wait for that
    tapText("button_yes");
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    run(2);
    tapText("button_collect");
    run(3);
    look("thanks");
    EXPECT_TRUE(shows("push_incent_thanks"));

    send("NotifToggle", {{"disable", 0}});
    restart(day);
    waitFor([&] { return dialog<ModalDailyReward>(); });
    EXPECT_FALSE(shows("push_incent_title")) << "it pays only once";
}

TEST_F(NotificationsJourney, TheBonusAlsoComesWhenTheGameIsKilledAsHeAgrees) {
    begin({.player = "settled", .profile = "iphone-notch", .popUps = true});
    waitFor([&] { return dialog<ModalDailyReward>(); });
    int64_t before = storedAmount(27);
    tap("StateNeverAsked/prompt");
    run(1);
    server.delayNextReply("NotifToggle", 5);
    tapText("button_yes");
    run(1);
    restart(minute);
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    EXPECT_EQ(storedAmount(27), before + 500);
}

// What an opened notification brings comes when the player is free for it, and once.
TEST_F(NotificationsJourney, APushThatIsOpenedInARoundWaitsForTheLobby) {
    begin({.player = "dev", .profile = "phone-android"});
    startRound({.cards = 1});
    open(code);
    open("marigale://bonusCode/TEA");
    for (const char* title : {"The Wheel Is Free", "So Is the Wheel"})
        ScriptedOutside::current()->say("messaging", "message",
                                        Map{{"title", title},
                                            {"text", "Otto is awake."},
                                            {"button", "Look"},
                                            {"extras", Map{{"viewProfile", "1"}}}});
    run(3);
    EXPECT_EQ(codesSent(), 0u);
    EXPECT_FALSE(dialog<ModalPracticeMessage>());
    playToTheEnd(Hands::Daubs);
    EXPECT_EQ(codesSent(), 0u);
    backToLobby();
    waitFor([] { return Scene::current().findComponent<ModalPracticeMessage>(); }, 20);
    look("message", 2);
    EXPECT_EQ(codesSent(), 0u) << "one thing at a time";
    EXPECT_EQ(Scene::current().findComponents<ModalPracticeMessage>().size(), 1u);
    waitFor([&] {
        closeAll();
        return codesSent() == 2;
    });
    run(3);
    EXPECT_EQ(codesSent(), 2u) << "each once, the earlier one too";
}

TEST_F(NotificationsJourney, APushThatIsOpenedBetweenTwoScreensWaitsForTheLobby) {
    begin({.profile = "phone-android", .firstPlay = true, .waits = false});
    waitFor([] { return Game::atWelcome() && !SharedLoading::instance(); }, 30);
    open(code);
    run(3);
    EXPECT_EQ(codesSent(), 0u);
    reachLobby();
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    EXPECT_EQ(codesSent(), 1u);
    closeAll();

    ModalScreenTransition::cover(Helpers::reloadContext);
    run(0.3);
    open("marigale://viewProfile/1");
    run(0.3);
    EXPECT_FALSE(dialog());
    waitFor([&] { return dialog<ModalProfileV2>(); });
}

TEST_F(NotificationsJourney, APushThatIsOpenedInATutorialWaitsForItsEnd) {
    begin({.player = "dev", .profile = "phone-android"});
    openPanel("Tutorials");
    tapText("Dim and wait");
    auto playing = [] { return !Zolvane::Tutorial::Tutorial::Running().empty(); };
    waitFor(playing);
    open(code);
    run(1.5);
    EXPECT_EQ(codesSent(), 0u);
    waitFor([&] { return !playing(); }, 30);
    closeAll();
    waitFor([&] { return codesSent() == 1; });
}

TEST_F(NotificationsJourney, APushThatOpensTheRestingGameIsFollowed) {
    begin({.player = "settled", .profile = "iphone-notch"});
    pass(3 * day);
    open("marigale://viewProfile/1");
    waitFor([&] { return dialog<ModalProfileV2>(); });
    look("profile", 2);
    pass(minute);
    run(3);
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u) << "it is not followed again";
    open("marigale://viewProfile/2");
    run(3);
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u) << "in place of the one that is open";
}

TEST_F(NotificationsJourney, APushThatStartsTheGameIsFollowedWhicheverItIs) {
    for (const char* profile : {"phone-android", "iphone-notch"}) {
        // He has a tour before him, which can wait.
        begin({.rows = R"({"users": {"": {"level": 2}}, "tutorials": {
                               "tutorialLettersUnlockProgression": {"seen": 1}}})",
               .profile = profile,
               .popUps = true,
               .prepare = [] {
                   const char* link = "marigale://viewProfile/1";
                   ScriptedOutside::current()->setFact("push", "launch",
                                                       Map{{"data", Map{{"uri", link}, {"ab_uri", link}}}});
               }});
        waitFor([&] { return dialog<ModalProfileV2>(); }, 20);
        dialog()->close();
        look("no tour", 3);
        EXPECT_FALSE(dialog());
    }
}

TEST_F(NotificationsJourney, CardsAreKeptUntilTheyAreDismissed) {
    begin({.player = "dev", .profile = "phone-android"});
    openPanel("Messages and cards");
    look("no cards");
    tapText("Send cards");
    run(1);
    look("cards");
    tap("card2/dismiss");
    back();
    run(1);
    tapText("Messages and cards");
    look("one less");
    EXPECT_FALSE(shows("A Code from Tilde"));
    tap("card1/follow");
    waitFor([&] { return dialog<ModalDailyReward>(); });
    closeAll();
    openPanel("Messages and cards");
    tapText("A toast");
    look("toast", 2.5);
}
