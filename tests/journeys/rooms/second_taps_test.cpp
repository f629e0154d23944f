#include "engine/input/reach.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/decorating/boxes/modal_supply_box_open.hpp"
#include "features/decorating/items/chicklet_vovudi_vevov.hpp"
#include "features/decorating/recipe/modal_recipe_crafting_vovudi_vevov1.hpp"
#include "features/decorating/scroller/shared_vovudi_vevov_icon_tray.hpp"
#include "features/decorating/shed/modal_supply_info.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "tests/journeys/support/buying_journey.hpp"
#include "tests/journeys/support/rooms_journey.hpp"

// The line is slow: he sees nothing happen, leaves, comes back and taps once more.
using SecondTapsJourney = BuyingJourney;
class SecondTapsInRoomsJourney : public RoomsJourney {
protected:
    using Recipe = ModalRecipeCraftingVovudiVevov1;
    void openRecipe() {
        tap("piece5/tags/pays");
        waitFor([&] { return dialog<Recipe>(); });
        run(1.2);
    }
    void enterARoomThatLacksAPiece() {
        arrive({.player = "rich"});
        furnish(CraftingNode(1001), 4);
        open();
        enter(1);
        run(4);
    }
};

TEST_F(SecondTapsJourney, WhatIsOnItsWayFromTheShopIsNotPaidForTwice) {
    begin("settled");
    int64_t before = storedAmount(pink);
    server.delayNextReply("ShopBuy", 4);
    for (int visit = 0; visit < 2; ++visit) {
        tap("knobs/shop");
        tap("tabs/powers/off");
        run(1);
        robot.tap("ChickletShopItem-7/buy", 0);
        if (visit == 0) back();
        run(0.5);
    }
    run(5);
    EXPECT_EQ(server.commands("ShopBuy").size(), 1u);
    EXPECT_EQ(storedAmount(pink), before - 12);
    claim();
    tapBuy(7);  // now he may have the next
    claim();
    EXPECT_EQ(storedAmount(pink), before - 2 * 12);
}

TEST_F(SecondTapsInRoomsJourney, APieceIsPaidForOnce) {
    enterARoomThatLacksAPiece();
    openRecipe();
    server.forgetCommands();
    server.delayNextReply("CraftingRecipe", 5);
    tap("panel/craft");
    run(0.5);
    EXPECT_TRUE(robot.tap("panel/close", 0)) << "nobody is locked in with it";
    run(1);
    robot.tap("piece5/tags/hammer", 0);
    run(0.5);
    openRecipe();
    robot.tap("panel/craft", 0);
    waitFor([&] { return dialog<ModalItemsReceived>() || dialog<ModalNodeCompleted3>(); }, 20);
    waitFor([&] { return !dialog<ModalItemsReceived>(); }, 20);
    EXPECT_FALSE(rooms()->decorTray()->find(1105)->isDimmed()) << "or he would make another one";
    back();
    collect();  // it was the last one
    EXPECT_TRUE(waitFor([&] { return atRest(); }, 20));
    EXPECT_EQ(crafts(1105), 1);
    EXPECT_EQ(crafts(1001), 1);
}

TEST_F(SecondTapsInRoomsJourney, ARoomSaysThatItIsReadyWhenItsLastPieceComesAfterHeHasLeft) {
    enterARoomThatLacksAPiece();
    openRecipe();
    server.delayNextReply("CraftingRecipe", 4);
    tap("panel/craft");
    for (int32_t supply : Season::GetActiveLiveOp()->findAllCraftingItemIds()) own(supply, 0);
    back();
    run(1);
    back();
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    waitFor([&] { return !dialog<ModalItemsReceived>(); });
    send("EmptyRequest");
    look("ready", 1);
    Object* ready = Scene::current().find("room1/ready");
    EXPECT_TRUE(ready && ready->active());
    enter(1);
    collect();
}

TEST_F(SecondTapsInRoomsJourney, NothingOpensOverARoomThatIsReady) {
    enterARoomThatLacksAPiece();
    openRecipe();
    Vec2 supply = Reach::objectsAt("panel/ingredients/Candle end").at(0)->worldRect().centre();
    robot.tap("panel/craft", 0);
    waitFor([&] { return crafts(1105) == 1; });
    server.delayNextReply("CraftingRecipe", 2);
    bool explained = false;
    for (int often = 0; often < 100 && !dialog<ModalNodeCompleted3>(); ++often) {
        robot.tapAt(supply);
        run(0.1);
        ASSERT_FALSE(dialog<ModalSupplyInfo>());
        explained |= dialog<Recipe>() && dialog<Recipe>()->object().getBelow<WaitingVeil>();
    }
    EXPECT_TRUE(dialog<ModalNodeCompleted3>());
    EXPECT_TRUE(explained) << "he waits behind a recipe that does not answer";
}

TEST_F(SecondTapsInRoomsJourney, WhoWaitsForAPieceOrForHisRoomToBeFinishedSeesThatItComes) {
    enterARoomThatLacksAPiece();
    server.delayNextReply("CraftingRecipe", 3);
    tap("piece5/tags/hammer");
    run(2);
    EXPECT_TRUE(WaitingVeil::isUp());
    run(2);
    server.delayNextReply("CraftingRecipe", 6);
    run(5);
    look("waiting");
    EXPECT_TRUE(WaitingVeil::isUp());
    collect();
    EXPECT_TRUE(waitFor([&] { return atRest(); }, 20));
    EXPECT_FALSE(WaitingVeil::isUp());
}

TEST_F(SecondTapsInRoomsJourney, WhoComesBackToTheFreeBoxIsNotOfferedItAgain) {
    arrive({.player = "settled"});
    hearOfIt();
    Vec2 door = Reach::objectsAt("rooms/enter").at(0)->worldRect().centre();
    for (int tap = 0; tap < 3; ++tap) robot.tapAt(door), robot.run(0.25);
    waitFor([&] { return atRest(); });
    EXPECT_TRUE(server.commands("LoginRewardsGroupClaim2").empty()) << "it came up under a finger in a hurry";
    server.delayNextReply("LoginRewardsGroupClaim2", 6);
    tap("freeBox/knob");
    back();
    waitFor([&] { return !rooms(); });
    tap("rooms/enter");
    waitFor([&] { return dialog<ModalSupplyBoxOpen>(); });
    run(8);
    tapText("button_collect");
    waitFor([&] { return !dialog<ModalSupplyBoxOpen>(); });
    look("opened");
    EXPECT_FALSE(shows("badge_free"));
}
