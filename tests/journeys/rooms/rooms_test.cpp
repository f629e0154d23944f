#include "base/text/format.hpp"
#include "common/rules/payouts.hpp"
#include "data/user/user.hpp"
#include "display/loading/modal_loading_fullscreen.hpp"
#include "engine/draw/image.hpp"
#include "engine/input/reach.hpp"
#include "engine/ui/selectable.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/collections/looks/modal_unlocked_collections.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/decorating/boxes/modal_supply_box_open.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/items/chicklet_vovudi_vevov.hpp"
#include "features/decorating/scroller/modal_vovudi_vevov_scroll_single1.hpp"
#include "features/decorating/scroller/shared_vovudi_vevov_icon_tray.hpp"
#include "features/decorating/side/modal_node_completed3.hpp"
#include "features/decorating/side/side_dialogs.hpp"
#include "features/passes/designer/modal_designer_points_targets_info.hpp"
#include "features/tutorial/guides/tapigator.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/root/game.hpp"
#include "fx/flight/receivers.hpp"
#include "lobby/queue/main_queue.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/ads/ad_player.hpp"
#include "tests/journeys/support/rooms_journey.hpp"
#include "tests/journeys/support/sight.hpp"

TEST_F(RoomsJourney, AFirstVisitAndAFirstPiece) {
    arrive({.player = "settled"});
    own(6, 25);  // two welcome mats, and what other rooms take
    own(7, 5);   // and a stove, for a kitchen that is still locked
    own(8, 3);
    send("CraftingUnlock", {{"craftingRecipeId", 1002}});
    look("lobby");
    EXPECT_EQ(textAt("rooms/dot/count"), "2") << "the mat and the free box";
    server.delayNextReply("SchedulerSetFlag", 10);
    tap("rooms/enter");
    look("how it goes", 2);
    tapText("okay");
    tap("close");
    tap("rooms/enter");
    look("rooms");
    EXPECT_FALSE(shows("okay")) << "though the server has not answered yet";
    tap("room2");
    look("locked");
    EXPECT_TRUE(rooms()->isStateArea() && shows(StringLocalized("decor_room_locked", {textAt("room1/name")}).value()));

    int64_t before = storedAmount(tokens), ticketsBefore = storedAmount(tickets);
    enter(1);
    film("housewarming", 3, 6);
    look("bare room");
    server.refuseNext("CraftingRecipe");
    tap("piece3/tags/hammer");
    dismiss("game_error");
    server.loseNextReply("CraftingRecipe");
    tap("piece3/tags/hammer");
    waitFor([&] { return !rooms()->decorTray()->find(1103)->isDimmed(); }, 30);
    EXPECT_EQ(textAt("decorating/wallet/strip/tokens/body/amount"), Sight::withoutMarkup(Format::grouped(before)))
        << "both are yet to be paid";
    film("a piece arrives", 2, 12);
    waitFor([&] { return atRest(); });
    look("first piece");
    EXPECT_EQ(crafts(1103), 2);
    EXPECT_EQ(storedAmount(tokens), before + 280);

    back();
    look("rooms with a piece");
    enter(1);
    run(1);
    EXPECT_NE(send("CraftingUnlock", {{"craftingRecipeId", 1001}})["code"], Value(1));
    EXPECT_EQ(storedAmount(tickets), ticketsBefore + 10) << "the room's gift, once";
    tap("sides/back");
    tap("close");
    look("lobby again");
    EXPECT_EQ(textAt("rooms/dot/count"), "1") << "the box";
    open();
    tap("freeBox/knob");
    waitFor([&] { return !dialog<ModalVovudiVevov>(); });
    MonoModal::CloseAll();
    for (int32_t supply : Season::GetActiveLiveOp()->findAllCraftingItemIds()) own(supply, 0);
    hearOfIt();
    look("all done", 3);
    EXPECT_EQ(textAt("rooms/dot/count"), "");
}

TEST_F(RoomsJourney, WhatStandsIsMadeAgainOnlyOfWhatTheOtherRoomsLeaveOver) {
    constexpr int nail = 1, plank = 2;
    arrive({.player = "rich"});
    furnish(CraftingNode(1001));
    send("CraftingRecipe", {{"craftingRecipeId", 1001}});
    for (int32_t supply : Season::GetActiveLiveOp()->findAllCraftingItemIds()) own(supply, 0);
    own(plank, 83);  // the others take 81, and 27 nails
    own(nail, 35);
    hearOfIt();
    run(1);
    EXPECT_EQ(textAt("rooms/dot/count"), "1") << "the free box";
    open();
    enter(1);
    look("nothing to spare", 2);
    EXPECT_FALSE(rooms()->decorTray()->find(1101)->object().child("tags/hammer")->activeSelf());

    own(plank, 88);
    hearOfIt();
    run(1);
    EXPECT_EQ(textAt("piece1/tags/hammer/count"), "x2");
    tap("piece1/tags/hammer");
    look("two more", 4);
    EXPECT_EQ(crafts(1101), 3);
    EXPECT_EQ(stored("crafting_items", "2")["amount"].number(), 82);
}

// Who has saved up makes a piece twelve times at once.
TEST_F(RoomsJourney, StyleLevelsThatAreReachedTogetherAreClaimedTogether) {
    constexpr int wool = 6, stylePoints = 220, levels = 13500;
    arrive({.player = "settled"});
    server.setRow(me(), "reward_milestones", std::to_string(levels), {{"type", levels}, {"last_claim", 0}});
    server.setRow(me(), "currencies", std::to_string(stylePoints), {{"type", stylePoints}, {"amount", 80}});
    own(wool, 64);
    open();
    enter(1);
    run(4);
    int64_t before = storedAmount(tokens);
    tap("piece3/tags/hammer");
    waitFor([&] { return dialog<ModalDesignerPointsTargetsInfo>(); }, 30);
    EXPECT_FALSE(rooms()->decorTray()->find(1103)->isDimmed()) << "the piece stands already";
    EXPECT_TRUE(waitFor([&] { return shows("style_level_2"); }));
    tap("take");
    waitFor([&] { return dialog<ModalSupplyBoxOpen>(); }, 20);  // the second level pays a box
    EXPECT_EQ(stored("reward_milestones", std::to_string(levels))["last_claim"], Value(300));
    EXPECT_EQ(storedAmount(tokens), before + 12 * 140 + 200 + 300);
}

TEST_F(RoomsJourney, TheyOpenWhereSomethingIsReady) {
    constexpr int wool = 6;
    arrive({.player = "rich"});
    for (int32_t room : {1001, 1002, 1003}) {
        furnish(CraftingNode(room));
        send("CraftingRecipe", {{"craftingRecipeId", room}});
    }
    for (int32_t supply : Season::GetActiveLiveOp()->findAllCraftingItemIds()) own(supply, 0);
    auto firstIsInSight = [] { return rooms()->roomTray()->find(1001)->object().worldPosition().x > 0; };
    open();
    look("the open room", 2);
    EXPECT_FALSE(firstIsInSight());
    EXPECT_NEAR(rooms()->roomTray()->find(1004)->object().worldRect().centre().x,
                Scene::current().find("row")->worldRect().centre().x, 1);
    back();
    waitFor([] { return !rooms(); });

    own(wool, 50);
    open();
    look("a copy is ready", 2);
    EXPECT_TRUE(firstIsInSight());
    EXPECT_EQ(textAt("room1/ready/count"), "1") << "the mat, whatever it can be made of";
    back();
    waitFor([] { return !rooms(); });

    for (int32_t supply : Season::GetActiveLiveOp()->findAllCraftingItemIds()) own(supply, 99);
    furnish(CraftingNode(1004));
    for (int32_t supply : Season::GetActiveLiveOp()->findAllCraftingItemIds()) own(supply, 0);
    own(wool, 50);
    open();
    look("a room is ready", 2);
    EXPECT_FALSE(firstIsInSight());
}

TEST_F(RoomsJourney, ARoomHasAPlaceForEachPieceOfTheTables) {
    constexpr int stool = 1106;
    server.setDefinition("crafting_recipes", stool,
                         {{"parent_node", 1001},
                          {"node_sequence", 6},
                          {"kind", "decoration"},
                          {"name", "Stool"},
                          {"sprite", R"(["house_rm1","decorations/umbrella-stand"])"},
                          {"req_ml", "[]"},
                          {"cost", R"([{"type": "cell", "rowSet": "crafting_items", "rowKey": "6", "column": "amount",
                                        "operator": ">=", "target": 1}])"},
                          {"payout", R"([{"type": "cell", "rowSet": "currencies", "rowKey": "27", "column": "amount",
                                          "operator": "+=", "target": 50}])"},
                          {"max_crafts", -1},
                          {"display_content", R"({"at": [1240, 800], "size": [200, 290], "order": 6,
                                                  "tag": [1240, 960], "small": ["house_area", "small/umbrella-stand"]})"}});
    arrive({.player = "rich"});
    open();
    enter(1);
    run(4);
    look("six pieces");
    tap("piece6/tags/hammer");
    waitFor([&] { return crafts(stool) > 0; });
}

TEST_F(RoomsJourney, OneHammerNeedNotWaitForTheOther) {
    arrive({.player = "rich"});
    open();
    enter(1);
    int64_t before = storedAmount(tokens);
    auto purse = [](const char* name) {
        return Scene::current().find(name)->get<SharedInventoryToast1>()->strip().worldRect();
    };
    auto tokensFlyTo = [] { return AtoBReceiverAnimator::findReceiver("currency_27")->object().path(); };
    for (int piece = 1; piece <= 5; ++piece) {
        tap("piece" + std::to_string(piece) + "/tags/hammer");
        run(0.7);
        EXPECT_GT(crafts(1100 + piece), 0) << piece;
        EXPECT_FALSE(purse("decorating/wallet").overlaps(purse("giftWallet"))) << "the room's gift is on its way, too";
        EXPECT_THAT(tokensFlyTo(), testing::HasSubstr("decorating/wallet"));
    }
    film("all at once", 5, 12);
    collect();
    waitFor([&] { return atRest(); });
    look("paid");
    EXPECT_GT(storedAmount(tokens), before + 1000);

    ModalItemsReceived::Make(Helpers::CreatePayoutZML("currencies", tokens, "+=", 1));  // as from the shop
    run(2);
    tapText("button_collect");
    EXPECT_THAT(tokensFlyTo(), testing::HasSubstr("modalItemsReceived/toast"));
}

TEST_F(RoomsJourney, ItOpensAtItsLevel) {
    begin();
    tap("rooms/enter");
    look("locked");
    EXPECT_FALSE(rooms());
    EXPECT_TRUE(shows(StringLocalized("feature_opens_at_level", {textAt("rooms/enter/label"), "5"}).value()));
}

TEST_F(RoomsJourney, ARichPlayerFinishesAllThreeAreas) {
    arrive({.player = "rich"});
    open();
    int64_t before = storedAmount(tokens);
    int number = 0;
    for (const CraftingNode& area : Season::GetActiveLiveOp()->Nodes()) {
        for (const CraftingNode& room : area.childNodes()) {
            furnish(room, 4);
            enter(++number);
            look("nearly", 3);
            send("CraftingRecipe", {{"craftingRecipeId", room.childNodes().back().nodeId()}});
            waitFor([&] { return dialog<ModalNodeCompleted3>(); });
            look("finished", 4.2);
            if (number == 1) look("reward", 2.5);
            collect();
            if (room.getSequenceNumber() == 5) {
                waitFor([&] { return dialog<ModalNodeCompleted3>(); });
                look("area finished", 7);
                collect();
            }
            if (number == 1 || number == 5) film("unlocking", 6, 12);
            if (number == 10) {
                server.delayNextReply("SchedulerSetFlag", 15);
                waitFor([&] { return shows("decor_moonlight_title"); });
                look("by moonlight");
                back();
                waitFor([&] { return atRest(); });
                back();
                tap("rooms/enter");
                run(2);
                EXPECT_FALSE(shows("decor_moonlight_title")) << "though the server has not answered yet";
            }
            waitFor([&] { return atRest(); });
            ASSERT_EQ(crafts(room.nodeId()), 1);
        }
        look("next area");
        ASSERT_EQ(crafts(area.nodeId()), 1);
        tap("leftRail/storage");
        Object* tab = Scene::current().find("tabs/area" + std::to_string(std::min(number / 5 + 1, 3)));
        EXPECT_TRUE(tab && tab->child("on")->active()) << "the supplies are those for the rooms in view";
        back();
        run(1);
    }
    EXPECT_EQ(storedAmount(tokens) - before, 55'500);
    back();
    look("lobby", 3);
}

TEST_F(RoomsJourney, ARefusedRoomFreezesNothingAndIsTriedAgain) {
    arrive({.player = "rich"});
    furnish(CraftingNode(1001));
    open();
    server.forgetCommands();
    server.refuseNext("CraftingRecipe");
    enter(1);
    run(3);
    EXPECT_TRUE(atRest());
    EXPECT_EQ(server.commands("CraftingRecipe").size(), 1u);

    back();
    enter(1);
    waitFor([&] { return dialog<ModalNodeCompleted3>(); });
    run(1);
    dialog()->close();  // with the header in its hands
    waitFor([&] { return atRest(); });
    look("the next room");
    EXPECT_EQ(textAt("headerPlace/header/title"), CraftingNode(1000).nodeRow()->getString("name"));
    enter(2);
}

TEST_F(RoomsJourney, AGiftThatComesAfterHeHasLeftIsShown) {
    arrive({.player = "settled"});
    own(6, 4);
    open();
    int64_t before = storedAmount(tickets);
    server.delayNextReply("CraftingUnlock", 5);
    enter(1);
    tap("piece3/tags/hammer");
    EXPECT_TRUE(waitFor([&] { return crafts(1103) == 1; }, 2)) << "which need not wait for the gift";
    waitFor([&] { return atRest(); });
    back();
    back();
    ASSERT_FALSE(rooms());
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }));
    waitFor([&] { return !dialog(); });
    look("lobby");
    EXPECT_EQ(storedAmount(tickets), before + 10);
}

TEST_F(RoomsJourney, TheNextAreaOpensAfterALevelThatWasWaiting) {
    arrive({.player = "rich"});
    for (int32_t room = 1001; room < 1005; ++room) {
        furnish(CraftingNode(room));
        send("CraftingRecipe", {{"craftingRecipeId", room}});
    }
    furnish(CraftingNode(1005), 4);
    server.setRow(me(), "reward_milestones", "13500", {{"type", 13500}, {"last_claim", 750}});
    server.setRow(me(), "currencies", "220", {{"type", 220}, {"amount", 1049}});  // a point short of the fifth level
    open();
    enter(5);
    run(4);
    tap("piece5/tags/hammer");
    collect();
    collect();
    waitFor([&] { return !dialog<ModalVovudiVevov>(); });
    look("level", 7);
    EXPECT_TRUE(rooms()->listenersPaused() && rooms()->roomTray()->find(1006)->isDimmed()) << "one thing at a time";
    tap("take");
    waitFor([&] { return dialog<ModalItemsReceived>(); }, 20);
    run(1);
    dialog<ModalItemsReceived>()->tapClaim();
    waitFor([&] { return dialog<ModalSupplyBoxOpen>(); }, 20);  // he has reached several levels at once
    run(6);
    tapText("button_collect");
    waitFor([&] { return atRest(); }, 30);
    look("the garden");
    enter(6);
}

TEST_F(RoomsJourney, TheSeasonEndsWhileItsDialogIsOpen) {
    pass(seasonLeft - 40);
    arrive({.player = "settled", .dailyGift = false});
    own(1, 7);
    open();
    enter(1);
    int64_t before = storedAmount(tokens);
    waitFor([] { return ServerTime::Now() >= rooms()->op()->endTime(); }, 40);
    look("over", 1.2);
    MainQueue::disablePops(false);
    waitFor([] { return !rooms(); });
    waitFor([&] {
        if (!dialog<ModalVovudiVevovEndConversions>() && dialog()) back(), run(1);  // past the new week's news
        return dialog<ModalVovudiVevovEndConversions>();
    });
    look("leftovers");
    EXPECT_EQ(textAt("panel/count"), "x7");
    tapText("button_collect");
    look("lobby", 2);
    EXPECT_EQ(storedAmount(tokens), before + 210);
    EXPECT_FALSE(dialog());
    open();
    EXPECT_TRUE(rooms()->op()->active()) << "the next season";
}

TEST_F(RoomsJourney, AMissionIsClaimedAmongTheRooms) {
    arrive({.player = "settled"});
    for (auto& mission : (*Game::Me())["missions"]->where("active", "=", 1)->where("group", "=", 1)->toList()) {
        std::string counter = "mission_" + mission->getString("key").string();
        server.setRow(me(), "stats", counter, {{"name", counter}, {"c", 9000}});
    }
    open();
    int64_t before = storedAmount(tokens);
    look("a mission is done");
    tap("mission/StateReady");
    waitFor([&] { return storedAmount(tokens) == before + 200; });
    waitFor([&] { return atRest(); });
    look("the next one", 3);
    server.delayNextReply("MissionsClaim", 3);
    tap("mission/StateReady");
    back();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); })) << "also for who has left";
}

TEST_F(RoomsJourney, TheChatIsAtHandAmongTheRooms) {
    arrive({.player = "settled"});
    open();
    tap("rightRail/chat");
    look("chat");
    back();
    look("rooms again");
    EXPECT_TRUE(rooms());
}

TEST_F(RoomsJourney, AToastLeadsToItsDecoration) {
    arrive({.player = "settled"});
    own(6, 4);
    hearOfIt();
    Season::TryShowToast(CraftingNode(1103).cost());
    run(0.2);  // it still slides in
    tap("sharedVovudiVevovToast/tap");
    waitFor([] { return rooms() && rooms()->lastVisitDecorationNode; });
    EXPECT_EQ(rooms()->lastVisitDecorationNode->nodeId(), 1103);
    look("there", 2);
    EXPECT_FALSE(shows("decor_housewarming")) << "not under the recipe";
    back();
    EXPECT_TRUE(waitFor([&] { return shows("decor_housewarming"); }, 3));
}

TEST_F(RoomsJourney, AToastShowsItsPieceAlsoWhileThatRoomIsStillOnItsWay) {
    arrive({.player = "rich"});
    open();
    back();
    furnish(CraftingNode(1001));
    send("CraftingRecipe", {{"craftingRecipeId", 1001}});
    for (int32_t supply : Season::GetActiveLiveOp()->findAllCraftingItemIds()) own(supply, 0);
    own(7, 5);  // a stove
    own(8, 3);
    hearOfIt();
    cutConnection();
    Season::TryShowToast(CraftingNode(1201).cost());
    run(0.6);
    EXPECT_TRUE(Scene::current().find("decor/picture")->get<Image>()->sprite() != Sprite::find("icons/decorate"))
        << "that is an armchair";
    restoreConnection();
}

TEST_F(RoomsJourney, AToastDoesNotLeadPastTheFirstLesson) {
    arrive({.player = "settled", .rows = R"({"tutorials": {"roomsFirstPiece": null}})"});
    own(6, 4);
    hearOfIt();
    Season::TryShowToast(CraftingNode(1103).cost());
    run(0.2);
    tap("sharedVovudiVevovToast/tap");
    waitFor([] { return Zolvane::Tutorial::Tapigator::CurrentTarget(); }, 20);
    run(3);
    EXPECT_TRUE(rooms()->isStateArea());
}

TEST_F(RoomsJourney, AToastThatLeadsAwayFromACelebrationLeavesNoLessonBehind) {
    arrive({.player = "settled"});
    own(6, 4);
    hearOfIt();
    Helpers::TutorialCreate("tutorialClubUnlockProgression")->play({}, Zolvane::Tutorial::Tutorial::Start::AtOnce);
    run(1);
    Season::TryShowToast(CraftingNode(1103).cost());
    run(1.5);
    tap("sharedVovudiVevovToast/tap");
    EXPECT_TRUE(waitFor([&] { return rooms(); }));
    EXPECT_TRUE(Zolvane::Tutorial::Tutorial::Running().empty());
}

TEST_F(RoomsJourney, ANewSeasonIsPresentedAndAHastyVisitCostsNothing) {
    arrive({.player = "settled",
            .rows = R"({"roll_calls": {"14000": null, "11000": {"type": 11000, "last_seen_time": 2000000000}}})",
            .popUps = true,
            .dailyGift = false});
    hearOfIt();
    waitFor([&] { return dialog<ModalVovudiVevovIntroModal>() || (dialog() ? back() : void(), false); });
    look("intro", 2);
    tapText("decor_intro_button");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalLoadingFullscreen>(); }, 1)) << "or he would go there once more";
    waitFor([&] { return atRest(); });

    robot.drag("row", {-600, 0});
    run(2);
    auto placeOf = [](const char* path) { return rooms()->object().child(path)->anchoredPosition().x; };
    float scrolled = rooms()->roomTray()->object().anchoredPosition().x;
    EXPECT_LT(scrolled, -500);
    EXPECT_FLOAT_EQ(placeOf("StateArea/far"), scrolled * 0.08f);

    enter(1);
    run(0.5);  // the room's gift is still on its way to the wallet
    MonoModal::CloseAll();
    look("lobby", 2);
}

TEST_F(RoomsJourney, ALookThatARoomPaysIsShownBeforeTheNextRoomOpens) {
    server.setDefinition("crafting_recipes", 1001,
                         {{"payout", R"([{"type": "cell", "rowSet": "customizations", "rowKey": "14",
                                          "column": "unlocked", "operator": "+=", "target": 1}])"}});
    arrive({.player = "rich"});
    furnish(CraftingNode(1001));
    open();
    enter(1);
    waitFor([&] { return dialog<ModalNodeCompleted3>(); });
    tap("completed/screen");  // in a hurry
    run(2);
    tapText("button_collect");
    EXPECT_EQ(Scene::current().find("collectGroup/collect")->get<Selectable>()->state(), Selectable::State::Normal)
        << "it leaves in its colours";
    waitFor([&] { return dialog<ModalUnlockedCollections>(); });
    look("look", 3);
    EXPECT_TRUE(dialog<ModalUnlockedCollections>() && rooms()->isStateRoom());
    tapText("button_continue");
    waitFor([&] { return !Reach::objectsAt("room2/new").empty(); }, 20);
    EXPECT_TRUE(atRest() && rooms()->isStateArea()) << "who reads that the next one is new can enter it";
}

TEST_F(RoomsJourney, CosimaLeadsToTheFirstPieceAlsoHimWhoHasLeftWithHisBox) {
    arrive({.player = "settled", .rows = R"({"tutorials": {"progressCrafting": null, "roomsFirstPiece": null}})"});
    open();
    look("welcome", 2);
    followHand();
    server.delayNextReply("TutorialSeen2", 2);
    followHand();
    run(1);
    EXPECT_FALSE(robot.tap("salonButton", 0)) << "the next lesson would not find the rooms";
    EXPECT_TRUE(Scene::current().find("sharedTutorialDim")) << "the rooms light up between her words and the box";
    look("the box", 5);
    tapText("button_collect");
    waitFor([] { return Scene::current().find("tutorialHand"); });
    restart(minute);
    open();
    waitFor([] { return Scene::current().find("tutorialHand"); });
    look("the hall", 1.5);
    followHand();
    waitFor([] { return Scene::current().find("plank"); }, 20);
    look("the mat", 3);
    server.delayNextReply("CraftingRecipe", 4);
    followHand();
    run(2);
    EXPECT_FALSE(shows("rooms_tutorial_done")) << "she cannot have seen its seams yet";
    waitFor([&] { return shows("rooms_tutorial_done"); });
    run(2);
    EXPECT_FALSE(Scene::current().find("host/bubble")) << "she has one voice";
    followTutorial();
    waitFor([&] { return crafts(1103) == 1; });
    waitFor([&] { return atRest(); }, 30);
    look("furnished");
    EXPECT_FALSE(rooms()->isTutorialActive());
    EXPECT_FALSE(AdPlayer::Paused());
}

TEST_F(RoomsJourney, TheSecondLessonWaitsForABoxThatWasRefusedAtFirst) {
    constexpr int lines = 2;
    arrive({.player = "settled", .rows = R"({"tutorials": {"progressCrafting": null, "roomsFirstPiece": null}})"});
    open();
    server.refuseNext("TutorialSeen2");
    for (int i = 0; i < 2 * lines; ++i) tap("DialogTapBlocker");  // the first lesson comes again
    waitFor([&] { return shows("button_collect"); }, 20);
    tapText("button_collect");
    waitFor([] { return Zolvane::Tutorial::Tapigator::CurrentTarget(); }, 20);
}

TEST_F(RoomsJourney, ALessonThatIsSlowToBeginStillFindsHimWhereItLeadsFrom) {
    arrive({.player = "settled", .rows = R"({"tutorials": {"roomsFirstPiece": null}})"});
    own(6, 4);  // a welcome mat
    hearOfIt();
    server.delayNextReply("TutorialStart", 3);
    tap("rooms/enter");
    waitFor([&] { return atRest(); });
    robot.tapAt(Scene::current().find("room1")->worldRect().centre());
    EXPECT_TRUE(waitFor([] { return Zolvane::Tutorial::Tapigator::CurrentTarget(); }, 12));
    EXPECT_TRUE(rooms()->isStateArea());
}

TEST_F(RoomsJourney, ALessonEndsWithItsSeason) {
    arrive({.player = "settled", .rows = R"({"tutorials": {"roomsFirstPiece": null}})"});
    own(6, 4);
    open();
    waitFor([] { return Zolvane::Tutorial::Tapigator::CurrentTarget(); }, 20);
    pass(seasonLeft);
    followHand();
    EXPECT_TRUE(waitFor([&] { return !rooms(); }, 8));
    EXPECT_FALSE(AdPlayer::Paused());
}

TEST_F(RoomsJourney, ASkippedTutorialLeavesNothingBehindAndLeadsToTheFirstRecipe) {
    arrive({.player = "settled", .rows = R"({"tutorials": {"progressCrafting": {"starts": 1, "seen": 0},
                                                            "roomsFirstPiece": null}})"});
    open();
    run(1);  // its veil is up
    ASSERT_TRUE(rooms()->isTutorialActive());
    rooms()->close();
    ASSERT_TRUE(rooms()) << "not while it plays";
    server.delayNextReply("TutorialSeen2", 1);
    tapText("button_skip");
    look("starter box", 6);
    EXPECT_EQ(stored("crafting_items", "6")["amount"], Value(4.0));
    tapText("button_collect");
    waitFor([] { return rooms()->lastVisitDecorationNode.has_value(); }, 20);
    look("first recipe", 2);
    back();
    waitFor([&] { return atRest(); });
    send("TutorialSeen2", {{"tutorial", "progressCrafting"}});
    EXPECT_EQ(stored("crafting_items", "6")["amount"], Value(4.0)) << "it is paid once";
}

TEST_F(RoomsJourney, ATutorialThatHasBroughtItsBoxCannotBeSkippedAnyMore) {
    arrive({.player = "settled", .rows = R"({"tutorials": {"progressCrafting": {"starts": 1, "seen": 0},
                                                            "roomsFirstPiece": null}})"});
    open();
    followHand();
    followHand();
    waitFor([&] { return dialog<ModalSupplyBoxOpen>(); });
    EXPECT_FALSE(robot.tap("skip", 0)) << "the box would go with it, and its giver stay";
}
