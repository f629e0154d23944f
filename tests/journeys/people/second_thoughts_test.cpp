#include "base/value/json.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/input_field.hpp"
#include "engine/ui/selectable.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/clubs/showing/modal_club_card.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/giving/chicklet_collection_quick_send.hpp"
#include "features/social/giving/modal_collection_quick_send.hpp"
#include "features/social/letters/modal_message_compose.hpp"
#include "features/social/names/modal_set_name.hpp"
#include "features/social/people/chicklet_user_search.hpp"
#include "features/social/people/modal_block_or_report.hpp"
#include "features/social/people/modal_user_search.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/buttons/toggle_state_button.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "net/realtime/socket_manager.hpp"
#include "services/settings/modal_settings.hpp"
#include "tests/journeys/support/journey.hpp"

struct SecondThoughtsJourney : Journey {
    static bool isOpen() { return SharedChatClient::Singleton() && SharedChatClient::Singleton()->isVisible(); }
    void tapAnyName() {
        for (Label* label : SharedChatClient::Singleton()->object().getAllBelow<Label>()) {
            if (label->links().empty()) continue;
            robot.tapAt(label->object().toWorld(label->layout().caret(8).centre()));
            return;
        }
        ADD_FAILURE() << "no name";
    }
    void tapAgain(std::string_view path, double apart = 0.15, int taps = 2) {
        run(0.4);
        Object* target = Scene::current().find(path);
        ASSERT_TRUE(target) << path;
        Vec2 place = target->toWorld(target->rect().centre());
        for (int tap = 0; tap < taps; ++tap) {
            if (tap > 0) robot.run(apart);
            robot.tapAt(place);
        }
        run(1);
    }
};

// The first tap has done it, and other things lie under his finger then.
TEST_F(SecondThoughtsJourney, WhoTapsTwiceMeansOneThing) {
    begin({.player = "settled", .profile = "phone-android"});
    constexpr double impatient = 0.2;
    tapAgain("knobs/openMenu", impatient, 3);
    EXPECT_TRUE(shows("feature_settings")) << "the menu has closed again";
    tapAgain("tiles/settings", impatient, 3);
    EXPECT_TRUE(dialog<ModalSettings>()) << "he is asked whether to delete his account";
    back();
    run(1);
    tap("knobs/shop");
    run(2);
    tapAgain("modalProgressionShop/close", impatient, 3);
    EXPECT_TRUE(MonoModal::OpenModals().empty());
    EXPECT_FALSE(shows("feature_settings")) << "the menu has come up where the cross was";

    waitFor([] { return SocketManager::ChatRooms().size() == 2; }, minute);
    tap("knobs/club");
    waitFor([] { return ModalClubView::Open() && ModalClubView::Open()->introAnimationDone(); });
    tapAgain("buttons/chat", impatient, 3);
    ASSERT_TRUE(isOpen());
    EXPECT_FALSE(Scene::current().find("invites")) << "what he says to his club is not for everybody";
    back();
    run(1);
    back();
    run(1);

    struct Wish {
        const char *rows, *state, *page, *button, *command;
        double apart;
    };
    for (const Wish& wish : {Wish{"friends", "Asked", "feature_friends", "accept", "FriendsListReply", 0.15},
                             {"friends", "Asked", "feature_friends", "decline", "FriendsListReply", 0.5},
                             {"blocked", "Blocked", "profile_blocked", "unblock", "FriendsListUnblock2", 0.5}}) {
        for (const char* who : {"900056", "900057", "900058"})
            server.setRow(me(), wish.rows, who, {{"userid", who}, {"state", wish.state}});
        send("EmptyRequest");
        tap("leftSide/profile");
        tapText(wish.page);
        run(1);
        server.forgetCommands();
        tapAgain(wish.button, wish.apart);
        EXPECT_EQ(server.commands(wish.command).size(), 1u) << wish.button << ": the next one was not meant";
        EXPECT_TRUE(dialog<ModalProfileV2>()) << wish.button;
        back();
        run(1);
    }
}

// He looks who says that, goes back, and is quicker than the chat.
TEST_F(SecondThoughtsJourney, WhoOpensTheChatAsItComesBackByItselfHasIt) {
    begin("settled");
    waitFor([] { return !SocketManager::ChatRooms().empty(); }, minute);
    for (double later : {0.45, 0.5, 0.55, 0.6}) {
        if (!isOpen()) tap("knobs/chat");
        run(1);
        tapAnyName();
        run(2);
        back();
        robot.run(later);
        robot.tap("knobs/chat", 0);
        run(2);
        EXPECT_TRUE(isOpen()) << later;
    }
}

// From a line of the chat to its speaker, to his club, to one of its members: that is whom the player wants to see.
TEST_F(SecondThoughtsJourney, TheChatDoesNotCoverTheProfileThatFollows) {
    begin("settled");
    waitFor([] { return SocketManager::ChatRooms().size() == 2; }, minute);
    tap("knobs/chat");
    waitFor([] { return isOpen(); });
    run(1);
    SharedChatClient::Singleton()->openToTab(SharedChatClient::ClubRoom);
    run(1);
    tapAnyName();
    ASSERT_TRUE(waitFor([&] { return dialog<ModalProfileV2>() && !isOpen(); }));
    run(2);
    User* first = dialog<ModalProfileV2>()->who();
    tap("StateClub/details");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalClubCard>(); }));
    run(2);
    look("club card");
    tap("members/member(Clone)");
    run(3);
    look("next profile");
    ASSERT_TRUE(dialog<ModalProfileV2>());
    EXPECT_NE(dialog<ModalProfileV2>()->who(), first);
    EXPECT_FALSE(isOpen()) << "the chat lies over the profile";
}

// The line is slow: he saves his name, and then closes the dialog.
TEST_F(SecondThoughtsJourney, WhoSavesHisNameAndClosesKeepsIt) {
    begin("settled");
    ModalSetName::Make();
    ASSERT_TRUE(waitFor([&] { return dialog<ModalSetName>(); }));
    run(2);
    tap("modalSetName/panel/field");
    robot.press(Key::SelectAll);
    robot.type("Anabel");
    run(0.3);
    server.delayNextReply("SetName", 3);
    tap("panel/save");
    tap("modalSetName/panel/field");
    robot.press(Key::SelectAll);
    robot.type("Annabel");
    run(4);
    ASSERT_TRUE(dialog<ModalSetName>()) << "he has corrected it meanwhile";
    server.delayNextReply("SetName", 3);
    tap("panel/save");
    run(0.5);
    tap("frame/close");
    run(8);
    EXPECT_EQ(stored("users")["name"].text(), "Annabel");
}

// While he is asked whether he is sure, somebody else asks him for friendship.
TEST_F(SecondThoughtsJourney, AFriendIsRemovedAlsoWhenTheListHasChangedMeanwhile) {
    auto& ann = begin({.player = "settled", .rows = R"({"users": {"": {"alliance": 0}}})"});
    auto& bob = begin("settled");
    std::string bobsId = me().id;
    tap("leftSide/profile");
    tapText("feature_friends");
    run(2);
    size_t before = server.rows(me(), "friends").size();
    tap("remove");
    run(1);
    playOn(ann);
    bool asked = false;
    FriendManager::Ask(bobsId, [&](bool done) { asked = done; });
    run(2);
    EXPECT_TRUE(asked);
    playOn(bob);
    run(3);
    look("sure");
    tapText("button_yes");
    run(3);
    EXPECT_EQ(server.commands("FriendsListUnfriend").size(), 1u);
    EXPECT_EQ(server.rows(me(), "friends").size(), before) << "one came, one went";
}

// The line is slow, and he mends a word in the meantime.
TEST_F(SecondThoughtsJourney, ALetterIsSentOnce) {
    begin("settled");
    ModalMessageCompose::Make("900031");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalMessageCompose>(); }));
    run(2);
    auto* input = dialog<ModalMessageCompose>()->object().getBelow<InputField>();
    input->focus();
    robot.type("Tea at four");
    run(0.3);
    server.delayNextReply("MessagesCompose", 3);
    tap("panel/send");
    run(0.5);
    tap("page/letter");
    robot.type("?");
    run(0.3);
    robot.tap("panel/send", 0);
    run(8);
    EXPECT_EQ(server.commands("MessagesCompose").size(), 1u);
    back();
    run(1);
    look("what he has changed has not gone");
    EXPECT_TRUE(shows("Tea at four?"));

    // And now to somebody else as well.
    server.delayNextReply("MessagesCompose", 5);
    tap("panel/send");
    tap("panel/to");
    run(6);
    back();
    run(1);
    tapText("friend_choose");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalMessageCompose>(); }));
    tap("panel/send");
    EXPECT_TRUE(waitFor([&] { return shows("message_sent"); }));
    back();
    run(1);
    EXPECT_FALSE(dialog());
    EXPECT_NE(server.commands("MessagesCompose").back()["userId"], Value("900031"));
}

TEST_F(SecondThoughtsJourney, ALetterToSomebodyElseDoesNotWaitForTheLast) {
    begin("settled");
    server.delayNextReply("MessagesCompose", 20);
    for (const char* whom : {"900031", "900056"}) {
        ModalMessageCompose::Make(whom);
        ASSERT_TRUE(waitFor([&] { return dialog<ModalMessageCompose>(); }));
        run(1);
        tap("page/letter");
        robot.type("Tea at four");
        EXPECT_TRUE(tap("panel/send")) << whom;
        tap("modalMessageCompose/panel/close");
        waitFor([&] { return !dialog(); });
    }
    EXPECT_TRUE(waitFor([&] { return server.commands("MessagesCompose").size() == 2; }, 30));
}

// He looks for another before the first search has been answered.
TEST_F(SecondThoughtsJourney, TheLastSearchIsAnswered) {
    begin("settled");
    send("SetName", {{"name", "Annika"}});
    begin("settled");
    send("SetName", {{"name", "Bobolink"}});
    begin("settled");
    ModalUserSearch::Make();
    waitFor([&] { return dialog<ModalUserSearch>(); });
    run(0.5);
    tap("modalUserSearch/panel/query");
    robot.type("annika");
    server.delayNextReply("UserSearch", 3);
    tap("modalUserSearch/panel/search");
    run(0.5);
    auto lookFor = [this](const char* name) {
        tap("modalUserSearch/panel/query");
        robot.press(Key::SelectAll);
        robot.type(name);
        tap("modalUserSearch/panel/search");
    };
    lookFor("bobolink");
    run(8);
    look("found");
    EXPECT_TRUE(shows("Bobolink"));
    EXPECT_FALSE(shows("Annika"));

    server.delayNextReply("UserSearch", 6);
    for (const char* name : {"annika", "bobolink", "annika"}) lookFor(name);
    run(12);
    look("found once");
    EXPECT_EQ(dialog<ModalUserSearch>()->object().getAllBelow<ChickletUserSearch>().size(), 1u);

    lookFor("e");
    run(1);
    robot.drag("StateShowResults", {0, 250});
    run(1);
    EXPECT_NE(Scene::current().find("StateShowResults/found")->anchoredPosition().y, 0);
    lookFor("a");
    run(1);
    EXPECT_NEAR(Scene::current().find("StateShowResults/found")->anchoredPosition().y, 0, 1) << "the best comes first";
}

// The line is slow, and he taps once more on something.
TEST_F(SecondThoughtsJourney, KeepsakesAreGivenOnce) {
    begin("settled");
    Value week = send("ClubCollection")["collection"];
    int64_t last = 10 * (week["type_id"].integer() - 1) + 4;
    auto keyOf = [&](int64_t item) { return std::to_string(item) + "|" + std::to_string(week["id"].integer()); };
    for (int64_t item : {last - 1, last})
        server.setRow(me(), "club_collection_items", keyOf(item),
                      {{"type", item}, {"schedule_id", week["id"]}, {"amount", 4}});
    send("EmptyRequest");
    User* mate = nullptr;
    for (TabulonRow& member : (*Game::Me()->alliance())["members"])
        if (member.getString("userid") != Game::Me()->id())
            mate = TabulonAuthorityServer::Singleton().get<User>(member.getString("userid"));
    ASSERT_TRUE(mate);
    ModalCollectionQuickSend::Make(*mate);
    ASSERT_TRUE(waitFor([&] { return dialog<ModalCollectionQuickSend>(); }));
    run(2);
    look("keepsakes");
    auto cards = Scene::current().findComponents<ChickletCollectionQuickSend>();
    ASSERT_EQ(cards.size(), 2u);
    cards[0]->tapAmountIncrease();
    run(0.3);
    server.delayNextReply("GiftingMultiSendAmount", 3);
    tap("panel/StateClubCollection/send");
    run(0.5);
    cards[1]->tapAmountIncrease();
    run(0.3);
    robot.tap("panel/StateClubCollection/send", 0);
    run(8);
    EXPECT_EQ(server.commands("GiftingMultiSendAmount").size(), 1u);
    int64_t left = 0;
    for (int64_t item : {last - 1, last}) left += stored("club_collection_items", keyOf(item))["amount"].integer();
    EXPECT_EQ(left, 7) << "he has sent one";

    back();
    run(1);
    look("the other has not gone");
    EXPECT_TRUE(dialog<ModalCollectionQuickSend>());
    back();

    // One of a kind, which closes the dialog at once.
    run(3);
    for (int64_t item : {last - 1, last}) server.setRow(me(), "club_collection_items", keyOf(item), {{"amount", 1}});
    send("EmptyRequest");
    server.delayNextReply("GiftingSendAmount", 8);
    for (int visit = 0; visit < 2; ++visit) {
        ModalCollectionQuickSend::Make(*mate);
        run(2);
        robot.tap("gift(Clone)/giveOne", 0);
        run(1);
        if (visit == 1) look("one is on its way");
        tapAnyText({"button_yes"});
        run(1);
    }
    run(6);
    EXPECT_EQ(server.commands("GiftingSendAmount").size(), 1u);
    EXPECT_EQ(Scene::current().findComponents<ChickletCollectionQuickSend>().size(), 1u) << "one of two has gone";

    // The last one, which he marks for somebody else as well.
    back();
    run(1);
    back();
    server.delayNextReply("GiftingMultiSendAmount", 7);
    for (int visit = 0; visit < 2; ++visit) {
        ModalCollectionQuickSend::Make(*mate);
        run(2);
        Scene::current().findComponents<ChickletCollectionQuickSend>().at(0)->tapAmountIncrease();
        run(0.3);
        robot.tap("panel/StateClubCollection/send", 0);
        if (visit == 0) back();
        run(1);
    }
    run(6);
    back();
    run(1);
    look("the last has gone");
    EXPECT_TRUE(shows("gift_nothing_keepsakes"));
}

// The line is slow: he sees nothing happen, leaves, comes back and taps once more.
TEST_F(SecondThoughtsJourney, WhoAsksHimIsAnsweredOnce) {
    begin("settled");
    server.setRow(me(), "friends", "900056", {{"userid", "900056"}, {"state", "Asked"}});
    send("EmptyRequest");
    server.delayNextReply("FriendsListReply", 6);
    for (int visit = 0; visit < 2; ++visit) {
        tap("leftSide/profile");
        tapText("feature_friends");
        run(1);
        if (visit == 1) EXPECT_FALSE(Scene::current().find("accept")->get<Selectable>()->interactable());
        robot.tap("accept", 0);
        back();
        run(1);
    }
    run(6);
    EXPECT_EQ(server.commands("FriendsListReply").size(), 1u);
    EXPECT_FALSE(dialog()) << "nor is he told that it is done already";

    ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>("900031"));
    run(2);
    server.setRow(
        me(), "messages", "77",
        {{"id", 77}, {"folder", 1}, {"p2p", 1}, {"body", "Tea?"}, {"send_time", now()}, {"sender", "900032"}});
    for (const char* door : {"StateOther/block", "letter(Clone)/report"}) {
        server.delayNextReply("FriendsListBlock2", 7);
        tap(door);
        tap("StateDefault/block");
        tapText("button_yes");
        look("he is being blocked");
        robot.tap(door, 0);
        EXPECT_TRUE(waitFor([&] { return shows("block_done"); }));
        run(1);
        back();
        run(1);
        EXPECT_FALSE(dialog<ModalBlockOrReport>()) << "he has been asked that before";
        if (!dialog()) tap("knobs/letters");
        run(1);
    }
}

// The same with what he has written: it stands there again, and its answer comes then.
TEST_F(SecondThoughtsJourney, WhoComesBackToWhatIsOnItsWaySeesItArrive) {
    begin({.player = "settled", .rows = R"({"users": {"": {"alliance": 0}}})"});
    for (int visit = 0; visit < 2; ++visit) {
        ModalMessageCompose::Make("900031");
        run(2);
        if (visit == 1) break;
        tap("page/letter");
        robot.type("Tea at four");
        run(0.3);
        server.delayNextReply("MessagesCompose", 6);
        tap("panel/send");
        tap("modalMessageCompose/panel/close");
        run(1);
    }
    EXPECT_TRUE(waitFor([&] { return shows("message_sent"); })) << "the letter";
    look("sent");
    back();
    run(1);
    EXPECT_FALSE(dialog()) << "he would send it again";

    for (int visit = 0; visit < 2; ++visit) {
        tap("knobs/club");
        run(1);
        tap("window/create");
        run(1);
        if (visit == 1) break;
        tap("clubName");
        robot.type("Two Lamps");
        robot.press(Key::Enter);
        server.delayNextReply("AlliancesCreate", 8);
        tap("found");
        back();
        run(1);
    }
    EXPECT_TRUE(waitFor([] { return ModalClubView::IsClubOpen(); }, 20)) << "the club";
    run(3);
    look("the club is there");
    for (int open = 0; open < 3 && dialog(); ++open) {
        back();
        run(1);
    }

    for (int visit = 0; visit < 2; ++visit) {
        ModalSetName::Make();
        run(2);
        if (visit == 1) break;
        tap("modalSetName/panel/field");
        robot.press(Key::SelectAll);
        robot.type("Annabel");
        run(0.3);
        server.delayNextReply("SetName", 6);
        tap("panel/save");
        tap("frame/close");
        run(2);
    }
    run(6);
    look("his name");
    if (dialog<ModalSetName>()) tap("frame/close");
    run(3);
    EXPECT_EQ(stored("users")["name"].text(), "Annabel") << "the name";
}

TEST_F(SecondThoughtsJourney, WhoLeadsAClubAsksForEachThingOnce) {
    constexpr const char* noClub = R"({"users": {"": {"alliance": 0}}})";
    auto& ann = begin({.player = "settled", .rows = noClub});
    send("AlliancesCreate", {{"name", "Two Lamps"}, {"description", "Tea."}, {"joinRules", 0}, {"minLevel", 1}});
    Value club = stored("users")["alliance"];
    begin({.player = "settled", .rows = noClub});
    EXPECT_EQ(send("AlliancesJoin", {{"allianceId", club}})["code"], Value(1));
    playOn(ann);
    run(3);
    tap("knobs/club");
    tap("buttonMembers");
    run(2);
    auto askTwice = [&](const char* button, const char* command) {
        server.forgetCommands();
        server.delayNextReply(command, 4);
        for (int i = 0; i < 2; ++i) {
            robot.tap(button, 0);
            run(0.8);
            tapAnyText({"button_yes"});
            if (i == 0) look(std::string(button) + " rests");
        }
        run(5);
        EXPECT_EQ(server.commands(command).size(), 1u) << button;
        EXPECT_FALSE(dialog<ModalMessage>()) << button;
    };
    askTwice("promote", "AlliancesSetRank");
    askTwice("kick", "AlliancesKick");
    tap("recruitTab");
    askTwice("inviteAll", "AlliancesGlobalInvite");

    server.delayNextReply("AlliancesLeave", 8);
    for (int visit = 0; visit < 2; ++visit) {
        if (visit == 1) tap("buttonMembers");
        run(0.5);
        tap("infoTab");
        run(0.5);
        if (visit == 1) look("he leaves");
        robot.tap("leave", 0);
        run(0.8);
        tapAnyText({"button_yes"});
        run(0.5);
    }
    run(10);
    EXPECT_EQ(server.commands("AlliancesLeave").size(), 1u);
    EXPECT_FALSE(dialog()) << "nor is he told that it is done already";
}

TEST_F(SecondThoughtsJourney, APresentThatComesLateWaitsForWhoWritesInTheChat) {
    begin("settled");
    Value gift = List{Map{{"type", "cell"},
                          {"rowSet", "currencies"},
                          {"rowKey", "27"},
                          {"column", "amount"},
                          {"operator", "+="},
                          {"target", "50"}}};
    server.setRow(
        me(), "messages", "77",
        {{"id", 77}, {"folder", 1}, {"body", "Hello"}, {"send_time", now()}, {"attachment", Json::write(gift)}});
    send("EmptyRequest");
    tap("knobs/letters");
    run(2);
    server.delayNextReply("MessagesOpenAttachment", 6);
    tap("open");
    back();
    run(1);
    tap("knobs/chat");
    run(8);
    EXPECT_TRUE(isOpen()) << "his chat is still there";
    if (isOpen()) tap("chatPanel/panel/close");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }));
}

// The line is slow, and he thinks again before it has answered.
TEST_F(SecondThoughtsJourney, WhatHeHasChosenLastStands) {
    begin("settled");
    auto choose = [&](const char* command, const char* first, const char* last) {
        for (const char* choice : {first, last}) {
            server.delayNextReply(command, 3);
            robot.tap(choice, 0);
            run(0.5);
        }
        run(3);
        EXPECT_TRUE(Scene::current().find(last)->get<ToggleStateButton>()->on()) << last;
        run(4);
        EXPECT_TRUE(Scene::current().find(last)->get<ToggleStateButton>()->on()) << last;
        EXPECT_EQ(server.commands(command).size(), 2u);
    };
    tap("knobs/letters");
    tap("panel/rules");
    run(1);
    choose("MessagesSetSenderRules", "rules/None", "rules/Relationship");
    back();
    run(1);
    back();
    run(1);
    tap("knobs/chat");
    run(1);
    SharedChatClient::Singleton()->openToTab(SharedChatClient::GlobalRoom);
    run(1);
    choose("AlliancesInviteToggle", "invitesSwitch", "invitesSwitch");
}

TEST_F(SecondThoughtsJourney, WhoComesBackToWhatIsRefusedReadsWhy) {
    begin("settled");
    for (int visit = 0; visit < 2; ++visit) {
        ModalMessageCompose::Make("900031");
        run(2);
        if (visit == 1) break;
        tap("page/letter");
        robot.type("Tea at fucking four");
        run(0.3);
        server.delayNextReply("MessagesCompose", 6);
        tap("panel/send");
        tap("modalMessageCompose/panel/close");
        run(1);
    }
    EXPECT_TRUE(waitFor([&] { return shows("filtered_name_warning"); }));
    run(1);
    back();
    run(1);
    EXPECT_TRUE(dialog<ModalMessageCompose>()) << "he can change it";
}

TEST_F(SecondThoughtsJourney, WhoBlocksHimWhoAsksNeedNotAnswerHim) {
    begin("settled");
    tap("leftSide/profile");
    tapText("feature_friends");
    run(1);
    server.delayNextReply("FriendsListBlock2", 6);
    tap("StateAsked/block");
    tap("StateDefault/block");
    EXPECT_TRUE(waitFor([&] { return shows(StringLocalized("block_confirm", {"Soup Spoon"}).value()); }))
        << "no friendship ends";
    tapText("button_yes");
    run(1);
    look("he is being blocked");
    robot.tap("decline", 0);
    EXPECT_TRUE(waitFor([&] { return shows("block_done"); }));
    run(1);
    back();
    run(1);
    EXPECT_FALSE(dialog<ModalMessage>()) << "nor is he told that it is done already";
}

// He has accepted in his list, which the server still has to hear.
TEST_F(SecondThoughtsJourney, NoToastAsksForWhatHeHasAnswered) {
    auto& ann = begin("settled");
    begin("settled");
    const std::string bobsId = me().id;
    auto& bob = device();
    waitFor([] { return !SocketManager::ChatRooms().empty(); }, minute);
    tap("leftSide/profile");
    tapText("feature_friends");
    playOn(ann);
    waitFor([] { return !SocketManager::ChatRooms().empty(); }, minute);
    FriendManager::Ask(bobsId, [](bool) {});
    run(2);
    playOn(bob);
    run(3);
    server.delayNextReply("FriendsListReply", 9);
    tap("accept");
    run(0.5);
    back();
    run(3);
    EXPECT_FALSE(Scene::current().find("toast/moving/plate/act"));
}

TEST_F(SecondThoughtsJourney, WhatHeWritesAfterALetterStaysWhenThatIsSent) {
    begin("settled");
    auto write = [&](const char* words, bool sends) {
        ModalMessageCompose::Make("900031");
        run(2);
        tap("page/letter");
        robot.press(Key::SelectAll);
        robot.type(words);
        run(0.3);
        if (sends) tap("panel/send");
        tap("modalMessageCompose/panel/close");
        run(1);
    };
    server.delayNextReply("MessagesCompose", 9);
    write("Tea at four", true);
    write("Bring the long ladder", false);
    EXPECT_TRUE(waitFor([&] { return shows("message_sent"); }, 20));
    back();
    run(1);
    ModalMessageCompose::Make("900031");
    run(2);
    EXPECT_TRUE(shows("Bring the long ladder"));
}
