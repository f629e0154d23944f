#include <map>
#include <set>

#include "engine/draw/canvas_group.hpp"
#include "engine/scene/scene.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/panels/announcements.hpp"
#include "features/news/launch/modal_launch.hpp"
#include "features/news/modal_news.hpp"
#include "features/news/modal_simple_news_pop.hpp"
#include "features/social/letters/modal_messages.hpp"
#include "features/tutorial/education/modal_education1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "services/practice/practice_pages.hpp"
#include "tests/journeys/support/round_journey.hpp"

class NewsJourney : public RoundJourney {
protected:
    // The articles of that week, the latest first.
    static constexpr int32_t lamp = 228211, goose = 228210, dragon = 228209, frog = 228208;

    void openNews(const std::string& unread) {
        tap("knobs/openMenu");
        run(0.7);
        EXPECT_EQ(textAt("tiles/news/redDot/count"), unread);
        tap("tiles/news");
        waitFor([&] { return dialog<ModalNews>(); });
        run(1);
    }
    Value flag(int32_t article, std::string_view name) {
        return stored("scheduler_data", std::to_string(article))[name];
    }
};

TEST_F(NewsJourney, AnArticleIsReadAndPaysOnce) {
    begin("settled");
    look("lobby");
    openNews("4");
    look("lamp");
    int64_t tokens = storedAmount(27);
    server.refuseNext("NewsPayout");
    tapText("button_open");
    dismiss();
    server.loseNextReply("NewsPayout");
    tapText("button_open");
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    run(2);
    back();
    waitFor([&] { return dialog<ModalNews>(); });
    look("paid");
    EXPECT_EQ(storedAmount(27), tokens + 100);
    EXPECT_NE(send("NewsPayout", {{"scheduler_id", lamp}})["code"], Value(1));

    for (const char* bookmark : {"bookmark-210", "bookmark-209", "bookmark-208"}) {
        tap(bookmark);
        look(bookmark);
    }
    EXPECT_EQ(flag(goose, "has_seen"), Value(1));
    tapText("news_to_letters");
    waitFor([&] { return dialog<ModalMessages>(); });
    back();
    waitFor([&] { return dialog<ModalNews>(); });
    back();
    restart(day);
    openNews("");
    look("all read");
    EXPECT_FALSE(shows("button_open"));
    EXPECT_EQ(storedAmount(27), tokens + 100);
}

TEST_F(NewsJourney, WhoHasReadThemIsToldOfNoneAsHeComesHome) {
    begin("settled");
    for (int32_t article : {lamp, goose, dragon, frog})
        server.setRow(me(), "scheduler_data", std::to_string(article), {{"has_seen", 1}});
    arriveAfterRound({.cards = 4, .prizes = true});  // he brings home pieces of the puzzle
    skipToNextRound();
    backToLobby();
    EXPECT_FALSE(Scene::current().find("newsIndicator"));
}

TEST_F(NewsJourney, APresentAlsoFindsWhoHasLeftThePage) {
    begin("settled");
    openNews("4");
    server.delayNextReply("NewsPayout", 6);
    tapText("button_open");
    back();
    waitFor([&] { return !dialog(); });
    openNews("3");
    look("rests", 0);
    robot.tap("go", 0);
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    EXPECT_EQ(server.commands("NewsPayout").size(), 1u) << "it was on its way";
    run(2);
    back();
    waitFor([&] { return dialog<ModalNews>(); });
    look("not offered again");
    EXPECT_FALSE(shows("button_open"));
}

TEST_F(NewsJourney, WhoLeavesTheNewsTakesAlongWhatLiesInThem) {
    begin("settled");
    int64_t tokens = storedAmount(27);
    openNews("4");
    server.refuseNext("NewsPayout");
    tap("book/close");
    dismiss();
    EXPECT_TRUE(waitFor([&] { return !dialog(); })) << "nobody is kept there";
    openNews("3");
    tap("bookmark-209");
    server.delayNextReply("NewsPayout", 4);
    tapText("news_to_rooms");
    look("on its way", 1.5);
    EXPECT_TRUE(WaitingVeil::isUp()) << "he sees that his tap was heard";
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    EXPECT_TRUE(Scene::current().find("gameWaits")) << "the page lights up before its present";
    look("taken along", 2);
    waitFor([&] { return !dialog<ModalItemsReceived>(); });
    EXPECT_EQ(MonoModal::OpenModals().front()->rootCanvasGroup().alpha(), 0) << "it lights up once more";
    EXPECT_TRUE(waitFor([&] { return dialog<ModalEducation1>(); })) << "and then he is where he wanted to go";
    EXPECT_EQ(storedAmount(27), tokens + 100);
}

// One present a visit, until it has been taken.
TEST_F(NewsJourney, WhatIsNewIsAnnounced) {
    constexpr const char* knowsNothing = R"({"launch_rewards": null, "roll_calls": {"21402": null}})";
    pass(24 * day);  // an article that pops up has begun
    begin({.player = "settled", .rows = knowsNothing, .popUps = true, .dailyGift = false});
    waitFor([&] { return dialog<ModalEventAnnouncement>(); });
    back();
    waitFor([&] { return dialog<ModalLaunch>(); });
    look("launch", 2);
    back();
    run(1);
    int64_t tokens = storedAmount(27);
    server.refuseNext("LaunchModalRewardClaim");
    tapText("button_collect");
    dismiss();
    EXPECT_TRUE(dialog<ModalLaunch>()) << "it stays, and can be tried again";
    tap("modalLaunchNews/panel/close");  // who waves it away is paid too, so that it need not come again
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    run(2);
    back();
    run(1);
    EXPECT_EQ(storedAmount(27), tokens + 200);
    EXPECT_NE(send("LaunchModalRewardClaim", {{"rewardId", 21400}})["code"], Value(1));
    EXPECT_NE(send("LaunchModalRewardClaim", {{"rewardId", 46}})["code"], Value(1)) << "no such present";

    restart(hour);
    waitFor([&] { return dialog<ModalLaunchProgression>(); });
    look("books", 2);
    server.refuseNext("ProgressionLaunchRewards");
    tapText("button_open");
    dismiss();
    server.delayNextReply("ProgressionLaunchRewards", 3);
    tap("modalLaunchProgression/panel/close");
    look("on its way");
    EXPECT_TRUE(WaitingVeil::isUp());
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    run(2);
    back();
    waitFor([&] { return dialog<ModalNews>(); });
    look("news pop up", 1.5);
    EXPECT_TRUE(shows("news_late_fees_title")) << "though there is a later article";
    EXPECT_EQ(storedAmount(27), tokens + 450);

    restart(hour);
    waitFor([&] { return dialog<ModalLaunchAdditionalDaubs>(); });
    look("more daubs", 2);
    back();
    run(0.6);
    tapText("okay");
    EXPECT_TRUE(waitFor([&] { return !dialog<ModalLaunchAdditionalDaubs>(); }));
}

// The articles of a quarter, as four visits meet them, and what their buttons open. The others pay.
TEST_F(NewsJourney, EveryArticleLeadsWhereItSays) {
    constexpr int week = 7;
    begin("settled");
    std::map<int, const char*> doors{
        {200, "ModalDailySpinV2"}, {202, "ModalClubView"},          {204, "ModalShopItem1"},
        {205, "ModalPuzzleArea"},  {207, "MonoMinigame"},           {208, "ModalMessages"},
        {209, "ModalEducation1"},  {210, "ModalBingoPassLaunchV2"}, {212, "ModalPracticePage"}};
    std::set<int> read;
    for (int visit = 0; visit < 4; ++visit, restart(4 * week * day)) {
        for (int article = 200; article <= 212; ++article) {
            LiveOperation* running = LiveOps::FindItemByContentId(article);
            if (!running || !running->active() || !read.insert(article).second) continue;
            if (!dialog<ModalNews>()) ModalNews::Make();
            std::string bookmark = "bookmark-" + std::to_string(article);
            tap(bookmark);
            look(bookmark);
            if (!doors.contains(article)) continue;
            tap("go");
            const ClassInfo& door = *ClassInfo::find(doors[article]);
            EXPECT_TRUE(waitFor([&] { return dialog() && dialog()->classInfo()->is(door); })) << article;
            MonoModal::CloseAll();
            run(1);
        }
        MonoModal::CloseAll();
    }
    EXPECT_THAT(read, testing::SizeIs(13));
}

TEST_F(NewsJourney, AnArticleMayAlsoSellSomething) {
    begin({.player = "dev", .profile = "phone-android"});
    tap("developer");
    tapText("Buttons of the news");
    tapText("The game in its store");
    waitFor([&] { return dialog<ModalPracticeStore>(); });
    back();
    int64_t spins = storedAmount(23);
    tapText("Buy golden spins");
    waitFor([&] { return dialog<ModalPracticePurchase>(); });
    back();
    run(1);
    look("not bought");
    tapText("Buy golden spins");
    tapText("practice_purchase_buy");
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    look("bought", 2);
    EXPECT_EQ(storedAmount(23), spins + 6);
}

TEST_F(NewsJourney, ASimplePopUpIsAboutOneThing) {
    begin("settled");
    auto open = [&](int article, int shopItem) {
        MonoModal::Make<ModalSimpleNewsPop>(
            [=](ModalSimpleNewsPop& pop) {
                ModalSimpleNewsPop::info.field("_schedulerId")->read(&pop, article);
                ModalSimpleNewsPop::info.field("_shopItem")->read(&pop, shopItem);
            },
            "modal_simple_news_pop");
        run(1);
        EXPECT_TRUE(dialog<ModalSimpleNewsPop>());
    };
    auto take = [&] {
        tapText("okay");
        waitFor([&] { return dialog<ModalItemsReceived>(); });
        run(2);
        back();
        waitFor([&] { return !dialog(); });
    };
    int64_t tokens = storedAmount(27), tickets = storedAmount(14);
    open(211, 0);
    look("a present");
    back();
    run(1);
    take();
    EXPECT_EQ(storedAmount(27), tokens + 100);
    open(211, 0);
    tapText("okay");
    dismiss();
    waitFor([&] { return !dialog(); });
    EXPECT_EQ(storedAmount(27), tokens + 100) << "once";

    open(0, 12061);
    look("an offer");
    take();
    EXPECT_LT(storedAmount(14), tickets);

    open(208, 0);
    tapText("okay");
    waitFor([&] { return dialog<ModalMessages>(); });
}
