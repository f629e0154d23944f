#include "display/counters/mono_shared.hpp"
#include "display/info/modal_currency_info.hpp"
#include "display/tokens/chicklet_ml_token_supply_box.hpp"
#include "display/tokens/crafting_item_seen_manager.hpp"
#include "engine/draw/canvas_group.hpp"
#include "tests/display/payout_test.hpp"

class MLDisplayTest : public PayoutTest {};

TEST_F(MLDisplayTest, EachTokenSaysHowMuchItGives) {
    const struct {
        TabulonMLPtr payout;
        const char* shown;
    } cases[] = {
        {payout("27:250 14:2500"), "250 2,500"},
        {payout("27:0"), "-"},
        {payout("27:7200", {{"operator", "time_extend"}}), "+2h"},
        {payout("27:5", {{"amount_override", "many"}}), "many"},
        {payout("27:5", {{"display", 0}}), ""},
        {payout("99:5"), ""},  // nobody knows how it looks
        {payout("99:5", {{"sprite", "icons/gift"}}), "5"},
        {payout("things/a|b:5"), ""},
        {payout(""), ""},
    };
    MLDisplay& display = this->display();
    for (auto& [payout, expected] : cases) {
        display.show(payout);
        EXPECT_EQ(shown(display), expected) << Json::write(payout->asArray());
        EXPECT_EQ(display.totalML()->tokens().size(), payout->tokens().size());
    }
    display.show(payout("27:7200", {{"operator", "time_extend"}, {"amount_override", "long"}}));
    EXPECT_EQ(display.chicklets()[0]->get<ChickletMLToken2>()->amount(), 8) << "flies as quarters of an hour";
    display.show(payout("27:1"));
    display.show(payout("27:2 14:3"), MLDisplay::Shown::Keep);
    EXPECT_EQ(shown(display), "1 2 3");
    EXPECT_EQ(display.totalML()->tokens().size(), 2) << "equal things are one";
}

TEST_F(MLDisplayTest, FiltersFoldAndHideTokens) {
    auto filtered = [](const char* filter) {
        std::string text = R"({"name": "display", "MLDisplay": {"_chickletTemplate": "chicklet/chickletMLToken",
                              "_filters": [)" +
                           std::string(filter) + "]}}";
        auto* display = Template::read("test", text)->copy(&layer()).get<MLDisplay>();
        display->show(payout("power_ups/3:2 27:7 power_ups/4:1"));
        return shown(*display);
    };
    const char* powerUps = R"("_pairs": [{"_key": "rowSet", "_values": ["power_ups"]}])";
    settings("{}");
    EXPECT_EQ(filtered(("{" + std::string(powerUps) + "}").c_str()), "7");
    EXPECT_EQ(filtered(("{" + std::string(powerUps) + R"(, "_group": true, "_spriteOverride": "icons/power-up"},
                        {"_pairs": [{"_key": "rowKey", "_value": "27"}]})")
                           .c_str()),
              "3");
    EXPECT_EQ(filtered("{}"), "") << "a filter without conditions is about everything";
}

// The dialog takes no part in it: it may end at any moment.
TEST_F(MLDisplayTest, ARewardFliesOnceAndHoldsNoCounterUp) {
    for (bool ends : {false, true}) {
        SCOPED_TRACE(ends);
        tokens()->set("amount", 10);
        Object& counters = Template::find("shared/balances")->copy(&layer());
        MLDisplay& display = this->display();
        TabulonMLPtr reward = payout("27:4 10:1 14:2");
        display.show(reward);
        robot.run(0.5);
        EXPECT_EQ(text("tokens/body/amount"), "10");

        reward->pay();
        display.aToB({.callback = [this] { tell("landed"); }, .disableOrigin = true});
        robot.run(0.5);
        EXPECT_EQ(text("tokens/body/amount"), "14");
        if (ends) display.object().destroy();
        display.aToB({.callback = [this] { tell("nothing left"); }, .disableOrigin = true});
        robot.run(3);
        EXPECT_EQ(take(), "nothing left landed ");
        counters.destroyNow();
    }
}

TEST_F(MLDisplayTest, ATapTellsWhatItIs) {
    MLDisplay& display = this->display();
    display.show(payout("14:1200"));
    robot.run(0.1);
    ASSERT_TRUE(robot.tap("chickletMLToken(Clone)"));
    robot.run(1);
    ASSERT_NE(open<ModalCurrencyInfo>(), nullptr);
    EXPECT_EQ(text("ribbon/title") + " " + text("pictures/amount"), "Pink Tickets x1,200");
    EXPECT_TRUE(robot.tap("buttons/okay"));
    robot.run(1);
    EXPECT_EQ(open<ModalCurrencyInfo>(), nullptr);
    EXPECT_TRUE(robot.tap("chickletMLToken(Clone)"));
}

TEST_F(MLDisplayTest, ATapTellsOfAKeepsakeOfAnyWeek) {
    Map keepsakes{{"3", Map{{"name", "Teaspoon"}, {"name_plural", "Teaspoons"}, {"sprite", "icons/gift"}}}};
    TypeSelect::Singleton().register_("club_collection_items", TypeTable::make("club_collection_items", keepsakes));
    display().show(payout("club_collection_items/3|17:1"));
    robot.run(0.1);
    ASSERT_TRUE(robot.tap("chickletMLToken(Clone)"));
    robot.run(1);
    EXPECT_NE(open<ModalCurrencyInfo>(), nullptr);
}

TEST_F(MLDisplayTest, SuppliesComeOutOfTheirBox) {
    TypeSelect::Singleton().register_("crafting_items", TypeTable::make("crafting_items", *read(R"({
        "1": {"rarity": 1, "sprite": "icons/craft", "chance_drop_group": 1},
        "2": {"rarity": 5, "sprite": "icons/craft", "chance_drop_group": 25}})")
                                                                                               .ifMap()));
    Game::Me()->addLocalRowset("crafting_items", {"type"});
    MLDisplay& display = this->display();
    display.setChickletTemplateDefault(Text("chicklet/chickletMLTokenSupplyBox"));
    commands();
    display.show(payout("crafting_items/1:3 crafting_items/2:1"));
    robot.run(0.1);
    for (Object* item : display.chicklets()) {
        auto* supply = item->get<ChickletMLTokenSupplyBox>();
        EXPECT_EQ(item->get<CanvasGroup>()->alpha(), 0);
        EXPECT_EQ(item->child("new")->activeSelf(), supply->tRow()->id() == 1);
        supply->getGridPos(layer());
    }
    robot.run(4);
    for (Object* item : display.chicklets()) EXPECT_EQ(item->get<CanvasGroup>()->alpha(), 1);
    EXPECT_EQ(layer().childCount(), 1) << "what flew has gone";
    EXPECT_EQ(commands(), "CraftingItemSeen");
}

TEST_F(MLDisplayTest, SuppliesSeenWhileTheServerHearsOfOthersAreToldToo) {
    Game::Me()->addLocalRowset("crafting_items", {"type"});
    answer = [](const Map&) {
        CraftingItemSeenManager::setSeen(2);
        return R"({"code":1})";
    };
    CraftingItemSeenManager::setSeen(1);
    robot.run(7);
    EXPECT_EQ(commands(), "CraftingItemSeen CraftingItemSeen");
}
