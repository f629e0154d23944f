#include "base/text/format.hpp"
#include "common/game/screens.hpp"
#include "data/user/user.hpp"
#include "engine/services/scripted_outside.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/social/names/own_name.hpp"
#include "framework/root/game.hpp"
#include "services/accounts/authentications.hpp"
#include "services/accounts/modal_two_readers.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/settings/modal_settings.hpp"
#include "tests/journeys/support/round_journey.hpp"
#include "tests/journeys/support/sight.hpp"

namespace {

class AccountsJourney : public Journey {
protected:
    static bool facebookConnected() { return PublishingEngine::AuthenticationFacebook::Connected(); }
    void callHim(const char* name) {
        server.setRow(me(), "users", "", {{"name", name}, {"name_method", OwnName::typed}});
        send("EmptyRequest");
    }
    // Through the loading screens, until the lobby of this player stands.
    void arriveAs(const StoredObjects::Name& player, Where where = Where::current()) {
        waitFor([&] { return me() == player && Game::CurrentContext() == "contextProgressionLobby"; }, 30, where);
        run(3);
    }
    StoredObjects::Name beginConnected(Where where = Where::current()) {
        begin("settled");
        StoredObjects::Name player = me();
        openSettings();
        tapText("account_facebook", where);
        waitFor([&] { return facebookConnected(); }, 10, where);
        arriveAs(player, where);
        return player;
    }
    // Wherever a player sees himself, only this one may be.
    void expectOnly(const std::string& name, const std::string& other, Where where = Where::current()) {
        look(name + " in the lobby");
        std::string place = " at line " + std::to_string(where.line());
        EXPECT_FALSE(shows(other)) << place;
        openSettings();
        look(name + " in the settings");
        EXPECT_TRUE(shows(name)) << place;
        EXPECT_FALSE(shows(other)) << place;
        back();
        waitFor([&] { return !dialog(); });
        SharedChatClient::Singleton()->tapChatOpen();
        run(1);
        look(name + " in the chat");
        EXPECT_FALSE(shows(other) || shows("half a line")) << place;
        SharedChatClient::Singleton()->tapChatClose();
        run(1);
    }
    // What he can read on all his pages.
    std::string readAll() {
        std::string texts;
        for (const char* page : {"letters", "shop", "club", "dailyContest", "missionsButton", "dailyGift"}) {
            tap(page);
            run(3);
            for (Label* label : Sight().labels()) texts += Sight::textOf(*label) + "\n";
            Game::loadContext("contextProgressionLobby");
            run(3);
            for (Label* label : Sight().labels()) texts += Sight::textOf(*label) + "\n";
        }
        return texts;
    }
    static std::string lastUserOf(const char* service) {
        auto calls = ScriptedOutside::current()->calls(service, "setUser");
        return calls.empty() ? "" : Convert::text(calls.back()["id"]).string();
    }
};

class LateAccountJourney : public RoundJourney {
protected:
    // The account is the same on each device, and answers after so many seconds.
    void beginOnApple(double seconds) {
        Map answer{{"answer", Map{{"user", "ann"}, {"token", "token"}}}, {"seconds", seconds}};
        auto script = [answer] { ScriptedOutside::current()->play({{"signIn", Map{{"signIn", answer}}}}); };
        begin({.player = "settled", .profile = "iphone-notch", .prepare = script});
    }
};
}  // namespace

TEST_F(AccountsJourney, AnAccountThatHasAnotherPlayerAsksWhoReadsOn) {
    begin({.player = "settled", .rows = R"({"users": {"": {"level": 20}}, "currencies": {"27": {"amount": 777}}})"});
    StoredObjects::Name ann = me();
    callHim("Annabel");
    openSettings();
    tapText("account_facebook");
    waitFor([&] { return facebookConnected(); });
    arriveAs(ann);
    restart();
    EXPECT_TRUE(facebookConnected());

    begin("settled");
    StoredObjects::Name bob = me();
    callHim("Bartholomew");
    SharedChatClient::Singleton()->tapChatOpen();
    run(1);
    tap("field");
    robot.type("half a line");
    SharedChatClient::Singleton()->tapChatClose();
    run(1);
    openSettings();
    tapText("account_facebook");
    waitFor([&] { return dialog<ModalTwoReaders>(); });
    look("two readers");
    EXPECT_TRUE(shows("Annabel") && shows("Bartholomew"));
    back();
    waitFor([&] { return dialog<ModalSettings>(); });
    run(1);
    EXPECT_FALSE(facebookConnected());
    EXPECT_EQ(send("GetMe")["code"], Value(1));
    EXPECT_EQ(me(), bob);

    tapText("account_facebook");
    waitFor([&] { return dialog<ModalTwoReaders>(); });
    server.loseNextReply("GetMe");
    tap("other/choose");
    arriveAs(ann);
    EXPECT_TRUE(shows("777"));
    expectOnly("Annabel", "Bartholomew");
    EXPECT_EQ(lastUserOf("analytics"), ann.id);
    EXPECT_EQ(lastUserOf("crashes"), ann.id);

    restart();
    EXPECT_EQ(me(), ann);
    openSettings();
    tapText("button_disconnect");
    tapText("button_yes");
    arriveAs(bob);
    expectOnly("Bartholomew", "Annabel");
    EXPECT_FALSE(facebookConnected());
    EXPECT_EQ(lastUserOf("analytics"), bob.id);
    restart();
    EXPECT_EQ(me(), bob);
}

TEST_F(AccountsJourney, WhoeverReadsOnDoesSoInHisLanguage) {
    StoredObjects::Name ann = beginConnected();
    server.setRow(ann, "users", "", {{"lang", "it"}});

    begin("settled");
    openSettings();
    tapText("account_facebook");
    waitFor([&] { return dialog<ModalTwoReaders>(); });
    tap("other/choose");
    arriveAs(ann);
    look("Italian lobby");
    EXPECT_TRUE(shows("Il mare di carta") && shows("Gioca"));
}

TEST_F(AccountsJourney, WhoHasNotPlayedYetGoesStraightToHisOwnShelf) {
    StoredObjects::Name ann = beginConnected();

    begin();
    EXPECT_NE(me(), ann);
    openSettings();
    tapText("account_facebook");
    arriveAs(ann);
}

TEST_F(AccountsJourney, NoPageShowsThePlayerWhoHasLeft) {
    StoredObjects::Name ann = beginConnected();

    begin("rich");
    callHim("Bartholomew");
    EXPECT_THAT(readAll(),
                testing::AllOf(testing::HasSubstr("Bartholomew"), testing::HasSubstr(Format::grouped(8'765))));
    openSettings();
    tapText("account_facebook");
    waitFor([&] { return dialog<ModalTwoReaders>(); });
    tap("other/choose");
    arriveAs(ann);
    std::string pages = readAll();
    for (const char* his : {"Bartholomew", "8,76", "8.76"}) EXPECT_EQ(pages.find(his), std::string::npos) << his;
}

TEST_F(LateAccountJourney, ItsAnswerWaitsForTheLobby) {
    beginOnApple(0);
    StoredObjects::Name ann = me();
    openSettings();
    tapText("account_apple");
    waitFor(PublishingEngine::AuthenticationApple::Connected);
    run(5);

    beginOnApple(15);
    StoredObjects::Name bob = me();
    openSettings();
    tapText("account_apple");
    tap("page/close");  // an account that is silent locks nobody in
    waitFor([&] { return MonoModal::OpenModals().empty(); });
    playStory({});
    waitFor(PublishingEngine::AuthenticationApple::Connected, 20);
    run(5);
    EXPECT_TRUE(Game::inRound() && !dialog());
    playToTheEnd();
    EXPECT_EQ(me(), bob);
    tap("close");
    waitForLobby();
    waitFor([&] { return dialog<ModalTwoReaders>(); }, 30);
    tap("other/choose");
    waitFor([&] { return me() == ann && Game::inLobby(); }, 30);
}
