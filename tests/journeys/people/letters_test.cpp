#include "common/game/session.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/ui/input_field.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/shed/modal_supply_info.hpp"
#include "features/social/giving/modal_collection_quick_send.hpp"
#include "features/social/letters/chicklet_message.hpp"
#include "features/social/letters/modal_message_compose.hpp"
#include "features/social/letters/modal_messages.hpp"
#include "features/social/letters/modal_messages_settings.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/realtime/socket_manager.hpp"
#include "tests/journeys/support/journey.hpp"

class LettersJourney : public Journey {
protected:
    void openLetters() {
        tap("knobs/letters");
        waitFor([&] { return dialog<ModalMessages>(); });
        run(1.2);
    }
    void collect() {
        waitFor([&] { return dialog<ModalItemsReceived>(); });
        run(2);
        back();
        waitFor([&] { return dialog<ModalMessages>(); });
    }
    size_t letters() { return server.rows(me(), "messages").size(); }
};

TEST_F(LettersJourney, RegularsWriteAndPutSomethingIn) {
    begin("settled");
    openLetters();
    look("none");
    back();
    pass(day);
    run(2);
    restart(day);
    // Each brings a hundred tokens or a pink ticket.
    auto worth = [&] { return storedAmount(27) + 100 * storedAmount(14); };
    int64_t before = worth();
    size_t came = letters();
    EXPECT_TRUE(came == 2 || came == 3) << came << ": one a day, when he who writes it is in";
    look("lobby");
    openLetters();
    look("letters");
    tap("knobs/throwAway");
    EXPECT_TRUE(shows("open_attachment"));
    back();
    run(0.6);
    server.refuseNext("MessagesOpenAttachment");
    tapText("button_open");
    EXPECT_TRUE(waitFor([&] { return shows("game_error"); }));
    back();
    run(0.6);
    server.loseNextReply("MessagesOpenAttachment");
    tapText("button_open");
    collect();
    EXPECT_EQ(worth(), before + 100);
    look("one opened");
    server.delayNextReply("MessagesOpenAttachment", 2);
    tapText("button_collect_all");
    tapText("button_open");
    run(0.5);
    EXPECT_FALSE(shows("button_collect_all")) << "the drop would lie on these words";
    collect();
    run(1);
    EXPECT_EQ(worth(), before + 100 * static_cast<int64_t>(came));
    EXPECT_FALSE(shows("game_error")) << "all has come";
    tap("knobs/throwAway");
    look("really");
    EXPECT_EQ(letters(), came);
    server.refuseNext("MessagesDelete");
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return shows("game_error"); }));
    back();
    run(1);
    tap("knobs/throwAway");
    tapText("button_yes");
    waitFor([&] { return letters() == came - 1; });
    look("thrown away");
}

TEST_F(LettersJourney, ALetterWhoseTimeIsOverLeavesTheOpenBox) {
    begin("settled");
    pass(day);
    run(2);
    restart(day);
    ASSERT_GT(letters(), 0u);
    for (auto& [key, letter] : server.rows(me(), "messages"))
        server.setRow(me(), "messages", key.string(),
                      {{"until", static_cast<int64_t>(now()) + 10}, {"send_time", static_cast<int64_t>(now())}});
    openLetters();
    look("about to go");
    std::string age = textAt("age");
    run(6);
    EXPECT_NE(textAt("age"), age);
    run(6);
    look("gone");
    EXPECT_FALSE(Scene::current().findComponent<ChickletMessage>());
    EXPECT_TRUE(shows("inbox_empty"));
}

TEST_F(LettersJourney, APresentIsTakenAlsoWhenItsLetterHasJustGone) {
    begin("settled");
    pass(day);
    run(2);
    restart(day);
    openLetters();
    for (auto& [key, letter] : server.rows(me(), "messages"))
        server.setRow(me(), "messages", key.string(), {{"send_time", 1}});
    server.delayNextReply("SeasonRewardsClaim", 3);
    tapText("button_open");
    run(1);
    back();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); })) << "also for who has left";
    EXPECT_EQ(letters(), 0u);
}

TEST_F(LettersJourney, KeepsakesAreOnlyOfferedForSomebodyInAClub) {
    begin({.player = "settled", .rows = R"({"users": {"": {"alliance": 0}}})"});
    ModalCollectionQuickSend::Make(*Game::Me());
    look("without a club");
    EXPECT_TRUE(shows(StringLocalized("user_no_club", {Game::Me()->name()}).value()));
    EXPECT_FALSE(Scene::current().find("suppliesInstead")) << "he has none";
    tap("panel/StateClubCollection/toSupplies");
    look("supplies");
}

TEST_F(LettersJourney, WhoHasGivenSomethingChoosesTheNextOneFromTheSameList) {
    begin("settled");
    server.setRow(me(), "crafting_items", "2", {{"type", 2}, {"amount", 4}});
    send("MessagesSync");
    tap("knobs/openMenu");
    run(1);
    tapText("button_give");
    for (int given = 0; given < 2; ++given) {
        waitFor([&] { return dialog<ModalProfileV2>(); });
        run(1);
        tap("StateSelectable/choose");
        waitFor([&] { return dialog<ModalCollectionQuickSend>(); });
        look("no keepsakes, but supplies", 1);
        tap("suppliesInstead");
        run(1);
        tap("gift(Clone)/giveOne");
        waitFor([&] { return dialog<ModalConfirm1>(); });
        run(0.6);
        tapText("button_yes");
        waitFor([&] { return dialog<ModalMessage>(); });
        run(0.6);
        back();
    }
    EXPECT_EQ(server.rows(me(), "gifting").size(), 2u);
    run(1);
    back();
    run(1);
    EXPECT_FALSE(dialog<ModalProfileV2>());
}

// From what a supply is good for to a regular, who says thank you.
TEST_F(LettersJourney, ASupplyIsGivenToAFriendWhoIsChosen) {
    begin("settled");
    server.setRow(me(), "crafting_items", "2", {{"type", 2}, {"amount", 4}});
    send("MessagesSync");
    ModalSupplyInfo::Make(*ProgressCraftingLiveOperation::GetActiveLiveOp(), TypeSelect::Select("crafting_items", 2));
    run(1);
    for (int given = 0; given < 4; ++given) {
        tap("giveSupply/StateGifting/give");
        waitFor([&] { return dialog<ModalProfileV2>(); });
        run(1.5);
        if (given == 0) look("who");
        tap("StateSelectable/choose");
        waitFor([&] { return dialog<ModalConfirm1>(); });
        run(0.6);
        if (given == 0) server.refuseNext("GiftingSendAmount");
        tapText("button_yes");
        waitFor([&] { return dialog<ModalMessage>(); });
        run(0.6);
        if (given == 0) look("refused");
        back();
        run(1);
    }
    look("one left");
    EXPECT_EQ(stored("crafting_items", "2")["amount"].number(), 1);
    for (int64_t sent : {now(), now() - day + 20})
        server.setRow(me(), "gifting", std::to_string(sent), {{"group", 2}, {"send_time", sent}, {"recipient", 1}});
    server.setRow(me(), "crafting_items", "2", {{"type", 2}, {"amount", 4}});
    send("MessagesSync");
    look("no ribbon left");
    EXPECT_FALSE(Scene::current().find("giveSupply/StateGifting/give"));
    run(22);
    EXPECT_TRUE(Scene::current().find("giveSupply/StateGifting/give")) << "the first is back, long before the last";
    server.setRow(me(), "gifting", "9", {{"group", 2}, {"send_time", now()}, {"recipient", 1}});
    send("MessagesSync");
    ModalCollectionQuickSend::Make(*Game::Me());
    run(1);
    tap("panel/StateClubCollection/toSupplies");
    look("when again");
    back();
    run(1);
    pass(day);
    send("MessagesSync");
    size_t thanks = 0;
    for (auto& [id, letter] : server.rows(me(), "messages")) thanks += letter["attachment"] == Value("[]");
    EXPECT_EQ(thanks, 1u) << "whatever else they write has something in it";

    // On a slow line he sees nothing happen, leaves, comes back and gives once more.
    for (MonoModal::CloseAll(); dialog();) run(1);
    server.forgetCommands();
    server.delayNextReply("GiftingSendAmount", 12);
    for (int visit = 0; visit < 2; ++visit) {
        ModalSupplyInfo::Make(*ProgressCraftingLiveOperation::GetActiveLiveOp(),
                              TypeSelect::Select("crafting_items", 2));
        run(1);
        robot.tap("giveSupply/StateGifting/give", 0);
        run(1.5);
        robot.tap("StateSelectable/choose", 0);
        run(0.6);
        tapAnyText({"button_yes"});
        run(0.6);
        MonoModal::CloseAll();
    }
    run(10);
    EXPECT_EQ(server.commands("GiftingSendAmount").size(), 1u);
}

TEST_F(LettersJourney, WhateverIsWrittenStaysInItsRow) {
    begin("settled");
    auto receive = [&](int64_t id, Map columns) {
        for (auto& [column, value] : Map{{"id", id},
                                         {"folder", 1},
                                         {"send_time", now() - id},
                                         {"read_time", 0},
                                         {"attachment", "[]"},
                                         {"sender", "900003"},
                                         {"sender_name", "Nonna Lucia"}})
            if (!columns.has(column)) columns.set(column, value);
        server.setRow(me(), "messages", std::to_string(id), columns);
    };
    std::string lines, words;
    for (int i = 0; i < 30; ++i) words += "WWWWWWWWW ";
    for (int i = 0; i < 11; ++i) lines += "<size=90>%\n";
    receive(1, {{"p2p", 1}, {"body", words}, {"sender_name", std::string(24, 'W')}});
    receive(2, {{"p2p", 1}, {"body", lines}, {"reply", "\u202eback \u0645\u0631"}, {"sender_name", "<b>{%s}"}});
    receive(3, {{"body", "12"}, {"metadata", R"({"type": "allianceInvite", "alliance": 9004})"}});
    receive(
        4,
        {{"body", "19000"},
         {"sender", "0"},
         {"attachment",
          R"([{"type": "cell", "rowSet": "currencies", "rowKey": 27, "column": "amount", "operator": "+=", "target": 1250000},
                                   {"type": "cell", "rowSet": "power_ups", "rowKey": 1, "column": "amount", "operator": "+=", "target": 3},
                                   {"type": "cell", "rowSet": "crafting_items", "rowKey": 4, "column": "amount", "operator": "+=", "target": 2}])"}});
    receive(5, {{"body", "Dear %who%, %what%"}, {"vars", R"({"who": "%what%", "what": 7})"}});
    receive(6, {{"body", "77777"}, {"vars", "{"}, {"metadata", "["}});
    send("MessagesSync");
    openLetters();
    look("invitation");
    tapText("button_join");
    waitFor([&] { return dialog<ModalConfirm1>(); });
    look("leave the old club");
    back();
    run(0.6);
    robot.drag("inset/window", {0, 600});
    run(1);
    look("long ones");
    back();
    waitFor([&] { return !dialog<>(); });
}

class FriendsLettersJourney : public LettersJourney {
protected:
    static bool connected() { return !SocketManager::ChatRooms().empty(); }
    // Bob is at his game, Ann at hers.
    void beginTwo() {
        ann = &begin("settled");
        send("SetName", {{"name", "Ann"}});
        annsId = me().id;
        bob = &begin("settled");
        send("SetName", {{"name", "Bob"}});
        bobsId = me().id;
        for (auto& [one, other] : {std::pair(annsId, bobsId), std::pair(bobsId, annsId)})
            server.setRow({"user", one}, "friends", other, {{"userid", other}, {"state", "Friend"}});
        waitFor(connected, minute);
        playOn(*ann);
        run(2);
        waitFor(connected, minute);
        playOn(*bob);
    }
    void visitAnn() {
        ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>(annsId));
        waitFor([&] { return shows("Ann"); });
        run(1);
    }
    void write(const char* text) {
        waitFor([&] { return dialog<ModalMessageCompose>(); });
        run(0.6);
        tap("page/letter");
        robot.type(text);
        back();  // only leaves the field
        tap("panel/send");
    }
    void confirm() {
        waitFor([&] { return dialog<ModalConfirm1>(); });
        run(0.6);
        look("asked");
        tapText("button_yes");
    }
    double has(const std::string& player, const char* rowSet, const std::string& key) {
        return server.row({"user", player}, rowSet, key)["amount"].number();
    }

    JourneyDevice *ann = nullptr, *bob = nullptr;
    std::string annsId, bobsId;
};

TEST_F(FriendsLettersJourney, TheyWriteAndAnswer) {
    beginTwo();
    visitAnn();
    look("profile");
    tap("deeds/write");
    server.refuseNext("MessagesCompose");
    write("<b>{%s}</b> %name% 100%\nThe moon is in. Shall we?");
    waitFor([&] { return dialog<ModalMessage>(); });
    look("refused");
    back();
    waitFor([&] { return dialog<ModalMessageCompose>(); });
    run(0.6);
    look("still written");
    tap("panel/send");
    waitFor([&] { return shows("message_sent"); });
    look("sent");
    back();

    playOn(*ann);
    waitFor([&] { return shows(StringLocalized("sent_you_a_message", {"Bob"}).value()); });
    look("toast", 0.3);
    tap("moving/plate");
    waitFor([&] { return dialog<ModalMessages>(); });
    look("bob's letter");
    tap("knobs/reply");
    server.loseNextReply("MessagesCompose");
    write("Only if you bring the lamp.");
    waitFor([&] { return shows("message_sent"); }, 30);
    back();
    waitFor([&] { return dialog<ModalMessages>(); });
    run(0.6);
    tap("panel/rules");
    waitFor([&] { return dialog<ModalMessagesSettings>(); });
    run(0.6);
    tap("rules/None");
    waitFor([&] { return stored("message_folders", "1")["sender_rules"] == Value("None"); });
    look("rules");

    playOn(*bob);
    run(1);
    tap("deeds/write");
    server.delayNextReply("MessagesCompose", 3);
    write("And biscuits?");
    tap("modalMessageCompose/panel/close");
    waitFor([&] { return shows("letter_not_taken"); });
    look("not taken");
    back();
    run(0.6);
    tap("deeds/write");
    look("begun before", 1.5);
    EXPECT_EQ(Scene::current().findComponent<InputField>()->text(), "And biscuits?");
    back();
    run(0.6);
    back();
    run(0.6);
    openLetters();
    EXPECT_EQ(letters(), 1u) << "though the reply was lost";
    look("ann's answer");
}

TEST_F(FriendsLettersJourney, WhoLooksUpHisFriendGoesOnWithTheSameLetter) {
    beginTwo();
    visitAnn();
    tap("deeds/write");
    waitFor([&] { return dialog<ModalMessageCompose>(); });
    run(0.6);
    tap("page/letter");
    robot.type("The moon");
    back();
    visitAnn();
    tap("deeds/write");
    write(" is in.");
    waitFor([&] { return shows("message_sent"); });
    run(1);
    auto isLetter = [](auto& modal) { return dynamic_cast<ModalMessageCompose*>(modal.get()) != nullptr; };
    EXPECT_TRUE(std::ranges::none_of(MonoModal::OpenModals(), isLetter));
}

TEST_F(FriendsLettersJourney, TheyGiveKeepsakesAndSupplies) {
    beginTwo();
    Value week = send("ClubCollection")["collection"];
    std::string id = std::to_string(week["id"].integer());
    int64_t last = 10 * (week["type_id"].integer() - 1) + 4;
    std::string keepsake = std::to_string(last) + "|" + id;
    for (int64_t amount = 1; amount <= 4; ++amount) {
        int64_t item = last - 4 + amount;
        server.setRow(me(), "club_collection_items", std::to_string(item) + "|" + id,
                      {{"type", item}, {"schedule_id", week["id"]}, {"amount", amount}});
    }
    for (int64_t item : {1, 12, 20, 30})
        server.setRow(me(), "crafting_items", std::to_string(item), {{"type", item}, {"amount", item}});
    run(3);
    visitAnn();
    tap("deeds/give");
    waitFor([&] { return dialog<ModalCollectionQuickSend>(); });
    run(1);
    tap("gift(Clone)/more");
    look("keepsakes");
    server.delayNextReply("GiftingMultiSendAmount", 2);
    tap("panel/StateClubCollection/send");
    back();
    waitFor([&] { return dialog<ModalMessage>(); });
    look("keepsake sent");
    back();
    run(1);
    EXPECT_EQ(has(bobsId, "club_collection_items", keepsake), 3);

    for (int64_t gift : {91, 92, 93})
        server.setRow(me(), "gifting", std::to_string(gift), {{"group", 1}, {"send_time", now()}, {"recipient", 1}});
    tap("deeds/give");
    waitFor([&] { return dialog<ModalCollectionQuickSend>(); });
    run(1);
    for (int more = 0; more < 2; ++more) tap("gift(Clone)/more");
    tap("panel/StateClubCollection/send");
    look("one too many");
    dismiss(StringLocalized("gift_few_left", {1}).value());
    back();
    run(1);

    tap("deeds/give");
    waitFor([&] { return dialog<ModalCollectionQuickSend>(); });
    run(1);
    tap("panel/StateClubCollection/toSupplies");
    run(1);
    look("supplies");
    tap("gift(Clone)/giveOne");
    confirm();
    waitFor([&] { return dialog<ModalMessage>(); });
    look("supply sent");
    back();
    EXPECT_EQ(has(bobsId, "crafting_items", "30"), 29);

    for (int64_t gift : {94, 95})
        server.setRow(me(), "gifting", std::to_string(gift),
                      {{"group", 2}, {"send_time", now()}, {"recipient", annsId}});
    send("MessagesSync");
    tap("deeds/give");
    waitFor([&] { return dialog<ModalCollectionQuickSend>(); });
    run(1);
    tap("panel/StateClubCollection/toSupplies");
    run(1);
    tap("gift(Clone)/giveOne");
    dismiss("modal_collection_quick_send_max_recipient");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalCollectionQuickSend>(); })) << "there may be something else for her";
    back();
    run(1);

    playOn(*ann);
    run(4);
    openLetters();
    look("presents");
    server.delayNextReply("MessagesOpenAttachment", 3);
    tapText("button_collect_all");
    back();
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    waitFor([&] { return !dialog(); });
    EXPECT_EQ(has(annsId, "crafting_items", "30"), 1);
    EXPECT_EQ(has(annsId, "club_collection_items", keepsake), 1);
    look("unwrapped");
}

TEST_F(FriendsLettersJourney, ALetterThatSheOpensHerselfIsAnnouncedNoMore) {
    beginTwo();
    visitAnn();
    tap("deeds/write");
    write("The moon is in.");
    waitFor([&] { return shows("message_sent"); });

    playOn(*ann);
    const Text wrote = StringLocalized("sent_you_a_message", {"Bob"}).value();
    waitFor([&] { return shows(wrote); });
    run(1);
    tap("knobs/letters");
    waitFor([&] { return dialog<ModalMessages>(); });
    run(2);
    back();
    run(3);
    EXPECT_FALSE(shows(wrote));
}
