#include "base/life/callback.hpp"
#include "base/text/format.hpp"
#include "base/value/json.hpp"
#include "boot/overlay/shared_loading.hpp"
#include "common/game/screens.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "display/connection/modal_maintenance.hpp"
#include "engine/files/files.hpp"
#include "engine/files/settings.hpp"
#include "engine/services/scripted_outside.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/social/letters/modal_messages.hpp"
#include "features/social/names/modal_set_name.hpp"
#include "features/social/names/own_name.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "features/store/popups/modal_limited_time_offer.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/standard_dialogs/draft.hpp"
#include "lobby/queue/main_queue.hpp"
#include "net/diagnostics/big_data.hpp"
#include "services/accounts/authentications.hpp"
#include "services/accounts/modal_two_readers.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/practice/practice_network.hpp"
#include "services/practice/practice_receipt.hpp"
#include "services/practice/practice_sheets.hpp"
#include "services/settings/modal_delete_account.hpp"
#include "services/settings/modal_settings.hpp"
#include "tests/journeys/support/round_journey.hpp"
#include "tests/journeys/support/sight.hpp"

namespace {

class AccountsJourney : public RoundJourney {
protected:
    // Whom the server takes him for.
    StoredObjects::Name speaker() {
        std::string key = TabulonAuthorityServer::Singleton().credential().auth.string();
        StoredObjects::Name player;
        server.inside([&](PracticeGame& game) {
            if (auto session = game.store().accounts.session(key)) player = {"user", std::to_string(session->player)};
        });
        return player;
    }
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
        connectAccount(where);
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
    // Connects the account of somebody who has played already.
    void askWhoReadsOn(Where where = Where::current()) {
        openSettings();
        connectAccount(where);
        waitFor([&] { return dialog<ModalTwoReaders>(); }, 10, where);
    }
    void readOnAs(const StoredObjects::Name& other, Where where = Where::current()) {
        askWhoReadsOn(where);
        tap("other/choose");
        arriveAs(other, where);
    }
    void logInWith(const char* number) {
        tap("sheet/card");
        robot.press(Key::SelectAll);
        robot.type(number);
        tapText("practice_login_go");
    }
    void ban(const StoredObjects::Name& player) {
        server.setRow(player, "personal", "", {{"banned_until", -1}, {"ban_reason", "Shouting"}});
    }
    static std::string lastUserOf(const char* service) {
        auto calls = ScriptedOutside::current()->calls(service, "setUser");
        return calls.empty() ? "" : Convert::text(calls.back()["id"]).string();
    }
};

class LateAccountJourney : public AccountsJourney {
protected:
    // The account is the same on each device, and answers after so many seconds.
    void beginOnApple(double seconds, JourneyStart start = {.player = "settled"}) {
        Map answer{{"answer", Map{{"user", "ann"}, {"token", "token"}}}, {"seconds", seconds}};
        start.prepare = [answer] {
            Map state{{"answer", "authorized"}};
            ScriptedOutside::current()->play({{"signIn", Map{{"signIn", answer}, {"state", state}}}});
        };
        start.profile = "iphone-notch";
        begin(start);
    }
};
}  // namespace

TEST_F(AccountsJourney, AnAccountThatHasAnotherPlayerAsksWhoReadsOn) {
    begin({.player = "settled", .rows = R"({"users": {"": {"level": 20}}, "currencies": {"27": {"amount": 777}}})"});
    StoredObjects::Name ann = me();
    callHim("Annabel");
    openSettings();
    connectAccount();
    waitFor([&] { return facebookConnected(); });
    arriveAs(ann);
    restart();
    EXPECT_TRUE(facebookConnected());
    openSettings();
    tapText("button_disconnect");
    EXPECT_TRUE(waitFor([&] { return shows("account_disconnect_same"); }));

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
    connectAccount();
    waitFor([&] { return dialog<ModalTwoReaders>(); });
    look("two readers");
    EXPECT_TRUE(shows("Annabel") && shows("Bartholomew"));
    back();
    waitFor([&] { return dialog<ModalSettings>(); });
    run(1);
    EXPECT_FALSE(facebookConnected());
    EXPECT_EQ(send("GetMe")["code"], Value(1));
    EXPECT_EQ(me(), bob);

    connectAccount();
    waitFor([&] { return dialog<ModalTwoReaders>(); });
    server.loseNextReply("GetMe");
    StatsLog::Log("premium_spins");
    tap("other/choose");
    arriveAs(ann);
    EXPECT_EQ(server.row(bob, "_statistics", "premium_spins")["c"], Value(1));
    EXPECT_TRUE(shows("777"));
    expectOnly("Annabel", "Bartholomew");
    EXPECT_EQ(lastUserOf("analytics"), ann.id);
    EXPECT_EQ(lastUserOf("crashes"), ann.id);

    restart();
    EXPECT_EQ(me(), ann);
    openSettings();
    tapText("button_disconnect");
    EXPECT_TRUE(waitFor([&] { return shows("account_disconnect_confirm"); }));
    tapText("button_yes");
    arriveAs(bob);
    expectOnly("Bartholomew", "Annabel");
    EXPECT_FALSE(facebookConnected());
    EXPECT_EQ(lastUserOf("analytics"), bob.id);
    restart();
    EXPECT_EQ(me(), bob);
}

TEST_F(AccountsJourney, WhatOneReaderHasClaimedIsNotShownToTheNext) {
    StoredObjects::Name ann = beginConnected();
    begin("settled");
    StoredObjects::Name bob = me();
    readOnAs(ann);
    pass(day);
    run(2);
    restart(day);
    tap("knobs/letters");
    waitFor([&] { return dialog<ModalMessages>(); });
    run(1);
    server.delayNextReply("MessagesOpenAttachment", 9);
    tapText("button_open");
    back();
    waitFor([&] { return !dialog(); });
    openSettings();
    tapText("button_disconnect");
    tapText("button_yes");
    arriveAs(bob);
    run(5);
    look("his own lobby");
    EXPECT_FALSE(dialog());
}

TEST_F(AccountsJourney, WhoeverReadsOnDoesSoInHisLanguage) {
    StoredObjects::Name ann = beginConnected();
    server.setRow(ann, "users", "", {{"lang", "it"}});

    begin("settled");
    openSettings();
    connectAccount();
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
    connectAccount();
    arriveAs(ann);
}

TEST_F(AccountsJourney, ProgressComesAlongToABrowserThatHadTheAccountFirst) {
    begin("settled");
    StoredObjects::Name ann = me();
    JourneyDevice& desktop = device();
    JourneyDevice& browser = begin({.profile = "web"});
    EXPECT_NE(me(), ann);

    playOn(desktop);
    openSettings();
    tapText("account_facebook");
    look("who she is");
    logInWith("31415 19265 35972");
    look("nobody");
    EXPECT_TRUE(shows("practice_login_unknown"));
    logInWith("314151926535971");
    waitFor([] { return facebookConnected(); });
    arriveAs(ann);
    openSettings();
    look("her number");

    playOn(browser);
    EXPECT_TRUE(waitFor([&] { return shows("session_expired"); }));
    restart();
    EXPECT_EQ(me(), ann);
    openSettings();
    look("her number in the browser");
    EXPECT_TRUE(shows(StringLocalized("account_way_back", {"31415 19265 35971"}).value()));
}

TEST_F(AccountsJourney, ABrowserAsksForNoNumberAtFirstAndLaterTakesThatOfAnotherDevice) {
    StoredObjects::Name ann = beginConnected();
    begin({.profile = "web", .waits = false, .prepare = once([] { Settings::current().remove("practice_card"); })});
    run(10);
    EXPECT_FALSE(dialog<ModalPracticeLogin>());
    reachLobby();
    EXPECT_NE(me(), ann);

    openSettings();
    look("his number");
    tapText("account_other");
    look("another number?");
    tapText("button_yes");
    EXPECT_EQ(ScriptedOutside::current()->calls("device", "beginAnew").size(), 1u);
    restartAndStay();
    waitFor([&] { return dialog<ModalPracticeLogin>(); });
    tapText("practice_login_new");
    look("a new number");
    logInWith("31415 19265 35971");
    reachLobby();
    EXPECT_EQ(me(), ann);
    openSettings();
    EXPECT_TRUE(shows(StringLocalized("account_way_back", {"31415 19265 35971"}).value()));
}

TEST_F(AccountsJourney, WhoHasANumberNeedNotBeginAsANewcomerInABrowser) {
    StoredObjects::Name ann = beginConnected();
    Action firstVisit = once([] { Settings::current().remove("practice_card"); });
    begin({.profile = "web", .firstPlay = true, .waits = false, .prepare = firstVisit});
    for (bool cancels : {true, false}) {
        waitFor([&] { return shows("account_mine"); }, 20);
        look("guest or reader");
        tapText("account_mine");
        restartAndStay();
        waitFor([&] { return dialog<ModalPracticeLogin>(); });
        cancels ? back() : logInWith("31415 19265 35971");
    }
    reachLobby();
    EXPECT_EQ(me(), ann);
}

TEST_F(AccountsJourney, ABrowserThatKeepsNothingAsksForHisNumberEachTime) {
    StoredObjects::Name ann = beginConnected();
    begin({.profile = "web", .waits = false, .prepare = [] {
               ScriptedOutside::current()->setFact("device", "forgets", true);
               Settings::current().removeAll();
           }});
    for (int start = 0; start < 2; ++start) {
        waitFor([&] { return dialog<ModalPracticeLogin>(); }, 20);
        logInWith("31415 19265 35971");
        reachLobby();
        EXPECT_EQ(me(), ann);
        restartAndStay();
    }
}

TEST_F(AccountsJourney, WhoHasConnectedBeforeThereWereNumbersGetsOneThatLeadsBackToHer) {
    begin("settled");
    StoredObjects::Name ann = me();
    server.inside([&](PracticeGame& game) {
        game.store().accounts.link("Facebook", "practice-social", Convert::parseInteger(ann.id).value_or(0));
    });
    server.setRow(ann, "_identifiers", "fb_uid", {{"value", "practice-314151926535971"}});
    begin();
    StoredObjects::Name guest = me();
    Settings::current().set("practice_login", R"({"user": "practice-social", "token": "practice-social-token"})");
    run(1);
    restart();
    EXPECT_EQ(me(), ann);
    openSettings();
    EXPECT_TRUE(shows(StringLocalized("account_named", {"31415 19265 35971"}).value()));
    tapText("button_disconnect");
    tapText("button_yes");
    arriveAs(guest);
    openSettings();
    connectAccount();
    arriveAs(ann);
    EXPECT_TRUE(server.row(ann, "_identifiers", "fb_uid").none()) << "the server keeps only the number's digest";
}

TEST_F(AccountsJourney, NoPageShowsThePlayerWhoHasLeft) {
    StoredObjects::Name ann = beginConnected();

    begin("rich");
    callHim("Bartholomew");
    tap("club");
    tap("plus");  // five balls with one tap
    Game::loadContext("contextProgressionLobby");
    run(3);
    EXPECT_THAT(readAll(), testing::AllOf(testing::HasSubstr("Bartholomew"), testing::HasSubstr("x5\n"),
                                          testing::HasSubstr(Sight::withoutMarkup(Format::grouped(8'765)))));
    openSettings();
    connectAccount();
    waitFor([&] { return dialog<ModalTwoReaders>(); });
    tap("other/choose");
    arriveAs(ann);
    std::string pages = readAll();
    for (const char* his : {"Bartholomew", "8,76", "8.76", "x5\n"})
        EXPECT_EQ(pages.find(his), std::string::npos) << his;
}

TEST_F(AccountsJourney, WhoComesNextIsOfferedTheLargerSwapToo) {
    constexpr const char* hardlyAToken = R"({"shop_items": {"12060": {"type": 12060, "buys": 1}},
                                             "currencies": {"14": {"amount": 50}, "27": {"amount": 300}}})";
    auto closeUntil = [this](auto there) {
        return waitFor([&] {
            if (dialog() && !there()) dialog()->close();
            return there() || Context::Get<MainQueue>()->completed();
        });
    };
    auto expectSwap = [&](const char* who) {
        auto offered = [&] { return dialog<ModalLimitedTimeOffer>() != nullptr; };
        for (int visit = 0; visit < 4 && !(closeUntil(offered) && offered()); ++visit) restart(hour);
        look(std::string("a swap for ") + who, 2);
        EXPECT_TRUE(shows("5,000")) << who;
    };
    begin({.player = "settled", .rows = hardlyAToken});
    StoredObjects::Name ann = me();
    openSettings();
    connectAccount();
    arriveAs(ann);
    server.setRow(ann, "users", "", {{"skip_main_queue_pops", 0}});

    begin({.player = "settled", .rows = hardlyAToken, .popUps = true});
    expectSwap("him");
    closeUntil([] { return false; });
    readOnAs(ann);
    expectSwap("her");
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
    run(20);
    EXPECT_TRUE(Game::inRound() && !dialog());
    playToTheEnd();
    EXPECT_EQ(me(), bob);
    tap("close");
    waitForLobby();
    waitFor([&] { return dialog<ModalTwoReaders>(); }, 30);
    tap("other/choose");
    arriveAs(ann);

    openSettings();
    look("the way back");
    tapText("button_disconnect");
    tapText("button_yes");
    arriveAs(bob);
    restart();
    EXPECT_EQ(me(), bob);
}

TEST_F(AccountsJourney, MaintenanceHoldsAnAccountUpAndChangesNobody) {
    StoredObjects::Name ann = beginConnected();
    begin("settled");
    StoredObjects::Name bob = me();
    openSettings();
    server.setSetting("maintenance", 1);
    connectAccount();
    for (int i = 0; i < 2; ++i) {
        waitFor([&] { return dialog<ModalMaintenance>(); });
        EXPECT_EQ(speaker(), bob);
        if (i == 1) server.setSetting("maintenance", 0);
        tap("retry");
        run(1);
    }
    waitFor([&] { return dialog<ModalTwoReaders>(); });
    EXPECT_EQ(speaker(), bob);
    tap("other/choose");
    arriveAs(ann);

    openSettings();
    tapText("button_disconnect");
    server.setSetting("maintenance", 1);
    tapText("button_yes");
    waitFor([&] { return dialog<ModalMaintenance>(); });
    look("maintenance");
    EXPECT_EQ(speaker(), me());
    server.setSetting("maintenance", 0);
    tap("retry");
    arriveAs(bob);
    EXPECT_EQ(speaker(), bob);
}

TEST_F(AccountsJourney, OnlyOneDevicePlaysHim) {
    StoredObjects::Name ann = beginConnected();
    JourneyDevice& hers = device();
    begin("settled");
    readOnAs(ann);
    run(5);
    EXPECT_FALSE(shows("session_expired"));
    playOn(hers);
    run(2);
    EXPECT_TRUE(shows("session_expired"));
}

TEST_F(AccountsJourney, TheDeviceHeHasLeftSaysSoOnItsWayIntoARoundToo) {
    for (double afterTap : {0.1, 0.7}) {
        begin("settled");
        openStory(1);
        tapLight(1);
        run(afterTap);
        Game::expireSession();
        waitFor([] { return Game::CurrentContext() == "contextBingo"; });
        run(3);
        EXPECT_TRUE(shows("session_expired")) << afterTap;
    }
}

TEST_F(AccountsJourney, TheDeviceHeHasLeftSaysSoOnItsWayIntoTheRoomsToo) {
    begin("settled");
    run(2);
    tap("rooms/enter");
    Game::expireSession();
    run(4);
    EXPECT_TRUE(shows("session_expired"));
    back();
    run(1);
    EXPECT_FALSE(shows("session_expired")) << "the key is for what he sees, not for the rooms below";
}

TEST_F(AccountsJourney, WhatHisPhoneCouldNotBuyIsNotBoughtOnceHeHasTakenHisTablet) {
    constexpr int pink = 14;
    StoredObjects::Name ann = beginConnected();
    JourneyDevice& phone = device();
    auto buyPowerUps = [&] {
        tap("knobs/shop");
        tap("tabs/powers/off");
        tap("ChickletShopItem-12062/buy");
    };
    cutConnection();
    buyPowerUps();
    run(10);

    begin("settled");
    readOnAs(ann);
    buyPowerUps();
    tapText("button_collect");
    run(1);
    int64_t left = storedAmount(pink);
    pass(day);

    playOn(phone);
    restoreConnection();
    run(10);
    look("a day later");
    EXPECT_TRUE(shows("session_expired"));
    EXPECT_EQ(storedAmount(pink), left);
}

TEST_F(AccountsJourney, AChoiceThatWasNeverMadeIsNotTaken) {
    StoredObjects::Name ann = beginConnected();
    begin("settled");
    StoredObjects::Name bob = me();
    askWhoReadsOn();
    restart();
    EXPECT_EQ(me(), bob);
    EXPECT_FALSE(facebookConnected());

    ban(ann);
    openSettings();
    tapText("account_facebook");  // where he is logged in by now
    waitFor([&] { return shows("account_paused"); });
    look("paused there");
    tap("okay");
    EXPECT_EQ(speaker(), bob);
    restart();
    EXPECT_EQ(me(), bob);
}

// The network has logged him out, as after a new password.
TEST_F(AccountsJourney, WhoseAccountIsGoneAtTheStartIsToldTheWayBack) {
    StoredObjects::Name ann = beginConnected();
    begin("settled");
    StoredObjects::Name bob = me();
    readOnAs(ann);
    restart();
    EXPECT_EQ(me(), ann);

    PracticeNetwork::logOut();
    run(1);
    restartAndStay();
    waitFor([&] { return shows("card_lost_text"); }, 20);
    look("another shelf");
    back();
    arriveAs(bob);
    readOnAs(ann);
    restart();
    EXPECT_EQ(me(), ann);
}

TEST_F(AccountsJourney, NobodyIsSentToACardThatIsPaused) {
    StoredObjects::Name ann = beginConnected();
    begin();
    StoredObjects::Name guest = me();
    openSettings();
    connectAccount();
    arriveAs(ann);
    ban(guest);
    openSettings();
    tapText("button_disconnect");
    tapText("button_yes");
    waitFor([&] { return shows("account_paused"); }, 30);
    EXPECT_EQ(speaker(), ann);
    restart();
    EXPECT_EQ(me(), ann);
}

// One that a parent has to allow first, and one about which the store has said nothing yet.
TEST_F(AccountsJourney, WhatTheStoreTakesLateIsForHimWhoHasBoughtIt) {
    constexpr int tokens = 27;
    StoredObjects::Name ann = beginConnected();
    begin("settled");
    StoredObjects::Name bob = me();
    ScriptedOutside& outside = *ScriptedOutside::current();
    outside.play({{"store", Map{{"buy", Map{}}}}});
    auto buy = [&](const char* tile) {
        size_t asked = outside.calls("store", "buy").size();
        tap(std::string(tile) + "/buy");
        waitFor([&] { return outside.calls("store", "buy").size() > asked; });
        return Convert::text(outside.calls("store", "buy").back()["id"]);
    };
    auto pay = [&](const Text& product) {
        outside.say("store", "paid",
                    Map{{"id", product},
                        {"player", bob.id},
                        {"transaction", product},
                        {"receipt", PracticeReceipt{product, product}.write()}});
        run(2);
    };
    tap("knobs/shop");
    Text deferred = buy("ChickletShopItem-12001");
    outside.say("store", "notPaid", Map{{"id", deferred}, {"reason", "Deferred"}});
    dismiss("purchase_on_its_way");
    server.refuseNext("IAPRestoreNative");  // the store tells it again
    pay(deferred);
    Text slow = buy("ChickletShopItem-12003");
    back();

    readOnAs(ann);
    auto his = [&] { return server.row(bob, "currencies", "27")["amount"].number(); };
    auto hers = storedAmount(tokens);
    for (const Text& product : {slow, deferred}) {
        double before = his();
        pay(product);
        EXPECT_GT(his(), before);
    }
    EXPECT_EQ(storedAmount(tokens), hers);
    EXPECT_FALSE(dialog());
    EXPECT_EQ(outside.calls("store", "confirm").size(), 2u);

    server.setRow(bob, "users", "", {{"skip_main_queue_pops", 0}});
    openSettings();
    tapText("button_disconnect");
    tapText("button_yes");
    arriveAs(bob);
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }));
    look("he is told");
}

TEST_F(AccountsJourney, HerAccountGoesWithHerAndDoesNotOpenHisGame) {
    StoredObjects::Name ann = beginConnected();
    begin("settled");
    StoredObjects::Name bob = me();
    readOnAs(ann);
    setDraft("chat/hall", "Ann was here");
    ModalDeleteAccount::Make();
    tap("StateConfirmOne/on");
    tap("StateConfirmTwo/on");
    tap("typed");
    robot.type("delete");
    tap("StateConfirmThree/on");
    waitFor([&] { return shows("delete_account_done"); });
    restart();
    for (const std::string& file : Files::persistent().list())
        for (const char* trace : {"Ann was here", "Robin"})
            EXPECT_EQ(Files::persistent().read(file).value_or("").find(trace), std::string::npos) << file;
    EXPECT_EQ(me(), bob);
    EXPECT_FALSE(facebookConnected());

    beginConnected();  // somebody else, who keeps his own game
}

TEST_F(AccountsJourney, WhoIsDeletedAtHomeLeavesHerAccountToNobodyOnTheTablet) {
    StoredObjects::Name ann = beginConnected();
    JourneyDevice& home = device();
    begin("settled");
    StoredObjects::Name child = me();
    readOnAs(ann);
    JourneyDevice& tablet = device();
    playOn(home);
    restart(hour);
    send("DeleteAccount");
    playOn(tablet);
    for (int start = 0; start < 2; ++start) {
        restart(minute);
        EXPECT_EQ(me(), child);
        EXPECT_FALSE(facebookConnected());
    }

    beginConnected();  // somebody else, who keeps his own game
}

TEST_F(AccountsJourney, WhoHasBoughtSomethingIsAskedFirst) {
    beginConnected();
    begin({.rows = R"({"iaps": {"1": {"type": 1, "buys": 1}}})"});
    askWhoReadsOn();
}

TEST_F(AccountsJourney, WhomAnAccountNamesAnewIsToldAndMayChooseAnotherName) {
    beginConnected();
    std::string name(stored("users")["name"].text());
    EXPECT_TRUE(waitFor([&] { return shows(StringLocalized("account_names_you", {name}).value()); }, 20));
    look("what others call him");
    tap("plate/act");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalSetName>(); }));
}

TEST_F(AccountsJourney, WhoHasChosenHisNameKeepsItWithAnAccount) {
    begin("settled");
    callHim("Annabel");
    openSettings();
    connectAccount();
    EXPECT_TRUE(waitFor([&] { return facebookConnected(); }));
    arriveAs(me());
    EXPECT_EQ(stored("users")["name"], Value("Annabel"));
    EXPECT_TRUE(waitFor([&] { return shows("account_shows_you"); }, 20)) << "his picture is a new one";
    look("how others see him");
    tap("plate");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalProfileV2>(); }));
}

TEST_F(AccountsJourney, ACancelledAccountHidesNothing) {
    begin({.player = "settled", .profile = "iphone-notch"});
    openSettings();
    server.setRow(me(), "users", "", {{"name", "Annabel"}, {"name_method", OwnName::typed}});
    tapText("account_apple");
    run(2);
    send("EmptyRequest");
    EXPECT_TRUE(shows("Annabel"));
}

TEST_F(AccountsJourney, AnAccountThatLetsNobodyInSaysSo) {
    begin("settled");
    openSettings();
    ScriptedOutside::current()->answerNext("social", "logIn", Map{{"error", "app not active"}});
    tapText("account_facebook");
    EXPECT_TRUE(waitFor([&] { return shows("account_silent"); }));
    expectError("app not active");
    look("no way in");
}

TEST_F(LateAccountJourney, WhoTapsOnAtTheFrontDoorStillComesToHisOwnShelf) {
    beginOnApple(0);
    StoredObjects::Name ann = me();
    openSettings();
    tapText("account_apple");
    arriveAs(ann);
    openSettings();
    connectAccount();
    arriveAs(ann);

    for (bool apple : {false, true}) {
        beginOnApple(3, {.firstPlay = true, .waits = false});
        waitFor([] { return Game::atWelcome() && !SharedLoading::instance(); });
        server.delayNextReply("GetMe", 2);
        apple ? void(tapText("account_apple")) : connectAccount();
        tap("choices/guest");
        waitFor([&] { return shows("opening_ink"); });
        arriveAs(ann);
        look(apple ? "by apple" : "by facebook");
    }
}

TEST_F(LateAccountJourney, AnAccountWithAnotherCardSaysSo) {
    beginOnApple(0);
    JourneyDevice& bobs = device();
    openSettings();
    tapText("account_apple");
    arriveAs(me());

    beginOnApple(0);
    StoredObjects::Name ann = me();
    openSettings();
    connectAccount();
    arriveAs(ann);
    openSettings();
    tapText("account_apple");
    waitFor([&] { return shows("account_has_another_card"); });
    look("disconnect first");
    tap("okay");
    EXPECT_EQ(speaker(), ann);
    EXPECT_FALSE(PublishingEngine::AuthenticationApple::Connected());

    playOn(bobs);
    readOnAs(ann);
    openSettings();
    look("another card");
    EXPECT_TRUE(shows("account_elsewhere"));
}

TEST_F(LateAccountJourney, TwoAccountsAskOneAfterTheOther) {
    auto connectBoth = [&](double facebook, double apple) {
        beginOnApple(apple);
        Map login{{"user", "ann"}, {"token", "token"}};
        Map logIn{{"answer", login}, {"seconds", facebook}, {"facts", Map{{"login", login}}}};
        ScriptedOutside::current()->play({{"social", Map{{"logIn", logIn}}}});
        for (const char* account : {"account_facebook", "account_apple"}) {
            openSettings();
            tapText(account);
            run(6);
            if (!MonoModal::OpenModals().empty()) tap("page/close");
            waitFor([&] { return MonoModal::OpenModals().empty(); });
        }
    };
    connectBoth(0, 0);
    StoredObjects::Name ann = me();
    run(5);
    ASSERT_TRUE(PublishingEngine::AuthenticationApple::Connected());

    connectBoth(9, 6);
    StoredObjects::Name bob = me();
    waitFor([&] { return dialog<ModalTwoReaders>(); }, 20);
    run(5);
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u);
    tap("me/choose");
    waitFor([&] { return !dialog(); });
    EXPECT_EQ(speaker(), bob);
    waitFor([&] { return dialog<ModalTwoReaders>(); }, 20);
    tap("other/choose");
    waitFor([&] { return me() == ann && Game::inLobby(); }, 30);
    EXPECT_EQ(speaker(), ann);
}
