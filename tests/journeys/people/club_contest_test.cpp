#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/ui/selectable.hpp"
#include "features/clubs/areas/shared_club_collection_area.hpp"
#include "features/clubs/contest/modal_club_prize.hpp"
#include "features/clubs/contest/modal_club_scrap.hpp"
#include "features/clubs/contest/modal_club_vs_club.hpp"
#include "features/clubs/contest/modal_scoring.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/letters/modal_messages.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/realtime/socket_manager.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
struct ClubContestJourney : Journey {
    void enterRoom() {
        tap("knobs/club");
        waitFor([] { return ModalClubView::Open() && ModalClubView::Open()->introAnimationDone(); });
        waitFor([&] { return shows("button_call_ball"); }, 60);
        waitFor([&] { return !shows("club_has_called"); }, 60);
    }
    bool rested() {
        Object* button = Scene::current().find("callAndHold");
        return button && button->get<Selectable>()->interactable();
    }
    SharedClubCollectionArea& collection() { return *ModalClubView::Open()->ClubCollectionArea(); }
    // So many of each keepsake of this week, but of the last ones only `ofLast`.
    void own(int amount, int ofLast) {
        Value week = send("ClubCollection", {})["collection"];
        int slot = 0;
        for (TypeRow& item : TypeSelect::Select("club_collection_items"))
            if (item.getInt("collection") == week["type_id"].integer())
                server.setRow(
                    me(), "club_collection_items",
                    std::to_string(item.id()) + "|" + std::to_string(week["id"].integer()),
                    {{"type", item.id()}, {"schedule_id", week["id"]}, {"amount", ++slot > 3 ? ofLast : amount}});
        send("EmptyRequest");
    }
};
}  // namespace

TEST_F(ClubContestJourney, ACollectionIsTurnedInAndScores) {
    begin("settled");
    own(2, 0);
    enterRoom();
    look("room");
    tap("turnIn");
    look("not complete");
    tapText("okay");
    tap("slot5");
    look("missing");
    tapText("club_ask");
    look("asked");
    back();

    own(2, 1);
    run(1);
    int64_t tokens = storedAmount(27);
    server.refuseNext("ClubTradeIn");
    tap("turnIn");
    waitFor([&] { return dialog<ModalMessage>(); }, 20);
    look("refused");
    tapText("okay");
    EXPECT_EQ(storedAmount(27), tokens);
    EXPECT_EQ(textAt("slot5/amount"), "x1") << "they lie in their places again";

    server.loseNextReply("ClubTradeIn");
    server.delayNextReply("ClubTradeIn", 8);
    tap("turnIn");
    run(2.2);
    look("turning in", 0);
    EXPECT_TRUE(waitFor([] { return WaitingVeil::isUp(); })) << "all have landed, and the room rests";
    run(1);
    look("what they bring is on its way", 0);
    EXPECT_EQ(textAt("slot5/amount"), "x0");
    waitFor([&] { return dialog<ModalItemsReceived>(); }, 30);
    run(2);
    look("paid");
    tapText("button_collect");
    waitFor([&] { return !dialog<ModalItemsReceived>(); });
    look("completed");
    EXPECT_GT(storedAmount(27), tokens);
    EXPECT_FALSE(collection().hasAllCollectionItems());
}

TEST_F(ClubContestJourney, ACollectionCountsUpToTheLastSecond) {
    begin("settled");
    own(1, 1);
    pass(static_cast<double>(send("ClubCollection", {})["collection"]["end_time"].integer()) - now() - 14);
    enterRoom();
    std::string title = textAt("collectionArea/ribbon/title");
    while (send("ClubCollection", {})["collection"]["end_time"].integer() - now() > 2) run(0.5);
    tap("turnIn");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }, 20));
    tapText("button_collect");
    EXPECT_TRUE(waitFor([&] { return textAt("collectionArea/ribbon/title") != title; })) << "a new week";
}

TEST_F(ClubContestJourney, AWeekEndsWhileThePlayerLooksOn) {
    begin("settled");
    Text ours = Game::Me()->alliance()->name();
    enterRoom();
    tap("callAndHold");
    waitFor([&] { return !server.commands("ClubBallCall").empty() && rested(); }, 20);
    std::string title = textAt("collectionArea/ribbon/title");
    server.refuseNext("EventLeaders");
    tap("collectionArea/contest");
    waitFor([&] { return dialog<ModalClubVsClub>(); });
    EXPECT_TRUE(Scene::current().find("panel/sash")) << "without it Henrik ends in the air";
    waitFor([&] { return shows("game_error"); });
    look("refused");
    tap("newer");
    EXPECT_TRUE(waitFor([&] { return shows(ours); })) << "asked again";
    look("scores");
    tap("older");
    look("the week before");
    tapText("contributions_tab");
    look("members");
    tapText("info_tab");
    look("info");
    tap("breakdown");
    look("points by day");
    back();
    cutConnection();
    tapText("all_time_tab");
    run(2);
    EXPECT_TRUE(Scene::current().find("StateLoading")) << "it comes";
    restoreConnection();
    waitFor([&] { return shows(ours); }, 20);
    look("all time");

    pass(4 * day);
    waitFor([&] { return dialog<ModalClubPrize>(); }, 20);
    look("the week is over");
    EXPECT_NE(textAt("collectionArea/ribbon/title"), title) << "the next one has begun";
    int64_t tokens = storedAmount(27);
    server.refuseNext("ClubPrizeClaim");
    tap("claim");
    tapText("okay");
    EXPECT_EQ(storedAmount(27), tokens);
    server.loseNextReply("ClubPrizeClaim");
    tap("claim");
    waitFor([&] { return dialog<ModalItemsReceived>(); }, 20);
    waitFor([&] { return dialog<ModalClubVsClub>(); });
    look("next week");
    EXPECT_GE(storedAmount(27), tokens + 300);
    EXPECT_TRUE(server.rows(me(), "club_prizes").empty());
}

TEST_F(ClubContestJourney, ThePrizesOfAllWeeksMeetThePlayerInTheLobby) {
    server.setSetting("daily_reward_main_queue", 0);
    begin({.player = "settled", .popUps = true});
    EXPECT_EQ(send("ClubBallCall")["code"], Value(1));
    restart(7 * day);
    EXPECT_EQ(send("ClubBallCall")["code"], Value(1));
    restart(7 * day);
    for (size_t prizes : {2, 1, 0}) {
        EXPECT_EQ(server.rows(me(), "club_prizes").size(), prizes);
        if (prizes == 0) break;
        EXPECT_TRUE(waitFor([&] { return dialog<ModalClubPrize>(); }, 60));
        look("in the lobby");
        tap("claim");
        waitFor([&] { return dialog<ModalItemsReceived>(); });
    }
}

TEST_F(ClubContestJourney, APrizeThatHisOtherDeviceHasBroughtNeedsNoApology) {
    server.setSetting("daily_reward_main_queue", 0);
    begin({.player = "settled", .popUps = true});
    EXPECT_EQ(send("ClubBallCall")["code"], Value(1));
    restart(7 * day);
    EXPECT_TRUE(waitFor([&] { return dialog<ModalClubPrize>(); }, 60));
    for (auto& [week, prize] : server.rows(me(), "club_prizes"))
        EXPECT_EQ(send("ClubPrizeClaim", {{"scheduleId", week}})["code"], Value(1));
    tap("claim");
    run(2);
    EXPECT_FALSE(shows("game_error"));
    EXPECT_FALSE(dialog<ModalClubPrize>());
}

TEST_F(ClubContestJourney, WhoHasCalledIsPaidAlsoWhenHeHasLeftTheClub) {
    server.setSetting("daily_reward_main_queue", 0);
    begin({.player = "settled", .popUps = true});
    EXPECT_EQ(send("ClubBallCall")["code"], Value(1));
    EXPECT_EQ(send("AlliancesLeave")["code"], Value(1));
    restart(7 * day);
    EXPECT_TRUE(waitFor([&] { return dialog<ModalClubPrize>(); }, 60));
    look("without a club");
}

TEST_F(ClubContestJourney, WhatIsLeftOfAWeekIsBoughtBack) {
    begin("settled");
    for (bool answers : {true, false}) {
        own(2, 1);
        restart(7 * day);
        int64_t tokens = storedAmount(27);
        tap("knobs/club");
        waitFor([&] { return dialog<ModalClubScrap>(); }, 20);
        run(1);
        look("left over");
        if (answers) {
            server.delayNextReply("ClubScrapItems", 3);
            tapText("button_turn_in");
            run(1);
            EXPECT_FALSE(Scene::current().find("scrap")->get<Selectable>()->interactable()) << "his tap was heard";
        } else {
            pass(7 * day);  // the next week ends, too
            back();
        }
        waitFor([&] { return dialog<ModalItemsReceived>(); }, 20);
        run(2);
        tapText("button_collect");
        waitFor([&] { return shows("button_call_ball"); }, 60);
        int64_t completeOne = answers ? 2750 : 3000;
        EXPECT_EQ(storedAmount(27), tokens + completeOne + 3 * 10) << answers;
        EXPECT_TRUE(server.rows(me(), "club_collection_items").empty());
    }
}

TEST_F(ClubContestJourney, WhatIsLeftOfManyWeeksIsBoughtBackAtOnce) {
    begin("settled");
    for (int week = 0; week < 5; ++week) {
        own(1, 1);
        restart(7 * day);
    }
    tap("knobs/club");
    waitFor([&] { return dialog<ModalClubScrap>(); }, 20);
    run(1);
    look("left over");
    tapText("button_turn_in");
    waitFor([&] { return dialog<ModalItemsReceived>(); }, 20);
    EXPECT_TRUE(server.rows(me(), "club_collection_items").empty());
}

TEST_F(ClubContestJourney, WhoLeavesWhileHisKeepsakesAreBoughtBackSeesWhatTheyBrought) {
    begin("settled");
    own(2, 1);
    restart(7 * day);
    tap("knobs/club");
    waitFor([&] { return dialog<ModalClubScrap>(); }, 20);
    run(1);
    server.delayNextReply("ClubClearItems", 4);
    back();
    run(1);
    EXPECT_GT(Scene::current().find("room/waiting")->get<CanvasGroup>()->alpha(), 0)
        << "his keepsakes are on their way";
    back();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }));
}

TEST_F(ClubContestJourney, NobodyIsGivenTheKeepsakesOfAWeekThatHasJustEnded) {
    pass(3 * day + 14 * hour - 2 * minute);
    begin("settled");
    own(2, 2);
    enterRoom();
    tap("slot1");
    waitFor([&] { return dialog<ModalProfileV2>(); });
    MonoModal::Make("modal_gifting");
    run(1);
    EXPECT_FALSE(shows("gift_nothing_keepsakes"));
    waitFor([&] { return dialog<ModalClubScrap>(); }, 120);
    EXPECT_TRUE(shows("gift_nothing_keepsakes"));
    tapText("button_turn_in");
    waitFor([&] { return dialog<ModalItemsReceived>(); }, 20);
    run(2);
    tapText("button_collect");
    waitFor([&] { return !dialog<ModalItemsReceived>(); });
    back();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalClubView>(); }));
}

TEST_F(ClubContestJourney, NobodyAsksForAKeepsakeOfAWeekThatHasJustEnded) {
    pass(3 * day + 14 * hour - minute);
    begin("settled");
    own(1, 0);
    enterRoom();
    tap("slot5");
    waitFor([&] { return shows("club_ask"); });
    EXPECT_TRUE(waitFor([&] { return !shows("club_ask"); }, 120));
    EXPECT_FALSE(dialog<ModalMessage>());
}

TEST_F(ClubContestJourney, WhatOneLacksAnotherGives) {
    auto& ann = begin("settled");
    const Text annsId = me().id;
    send("SetName", {{"name", "Ann"}});
    own(1, 0);
    auto& bob = begin("settled");
    own(2, 2);

    playOn(ann);
    enterRoom();
    tap("slot5");
    SocketManager::Close();
    tapText("club_ask");
    run(2);

    playOn(bob);
    enterRoom();
    tap("buttons/chat");
    tapText("chat_tab_club");
    look("asked by a friend");
    auto hasSpoken = [&](auto& room) {
        return std::ranges::count(room->buffer(), annsId, &SocketManager::Quote::userId) > 0;
    };
    EXPECT_TRUE(std::ranges::any_of(SocketManager::ChatRooms(), hasSpoken)) << "though the connection was gone then";
    back();
    tap("slot5");
    waitFor([&] { return dialog<ModalProfileV2>(); });
    look("to whom");
    tap("StateFriends/search");
    robot.type("Ann");
    run(0.5);
    tap("choose");
    look("sure");
    server.loseNextReply("GiftingSendAmount");
    tap("yes");
    waitFor([&] { return dialog<ModalMessage>(); });
    look("given");
    tapText("okay");
    run(1);
    EXPECT_EQ(textAt("slot5/amount"), "x1");

    playOn(ann);
    back();
    run(1);
    tap("buttons/close");
    waitFor([] { return !ModalClubView::IsClubOpen(); });
    tap("knobs/letters");
    run(2);
    look("it has come");
    tapText("button_collect_all");
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    run(2);
    back();
    waitFor([&] { return dialog<ModalMessages>(); });
    run(1);
    back();
    waitFor([&] { return !dialog(); });
    enterRoom();
    EXPECT_EQ(textAt("slot5/amount"), "x1");
    look("hers now");
}
