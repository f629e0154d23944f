#include "base/value/json.hpp"
#include "common/rules/payouts.hpp"
#include "data/types/type_select.hpp"
#include "display/info/modal_currency_info.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/decorating/boxes/modal_supply_box_open.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/items/chicklet_vovudi_vevov.hpp"
#include "features/decorating/recipe/modal_recipe_crafting_vovudi_vevov1.hpp"
#include "features/decorating/scroller/shared_vovudi_vevov_icon_tray.hpp"
#include "features/decorating/shed/chicklet_supply_item.hpp"
#include "features/decorating/shed/modal_supply_info.hpp"
#include "features/decorating/shed/modal_supply_swap.hpp"
#include "features/decorating/shed/shared_supply_item_display.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/toasts/toast.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "server/definitions/short_rule.hpp"
#include "sync/conversion/item_conversion_sequence.hpp"
#include "tests/journeys/support/rooms_journey.hpp"

namespace {
class SuppliesJourney : public RoomsJourney {
protected:
    using Recipe = ModalRecipeCraftingVovudiVevov1;
    static constexpr int plank = 2, wool = 6, feather = 10, boxes = 203;

    void openRecipe(int piece) {
        waitFor([&] { return atRest(); });
        run(0.6);  // the room may still be gliding back
        tap("piece" + std::to_string(piece) + "/tags/pays");
        waitFor([&] { return dialog<Recipe>(); });
        run(1.2);
    }
    double stock(int supply) { return stored("crafting_items", std::to_string(supply))["amount"].number(); }
    static std::string nameOf(int supply) {
        return TypeSelect::Select("crafting_items", supply)->getString("name").string();
    }
    double allSupplies() {
        double sum = 0;
        for (int supply = 1; supply <= 30; ++supply) sum += stock(supply);
        return sum;
    }
    void collectBox() {
        tapText("button_collect");
        Ref dusk = dialog()->blocker()->blocker();
        film("into the shed", 2.4, 8);
        waitFor([&] { return !dialog<ModalSupplyBoxOpen>(); });
        EXPECT_TRUE(dusk) << "it is gone at a blow";
    }
};
}  // namespace

TEST_F(SuppliesJourney, AFirstPieceIsCraftedAndThenAllAtOnce) {
    arrive({.player = "settled"});
    own(wool, 29);  // a welcome mat takes four, other rooms sixteen
    open();
    enter(1);
    run(4);
    openRecipe(1);
    look("short of supplies");
    EXPECT_TRUE(shows("decor_missing_supplies"));
    back();

    openRecipe(3);
    look("recipe");
    int64_t before = storedAmount(tokens);
    server.refuseNext("CraftingRecipe");
    tap("panel/craft");
    dismiss("game_error");
    EXPECT_EQ(textAt("count/owned"), "29");

    server.loseNextReply("CraftingRecipe");
    tap("panel/craft");
    waitFor([&] { return textAt("count/owned") != "29"; }, 30);
    back();
    ASSERT_TRUE(dialog<Recipe>()) << "the piece is not to be missed";
    EXPECT_TRUE(rooms()->decorTray()->find(1103)->isDimmed());
    film("crafting", 4, 16);
    look("crafted", 2.5);
    EXPECT_FALSE(rooms()->decorTray()->find(1103)->isDimmed());
    EXPECT_EQ(rooms()->decorTray()->find(1101)->picture().get<Image>()->colour().a, 0) << "the others keep away";
    EXPECT_EQ(storedAmount(tokens), before + 140);

    tap("craftAll");
    look("all at once");
    EXPECT_EQ(textAt("face/word"), StringLocalized("button_craft").value().string() + " x2");
    tap("panel/craft");
    look("used up", 6.5);
    EXPECT_EQ(textAt("count/owned"), "17");
    EXPECT_TRUE(shows("decor_finished_piece"));
    EXPECT_EQ(crafts(1103), 3);
    EXPECT_EQ(storedAmount(tokens), before + 3 * 140);
    back();
    look("the room");
    EXPECT_EQ(stored("personal")["craft_all_enabled_VV"], Value(1)) << "also when there was nothing to repeat";
    EXPECT_TRUE(atRest());
    EXPECT_EQ(Tweens::current().speed(), 1);
}

TEST_F(SuppliesJourney, TheLastRecipeFinishesItsRoom) {
    arrive({.player = "rich"});
    furnish(CraftingNode(1001), 4);
    open();
    enter(1);
    run(4);
    openRecipe(5);
    look("the last one");
    tap("panel/craft");
    film("finishing", 9, 12);
    EXPECT_EQ(Scene::current().find("sides")->get<CanvasGroup>()->alpha(), 0) << "the room is seen whole";
    collect();
    waitFor([&] { return atRest(); }, 20);
    EXPECT_EQ(crafts(1001), 1);
    EXPECT_TRUE(rooms()->isStateArea());
}

TEST_F(SuppliesJourney, ARecipeCanBeLeftWhateverTheServerDoes) {
    arrive({.player = "rich"});
    furnish(CraftingNode(1001), 3);
    open();
    enter(1);
    openRecipe(4);
    server.delayNextReply("CraftingRecipe", 2);
    tap("panel/craft");
    back();
    look("left before the answer", 4);
    EXPECT_FALSE(rooms()->decorTray()->find(1104)->isDimmed());

    openRecipe(5);
    tap("panel/craft");
    run(1);
    server.refuseNext("CraftingRecipe");  // the room's
    run(4);
    tap("panel/close");
    EXPECT_FALSE(dialog<Recipe>());
}

TEST_F(SuppliesJourney, APieceThatComesAsHeLeavesIsShown) {
    constexpr double answer = 2, fading = 0.08;
    arrive({.player = "rich"});
    open();
    enter(1);
    openRecipe(3);
    server.delayNextReply("CraftingRecipe", answer);
    robot.tap("panel/craft", 0);
    robot.run(answer - fading);
    Ref recipe = dialog<Recipe>();
    rooms()->close();
    robot.waitFor([] { return CraftingNode(1103).crafts() > 0; });
    ASSERT_TRUE(recipe) << "it has faded before the answer";
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }));
    waitFor([&] { return !dialog(); });
    look("paid");
}

TEST_F(SuppliesJourney, WhoseSuppliesAreGoneWithAnEarlierOrderReadsThatTheyAreMissing) {
    arrive({.player = "settled"});
    own(wool, 4);
    open();
    enter(1);
    openRecipe(3);
    server.setRow(me(), "crafting_items", std::to_string(wool), {{"amount", 0}});  // its reply is still on the way
    tap("panel/craft");
    dismiss("decor_missing_supplies");
    EXPECT_FALSE(shows("game_error"));
}

TEST_F(SuppliesJourney, TheFreeBoxComesOnceADay) {
    arrive({.player = "settled"});
    open();
    look("a box is due");
    server.refuseNext("LoginRewardsGroupClaim2");
    tap("freeBox/knob");
    look("refused");
    back();
    run(1);
    tap("freeBox/knob");
    waitFor([&] { return dialog<ModalSupplyBoxOpen>(); });
    back();
    film("opening", 5, 12);
    look("contents");
    collectBox();
    look("counting down");
    Rect knob = Scene::current().find("freeBox/knob")->worldRect();
    for (int i = 0; i < 4; ++i) {
        robot.tapAt(mix(knob.position(), knob.end(), 0.5f));
        run(0.12);
    }
    run(1);
    EXPECT_EQ(Scene::current().find("freeBox/knob/StateCountdown")->rotation(), 0) << "the time hangs straight again";
    EXPECT_EQ(allSupplies(), 5);
    EXPECT_EQ(storedAmount(boxes), 0);
    EXPECT_NE(send("LoginRewardsGroupClaim2", {{"row_id", 14400}})["code"], Value(1));

    restart(day);
    open();
    server.delayNextReply("LoginRewardsGroupClaim2", 3);
    tap("freeBox/knob");
    EXPECT_TRUE(Scene::current().find("freeBox/knob/StateLoading")) << "it says that it comes";
    run(0.5);
    EXPECT_FALSE(Scene::current().find("decorating/close")->get<Button>()->interactable()) << "so does the cross";
    back();
    waitFor([&] { return !rooms(); });
    tap("knobs/chat");
    run(4);
    EXPECT_TRUE(SharedChatClient::Singleton()->isVisible()) << "what he writes comes first";
    tap("chatPanel/panel/close");
    waitFor([&] { return dialog<ModalSupplyBoxOpen>(); });
    tap("supplyBox/screen");
    run(1.5);
    EXPECT_TRUE(shows("button_collect")) << "for him who is in a hurry";
    EXPECT_EQ(allSupplies(), 10);
    run(1);
    tapText("button_collect");
    run(0.5);
    robot.tapAt(Scene::current().find("supplies/supply(Clone)")->worldRect().centre());
    run(0.5);
    EXPECT_FALSE(dialog<ModalCurrencyInfo>()) << "he has tapped on, and is told what a thing is";
}

TEST_F(SuppliesJourney, BoxesThatComeTogetherAreOpenedOneAfterTheOther) {
    arrive({.player = "settled"});
    Map box{{"items_converted", 1}, {"items_acquired", "crafting_items/6 += 4"}};
    for (int i = 0; i < 2; ++i) ItemConversionSequence({{"14400", box}}, CanvasManager::Layer::Modal).run([] {});
    for (int i = 0; i < 2; ++i) {
        waitFor([&] { return dialog<ModalSupplyBoxOpen>(); });
        EXPECT_EQ(MonoModal::OpenModals().size(), 1u);
        Ref opened = dialog();
        tapText("button_collect");  // as it still comes
        run(1);
        EXPECT_FALSE(shows("button_collect")) << "it lies over what flies into the shed";
        waitFor([&] { return !opened; });
    }
    EXPECT_FALSE(dialog());

    ItemConversionSequence({{"14400", box}}, CanvasManager::Layer::Modal).run([] {});
    waitFor([&] { return dialog<ModalSupplyBoxOpen>(); });
    ModalMessage::Make(StringLocalized("okay"));
    run(1);
    ItemConversionSequence({{"14400", box}}, CanvasManager::Layer::Modal).run([] {});
    EXPECT_TRUE(waitFor([&] { return dialog<ModalSupplyBoxOpen>(); })) << "over which something waits for it";
}

TEST_F(SuppliesJourney, WhatABoxMakesPossibleIsToldBesideItsHeading) {
    arrive({.player = "settled"});
    own(wool, 4);
    hearOfIt();
    Map box{{"items_converted", 1}, {"items_acquired", CraftingNode(1103).cost()->asArray()}};
    ItemConversionSequence({{"14400", box}}, CanvasManager::Layer::Modal).run([] {});
    ASSERT_TRUE(waitFor([] { return Toast::Showing(); }));
    Vec2 place = Toast::Showing()->object().worldPosition();
    run(1.5);
    EXPECT_EQ(Toast::Showing()->object().worldPosition(), place) << "it came too early, and had to move";
}

TEST_F(SuppliesJourney, BoxesThatWereLeftAreOpenedInTheLobby) {
    arrive({.player = "settled"});
    server.setRow(me(), "currencies", "203", {{"type", boxes}, {"amount", 2}});
    send("ShopBuy", {{"id", 11}});  // two more
    waitFor([&] { return dialog<ModalSupplyBoxOpen>(); }, 20);
    run(2);
    EXPECT_EQ(textAt("boxAnchor/count"), "x4");
    look("many kinds", 3);
    EXPECT_TRUE(textAt("more/howMany").starts_with("+"));
    collectBox();
    EXPECT_EQ(allSupplies(), 20);
    run(4);
    for (int supply = 1; supply <= 30; ++supply)
        EXPECT_EQ(stored("crafting_items", std::to_string(supply))["seen"].integer(), stock(supply) > 0) << supply;
}

TEST_F(SuppliesJourney, ACrateFromTheShopIsOpenedAtOnce) {
    server.setDefinition("shop_items", 11,
                         {{"payout", Json::write(ShortRule::read("currencies/203 += 2, currencies/27 += 1").value())}});
    arrive({.player = "settled"});
    open();
    tap("rightRail/shop");
    run(1);
    tap("ChickletShopItem-11/buy");
    look("bought", 2);
    tapText("button_collect");
    waitFor([&] { return dialog<ModalSupplyBoxOpen>(); });
    EXPECT_EQ(ModalItemsReceived::Open()->blocker()->blocker()->get<CanvasGroup>()->alpha(), 1)
        << "the shop does not flash up in between";
    look("two boxes", 6);
    collectBox();
    EXPECT_EQ(allSupplies(), 10);
}

TEST_F(SuppliesJourney, AToastFindsItsWayThroughWhatLiesOverTheRooms) {
    arrive({.player = "settled"});
    own(wool, 4);
    open();
    auto followToast = [&] {
        Season::TryShowToast(CraftingNode(1103).cost());
        run(1.5);
        tap("sharedVovudiVevovToast/tap");
        run(4);
        look("led there");
        EXPECT_TRUE(dialog<Recipe>() && shows(CraftingNode(1103).nodeRow()->getString("name")));
        EXPECT_EQ(MonoModal::OpenModals().size(), 2u);
    };
    tap("rightRail/shop");
    run(1);
    followToast();

    back();
    openRecipe(1);
    followToast();

    back();
    tap("salonButton");
    followToast();
    EXPECT_TRUE(rooms()->headerParent()->active()) << "the Salon Pass has made way";
}

TEST_F(SuppliesJourney, TwoFingersOpenOneRecipe) {
    arrive({.player = "settled"});
    open();
    enter(1);
    run(4);
    auto placeOf = [](int32_t piece) {
        return rooms()->decorTray()->find(piece)->object().child("tags/pays")->worldRect().centre();
    };
    robot.tapTogether(placeOf(1101), placeOf(1105));
    run(1.5);
    EXPECT_EQ(MonoModal::OpenModals().size(), 2u);
}

TEST_F(SuppliesJourney, WhatHeBuysBesideTheGiftCanBeGivenAway) {
    arrive({.player = "settled"});
    own(plank, 0);
    open();
    tap("storage");
    run(1);
    tap("items/" + nameOf(plank));
    run(1);
    EXPECT_TRUE(shows("gift_supply_none"));
    own(plank, 4);
    hearOfIt();
    run(0.5);
    EXPECT_FALSE(shows("gift_supply_none"));
}

TEST_F(SuppliesJourney, TheShedListsEachSupplyOnceAndSwapsThem) {
    arrive({.player = "settled"});
    constexpr int keptForTheRooms = 88;
    own(plank, 11 + keptForTheRooms);
    open();
    tap("storage");
    look("shed");
    size_t listed = 0;
    for (const char* tab : {"area3", "area1", "area2"}) {
        tap(tab);
        tap(tab);
        look(tab);
        listed += dialog()->object().getAllBelow<ChickletSupplyItem>().size();
    }
    EXPECT_EQ(listed, 30u);

    tap("area1");
    tap("items/" + nameOf(plank));
    look("a supply");
    ASSERT_TRUE(dialog<ModalSupplyInfo>());
    tap("panel/next");
    EXPECT_NE(textAt("banner/title"), nameOf(plank));
    tap("panel/previous");
    EXPECT_EQ(textAt("banner/title"), nameOf(plank));
    back();

    tap("shed/swap");
    look("swap");
    server.loseNextReply("ShopBuy");
    tap("swap14402/swap");
    waitFor([&] { return textAt("swap14402/" + nameOf(plank) + "/stock") == "x94"; }, 30);
    tap("swap14402/swap");
    look("swapped");
    EXPECT_EQ(stock(plank), 1 + keptForTheRooms);
    EXPECT_FALSE(Scene::current().find("swap14402")->child("swap")->get<Button>()->interactable());
    EXPECT_EQ(textAt("swap14402/" + nameOf(feather) + "/stock"), "x2");
    EXPECT_EQ(allSupplies(), 3 + keptForTheRooms);

    for (int open = 0; open < 2; ++open) back(), run(1);
    for (TypeRow& piece : TypeSelect::Select("crafting_recipes"))
        if (piece.getString("kind") == "decoration")
            server.setRow(me(), "crafting_recipes", piece.idText().string(), {{"type", piece.id()}, {"crafts", 1}});
    send("EmptyRequest");
    tap("storage");
    look("nothing left to furnish");
    EXPECT_TRUE(shows("currency_supplies") && !shows("supply_swap"));
}

TEST_F(SuppliesJourney, TheNextWeeksSwapIsThereForWhomeverSleepsOverItsBeginning) {
    begin("settled");
    run(5);
    EXPECT_TRUE(ModalSupplySwap::Running());
    pass(4 * day);
    run(10);
    EXPECT_TRUE(ModalSupplySwap::Running());
}

TEST_F(SuppliesJourney, ABoxShowsWhatIsNewAndRareFirst) {
    arrive({.player = "settled", .rows = R"({"crafting_items": {"30": {"type": 30, "seen": 1}}})"});
    TabulonMLPtr payout = TabulonML::Make(List());
    for (int supply : {30, 1, 9, 2, 22, 16, 3})
        payout->merge(Helpers::CreatePayoutZML("crafting_items", supply, "+=", 2));
    int calls = 0;
    ModalSupplyBoxOpen::Make([&](auto& box) { box.payStarterSupplyBox(payout, [&] { ++calls; }); });
    run(4.5);
    std::vector<int32_t> shown;
    for (auto* token : dialog()->object().getAllBelow<ChickletMLToken2>())
        if (token->tRow()) shown.push_back(token->tRow()->id());
    EXPECT_EQ(shown, (std::vector{22, 16, 9, 1, 2}));
    EXPECT_EQ(textAt("more/howMany"), StringLocalized("supplies_more", {4}).value().string());
    EXPECT_EQ(calls, 0);
    collectBox();
    EXPECT_EQ(calls, 1);

    ModalSupplyBoxOpen::Make([&](auto& box) { box.payStarterSupplyBox(payout, {}); });
    run(4.5);
    tapText("button_collect");
    run(1);
    EXPECT_TRUE(Scene::current().find("TopMost/middle/art"));
    dialog<ModalSupplyBoxOpen>()->close();  // as a toast does that leads to a room
    run(4);
    EXPECT_FALSE(Scene::current().find("TopMost/middle/art")) << "what was in the air hangs over the lobby";
}

TEST_F(SuppliesJourney, ARowOfSuppliesStopsWhereItsListDoes) {
    begin();
    SharedSupplyItemDisplay& row = *SharedSupplyItemDisplay::Make();
    row.initSupplyItems(List{1, 2, 3, 4});
    row.initSupplyItems(std::vector{5, 6, 7, 8}, 3);
    row.initSupplyItemsRandomRange(std::vector{9}, 3);
    std::vector<int32_t> shown;
    for (auto* slot : row.object().getAllBelow<ChickletSupplyItemDisplay>()) shown.push_back(slot->supply()->id());
    EXPECT_EQ(shown, (std::vector{8, 2, 3}));
}
