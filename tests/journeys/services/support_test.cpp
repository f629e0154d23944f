#include "boot/dialogs/terms_dialogs.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/ui/dropdown.hpp"
#include "engine/ui/input_field.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/letters/chicklet_message_email_opt_in.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "services/practice/practice_desk.hpp"
#include "services/practice/practice_pages.hpp"
#include "services/settings/modal_delete_account.hpp"
#include "services/settings/modal_email_opt_in.hpp"
#include "services/settings/modal_privacy_settings.hpp"
#include "services/settings/modal_settings.hpp"
#include "services/support/modal_support.hpp"
#include "services/support/support_manager.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
// What stands behind the doors of the settings.
class SupportJourney : public Journey {
protected:
    void openDoor(const char* name) {
        if (!shows("settings_sound")) {
            tap("openMenu");
            run(0.6);
            tapText("feature_settings");
            run(1);
        }
        tap(name);
        run(1);
    }
    void write(const char* field, const std::string& text) {
        tap(field);
        robot.type(text);
    }
    static int64_t asked(const char* service, const char* operation) {
        return std::ssize(ScriptedOutside::current()->calls(service, operation));
    }
};
}  // namespace

TEST_F(SupportJourney, ALetterStaysUntilTheServerHasTakenIt) {
    begin("settled");
    openDoor("doors/support");
    write("subject", "My token <b>");
    write("message", "It has rolled under the shelf.");
    back();
    write("email", "reader@example");
    tap("message");
    look("an address that is none");
    tap("okay");
    tap("email");
    robot.press(Key::End);
    robot.type(".com");
    EXPECT_FALSE(Scene::current().find("send")->get<Button>()->interactable()) << "without a topic";
    tap("topic");
    look("topics");
    back();
    run(0.6);
    tap("topic");
    tapText("support_topic_fault");

    server.refuseNext("SupportDeskTicketCreate");
    tap("send");
    waitFor([&] { return dialog<ModalMessage>(); });
    tap("okay");
    run(1);
    look("nothing is lost");
    EXPECT_EQ(Scene::current().find("subject")->get<InputField>()->text(), "My token <b>");
    server.loseNextReply("SupportDeskTicketCreate");
    tap("send");
    waitFor([&] { return shows("support_sent"); });
    look("sent");
    EXPECT_EQ(server.rows(me(), "_tickets").size(), 1u);
    EXPECT_EQ(stored("_tickets", "1")["subject"], Value("My token <b>"));
}

TEST_F(SupportJourney, ALetterThatIsOnItsWayIsNotSentAgain) {
    begin("settled");
    openDoor("doors/support");
    for (const char* field : {"subject", "message"}) {
        write(field, "My token rolls");
        back();
    }
    write("email", "reader@example.com");
    back();
    server.delayNextReply("SupportDeskTicketCreate", 15);
    auto send = [&] {
        tap("topic");
        tapText("support_topic_fault");
        robot.tap("send", 0);
        run(1);
    };
    send();
    back();
    run(1);
    openDoor("doors/support");
    EXPECT_EQ(dialog()->object().child("panel/email")->get<InputField>()->text(), "reader@example.com");
    send();
    look("still on its way");
    waitFor([&] { return shows("support_sent"); }, 20);
    tapText("okay");
    run(1);
    EXPECT_FALSE(dialog<ModalSupport>()) << "it has gone";
    EXPECT_EQ(server.rows(me(), "_tickets").size(), 1u);
}

TEST_F(SupportJourney, WhoGoesAwayIsNotHeldUpByHalfAnAddress) {
    begin("settled");
    openDoor("doors/support");
    write("email", "reader@exam");
    tap("modalSupport/panel/close");
    run(1);
    EXPECT_TRUE(dialog<ModalSettings>());
}

TEST_F(SupportJourney, TheServerTakesOnlyWhatTheFormOffers) {
    begin();
    const Map good{{"supportCategoryTypeId", 4}, {"subject", "a"}, {"message", "b"}, {"replyEmail", "a@b.c"}};
    const std::pair<const char*, Value> faults[] = {
        {"supportCategoryTypeId", 1},        {"supportCategoryTypeId", 77}, {"subject", " "},     {"message", ""},
        {"message", std::string(1001, 'x')}, {"replyEmail", "a@b"},         {"reportedId", 12345}};
    for (auto& [parameter, value] : faults) {
        Map bad = good.copy();
        bad.set(parameter, value);
        EXPECT_NE(send("SupportDeskTicketCreate", bad)["code"], Value(1)) << parameter;
    }
    for (int i = 0; i < 10; ++i) EXPECT_EQ(send("SupportDeskTicketCreate", good)["code"], Value(1));
    openDoor("doors/support");
    for (const char* field : {"subject", "message"}) {
        write(field, "One more thing");
        back();
    }
    write("email", "reader@example.com");
    back();
    tap("topic");
    tapText("support_topic_fault");
    tap("send");
    waitFor([&] { return shows("support_enough_today"); });
    look("enough for a day");
}

TEST_F(SupportJourney, WhoeverReportsSomebodyHasNamedHim) {
    begin("settled");
    const char* begun = "My teapot whistles.";
    ModalSupport::Make();
    run(1);
    write("subject", begun);
    write("message", begun);
    back();
    back();
    run(1);
    ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>("900031"));
    waitFor([&] { return shows("profile_records"); });
    run(1);
    tap("reader/StateOther/block");
    run(0.6);
    tapText("button_report");
    waitFor([&] { return dialog<ModalSupport>(); });
    run(0.6);
    write("message", "He counts aloud.");
    back();
    write("email", "reader@example.com");
    look("report");
    EXPECT_EQ(Scene::current().find("topic")->get<Dropdown>()->chosen(), 5);
    tap("send");
    waitFor([&] { return shows("support_sent"); });
    EXPECT_EQ(stored("_tickets", "1")["about"], Value("900031"));
    EXPECT_TRUE(waitFor([&] { return server.rows({"user", "900031"}, "_reports").size() == 1; }));
    tap("okay");
    restart(minute);  // he has looked something up elsewhere, and the device needed room
    ModalSupport::Make();
    run(1);
    for (const char* field : {"subject", "message"})
        EXPECT_EQ(Scene::current().find(field)->get<InputField>()->text(), begun);
}

TEST_F(SupportJourney, HelpIsThereWhileTheGameLoads) {
    begin({.waits = false});
    waitFor([&] { return shows("loading_help"); });
    Object& help = *Scene::current().find("sharedLoading/all/help");
    Vec2 middle = help.toWorld(help.rect().centre());
    robot.tapTogether(middle, middle);
    waitFor([&] { return dialog<ModalSupport>(); });
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u) << "also for two taps before it is there";
    look("form");
    back();
    reachLobby();
}

TEST_F(SupportJourney, APhoneHasADeskWhoseAnswersAreCounted) {
    begin({.player = "settled", .rows = R"({"personal": {"": {"tos_accepted": 1}}})", .profile = "phone-android"});
    openDoor("doors/support");
    waitFor([&] { return dialog<ModalPracticeDesk>(); });
    write("typed", "Is anybody there?");
    tap("sheet/send");
    look("asked");
    back();
    EXPECT_FALSE(shows("!"));
    run(62);
    look("answered");
    EXPECT_TRUE(shows("!"));
    restart(minute);
    tap("openMenu");
    look("menu");
    EXPECT_TRUE(shows("!")) << "also after a start";
    back();
    run(1);
    openDoor("doors/support");
    look("conversation");
    EXPECT_TRUE(shows("practice_desk_answer_1"));
    back();
    run(2);
    EXPECT_FALSE(shows("!"));
    EXPECT_EQ(asked("support", "start"), 1);
    EXPECT_EQ(ScriptedOutside::current()->calls("support", "logIn")[0]["userId"].text(), me().id);
    back();
    run(1);

    ScriptedOutside::current()->setFact("support", "available", false);
    openDoor("doors/support");
    EXPECT_TRUE(dialog<ModalSupport>()) << "when the desk is closed";
    back();
    run(1);
    Helpers::openReportFlow({"900031"});
    run(1);
    EXPECT_TRUE(dialog<ModalSupport>()) << "also for who reports somebody";

    EXPECT_GT(PracticeDesk::lines().size(), 1u);
    SupportManager::Instance()->deletePlayer();
    EXPECT_EQ(PracticeDesk::lines().size(), 1u);
}

TEST_F(SupportJourney, WhoOptsOutIsLeftInPeace) {
    server.setSetting("tos_version", 1);
    begin({.player = "settled", .rows = R"({"personal": {"": {"tos_accepted": 1}}})", .profile = "phone-android"});
    run(1);
    openDoor("doors/privacy");
    look("privacy");
    server.refuseNext("AnalyticsPermission");
    tap("analytics");
    run(1);
    EXPECT_EQ(ScriptedOutside::current()->calls("analytics", "enable").back()["on"], Value(true)) << "refused";
    for (const char* row : {"analytics", "notifications"}) tap(row);
    server.delayNextReply("VideoAdsPermission", 2);
    tap("ads");
    back();
    run(3);
    EXPECT_EQ(ScriptedOutside::current()->calls("ads", "setOption").back()["value"], Value(true)) << "do not sell";
    openDoor("doors/privacy");
    look("all off");
    Value choices = stored("personal");
    for (const char* column : {"analytics_opted_out", "optout_notif", "targeted_ads_opted_out"})
        EXPECT_EQ(choices[column], Value(1)) << column;
    EXPECT_EQ(ScriptedOutside::current()->calls("messaging", "subscribe").back()["state"], Value("unsubscribed"));

    for (const char* page : {"pages/terms", "pages/policy"}) {
        tap(page);
        waitFor([&] { return dialog<ModalPracticePage>(); });
        look(page + 6);
        back();
        run(0.5);
    }

    restart(day);
    run(3);
    for (auto [service, operation] : {std::pair{"analytics", "log"}, {"attribution", "track"}, {"messaging", "log"}})
        EXPECT_EQ(asked(service, operation), 0) << service;

    openDoor("doors/privacy");
    tap("withdraw");
    look("really");
    server.delayNextReply("TermsOptOut", 3);
    tapText("button_yes");
    run(0.5);
    back();
    waitFor([&] { return dialog<ModalTermsAccept>(); });
    look("shown out");
    EXPECT_EQ(stored("personal")["tos_accepted"], Value(0));
}

TEST_F(SupportJourney, AnAddressIsRewardedOnce) {
    begin({.player = "settled", .profile = "phone-android"});
    int64_t before = storedAmount(27);
    MonoModal::Make("modal_messages");
    look("letters", 2);
    EXPECT_TRUE(Scene::current().findComponent<ChickletMessageEmailOptIn>());
    back();
    run(1);
    openDoor("doors/email");
    look("asked");
    write("address", "reader@");
    look("not yet");
    robot.type("example.com ");  // as phones write what they suggest
    server.refuseNext("OptInEmail");
    tap("submit");
    dismiss();
    look("once more");
    server.delayNextReply("OptInEmail", 6);
    tap("submit");
    run(1);
    back();
    tap("doors/email");
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    look("paid", 1.5);
    tapText("button_collect");
    run(2);
    look("thanks");
    EXPECT_EQ(storedAmount(27), before + 1000);
    EXPECT_EQ(ScriptedOutside::current()->calls("messaging", "setEmail").size(), 2u);
    tap("okay");
    run(1);
    look("the door has gone");
    EXPECT_FALSE(shows("settings_email"));
    EXPECT_NE(send("OptInEmail")["code"], Value(1));
    EXPECT_EQ(storedAmount(27), before + 1000);
}

TEST_F(SupportJourney, OtherGamesHaveTheirPages) {
    begin("settled");
    openDoor("doors/moreGames");
    look("games");
    tapText("button_details");
    waitFor([&] { return dialog<ModalPracticeStore>(); });
    look("a game's page");
    back();
    run(0.5);
    back();
    run(0.5);
    openDoor("doors/questions");
    look("questions");
    ASSERT_TRUE(dialog<ModalPracticePage>());
    auto goesOn = [&] { return dialog()->object().child("panel/more")->activeSelf(); };
    EXPECT_TRUE(goesOn());
    robot.drag("panel/window", {0, 700});
    run(1);
    EXPECT_FALSE(goesOn());
}

TEST_F(SupportJourney, AnAccountGoesWithAllItsTraces) {
    auto& ann = begin("settled");
    StoredObjects::Name friendly = me();
    auto& bob = begin("settled");
    StoredObjects::Name gone = me();
    send("FriendsListAsk", {{"userId", friendly.id}});
    playOn(ann);
    send("FriendsListReply", {{"userId", gone.id}, {"acceptValue", 1}});
    send("MessagesCompose", {{"userId", gone.id}, {"message", "Hello"}});
    playOn(bob);
    send("MessagesCompose", {{"userId", friendly.id}, {"message", "My name is Bob"}});
    EXPECT_FALSE(server.row(friendly, "friends", gone.id).none());
    size_t letters = server.rows(friendly, "messages").size();
    server.setRow({"chat_room", "hall_en"}, "_lines", "",
                  {{"lines", List{Map{{"user_id", gone.id}, {"message", "I was here"}, {"time", 1}},
                                  Map{{"user_id", friendly.id}, {"message", "So was I"}, {"time", 2}}}}});

    const StoredObjects::Name club{"alliance", "7"}, otherClub{"alliance", "8"};
    for (auto& each : {club, otherClub}) server.setRow(each, "alliances", "", {{"name", "Owls"}, {"join_rules", 2}});
    for (auto& member : {gone, friendly}) {
        server.setRow(club, "members", member.id, {{"userid", member.id}, {"rank", 1}});
        server.setRow(member, "users", "", {{"alliance", 7}});
    }
    server.setRow(club, "activity_log", "1", {{"id", 1}, {"body", 2}, {"vars", R"({"who":")" + gone.id + "\"}"}});
    server.setRow(otherClub, "invites", gone.id, {{"id", gone.id}, {"send_time", static_cast<int64_t>(now())}});

    openDoor("deleteAccount");
    look("first question");
    tap("StateConfirmOne/on");
    look("second question");
    tap("StateConfirmTwo/on");
    write("typed", "delete ");
    look("last question");
    EXPECT_FALSE(Scene::current().find("StateConfirmThree/on")->get<Button>()->interactable());
    robot.press(Key::Backspace);
    server.refuseNext("DeleteAccount");
    tap("StateConfirmThree/on");
    waitFor([&] { return shows("delete_account_failed"); });
    expectError("Delete account failed");
    tap("okay");
    run(0.5);
    EXPECT_TRUE(dialog<ModalDeleteAccount>());
    server.loseNextReply("DeleteAccount");
    tap("StateConfirmThree/on");
    waitFor([&] { return shows("delete_account_done"); });
    back();
    run(70);
    look("gone");
    tap("StateConfirmFinal/on");
    EXPECT_TRUE(FrameLoop::current().quitting());

    for (const char* rowSet : {"users", "personal", "currencies", "messages", "friends"})
        EXPECT_TRUE(server.rows(gone, rowSet).empty()) << rowSet;
    EXPECT_TRUE(server.row(friendly, "friends", gone.id).none());
    EXPECT_EQ(server.rows(club, "members").size(), 1u);
    for (auto& [id, entry] : server.rows(club, "activity_log"))
        EXPECT_EQ(entry["vars"].text().find('"' + gone.id + '"'), std::string::npos) << "who leads now may be told";
    EXPECT_TRUE(server.rows(otherClub, "invites").empty());
    EXPECT_EQ(server.rows(friendly, "messages").size(), letters - 1);
    EXPECT_EQ(server.row({"chat_room", "hall_en"}, "_lines")["lines"].ifList()->size(), 1u);

    restart(minute);
    EXPECT_NE(me(), gone);
    EXPECT_NE(me(), friendly);
}

TEST_F(SupportJourney, ALetterThatIsBegunWhileTheGameLoadsIsFinishedOverTheLobby) {
    begin("settled");
    restartAndStay();
    tapText("loading_help");
    waitFor([&] { return dialog<ModalSupport>(); });
    server.delayNextReply(JourneyServer::anyCommand, 8);
    write("subject", "It takes so long");
    write("message", "Is the bird asleep?");
    look("begun");
    reachLobby();
    run(3);
    look("still there");
    ASSERT_TRUE(dialog<ModalSupport>());
    EXPECT_EQ(Scene::current().find("message")->get<InputField>()->text(), "Is the bird asleep?");
    write("email", "reader@example");
    tap("message");
    run(1);
    tap("okay");  // what is said about the address lies above the letter
}
