#include <set>

#include "base/time/clock.hpp"
#include "bingo/card/bingo_card_cell.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/player/bingo_others.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/input/reach.hpp"
#include "engine/platform/profile.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/clubs/joining/modal_alliance_search.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/events/chicklet_event_room_card_base.hpp"
#include "features/liveops/events/chicklet_featured_event.hpp"
#include "features/liveops/events/modal_limited_events.hpp"
#include "features/liveops/events/shared_progression_lobby_events.hpp"
#include "features/liveops/panels/announcements.hpp"
#include "features/liveops/panels/live_ops_panel1.hpp"
#include "features/liveops/panels/modal_events1.hpp"
#include "features/passes/events/reward_milestones_operation.hpp"
#include "features/passes/panels/shared_liveop_progress_panel_v2.hpp"
#include "features/passes/panels/shared_progress_manager_v2.hpp"
#include "features/passes/targets/chicklet_premium_milestone_target.hpp"
#include "features/passes/targets/chicklet_premium_milestone_target_v2.hpp"
#include "features/passes/widgets/progress_areas.hpp"
#include "features/tutorial/education/modal_education1.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/milestones/modal_post_game_milestone_fill.hpp"
#include "lobby/postgame/milestones/modal_post_game_premium_milestone_step2.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/postgame/steps/progress_steps.hpp"
#include "lobby/pregame/dialogs/modal_pre_game_premium_milestone2.hpp"
#include "room/counters/shared_currency_counter.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "tests/journeys/support/buying_journey.hpp"

namespace {
// It begins in the week of First Snow, which has tiers; the week after has a single track.
class EventsJourney : public BuyingJourney {
protected:
    static constexpr int finds = 25;
    static constexpr double week = 7 * day;

    static LiveOperation* event() { return LiveOps::FindItemByThread(2); }
    template <class T>
    static std::vector<T*> all() {
        return Scene::current().findComponents<T>();
    }
    void awaitEvent() {
        waitFor([] { return event() && event()->isReady(); });
        change("scheduler_data", std::to_string(event()->id()), {{"has_seen", 1}});
    }
    void change(std::string_view rowSet, const std::string& key, const Map& columns) {
        server.setRow(me(), rowSet, key, columns);
        send("Heartbeat");
    }
    void openList() {
        tap("events/items");
        waitFor([] { return !all<ModalLimitedEvents>().empty(); });
    }
    void openEvent() {
        openList();
        tapEventsCard();
    }
    void tapItsCard() {
        for (auto* card : all<ChickletEventRoomCardBase>())
            if (card->startTime() == event()->startTime()) tap(card->object().name().string() + "/touch");
    }
    void tapEventsCard() {
        tapItsCard();
        waitFor([&] { return dialog<ModalPreGamePremiumMilestone2>(); });
    }
    void openRewards(int32_t found) {
        awaitEvent();
        change("currencies", std::to_string(finds), {{"amount", found}});
        openEvent();
        tap("rewardsTab");
    }
    // Taps the Claim of one of a row's items.
    template <class Item>
    void claimAt(size_t place, const std::string& button) {
        all<Item>().at(place)->object().setName("chosen" + std::to_string(++_chosen));
        tap("chosen" + std::to_string(_chosen) + "/" + button);
    }
    // The rows have Claim buttons of their own.
    void collect() {
        waitFor([&] { return dialog<ModalItemsReceived>(); }, 20);
        dialog<ModalItemsReceived>()->tapClaim();
        waitFor([] { return all<ModalItemsReceived>().empty(); });
    }
    int64_t lastClaim(int32_t track) {
        return stored("reward_milestones", std::to_string(track))["last_claim"].integer();
    }

    void playEventRound() {
        tapLight(1);
        waitFor([] { return Context::Get<BingoOthers>() && Context::Get<BingoOthers>()->otherPlayerCount() > 0; });
        int32_t early = Context::Get<BingoOthers>()->otherPlayerCount();
        waitForPlay();
        EXPECT_GT(Context::Get<BingoOthers>()->otherPlayerCount(), early) << "the others still find their chairs";
        look("room");
        playUntil(trackShows);
    }
    static bool trackShows() {
        return !all<ModalPostGameMilestoneFill>().empty() || !all<ModalPostGamePremiumMilestoneStep2>().empty();
    }
    static bool tellsOfFinds() {
        return std::ranges::any_of(postGame()->listed(), [](PostGameStep* step) {
            return dynamic_cast<PostGameStepPremiumMilestone*>(step) || dynamic_cast<PostGameStepEventFinds*>(step);
        });
    }
    // A round of a moment, in which the count of the event's item rises so.
    void findInARound(int32_t before, int32_t after) {
        TypeSelect::Select("post_games", 2)->set("steps", "[10601,10610]");
        TypeSelect::Select("post_games", 2)->set("told", "[]");
        awaitEvent();
        change("currencies", std::to_string(finds), {{"amount", before}});
        openEvent();
        tapLight(1);
        waitForPlay();
        change("currencies", std::to_string(finds), {{"amount", after}});
        Context::Get<BingoEnder>()->finishGame();
        waitFor([] { return postGame(); });
    }
    void arriveAtTrack(int32_t before, int32_t after) {
        findInARound(before, after);
        waitFor(trackShows, 20);
    }

private:
    int _chosen = 0;
};

TEST_F(EventsJourney, EachOfTheTenHasItsWeekItsEmblemAndItsDialog) {
    begin("settled");
    std::set<std::string> titles;
    for (int weeks = 0; weeks < 10; ++weeks) {
        if (weeks > 0) restart(week);
        awaitEvent();
        waitFor([&] { return shows(event()->title()); });
        titles.insert(event()->title().string());
        openEvent();
        look("event", 0.3);
        EXPECT_FALSE(Scene::current().find("light1")->child("StateUnlocked/extras/reward")->active())
            << "the emblem already stands beside their number";
        tap("rewardsTab");
        look("rewards", 0.3);
    }
    EXPECT_EQ(titles.size(), 10u);
}

TEST_F(EventsJourney, TheStripIsLockedUntilTheLevelIsReached) {
    begin({.player = "new", .rows = R"({"users": {"": {"level": 3}}})"});
    tap("events/StateLocked");
    look("locked", 0.4);
    EXPECT_TRUE(all<ModalLimitedEvents>().empty());
    openStory(1);
    look("a round without events");
    EXPECT_FALSE(shows("auto_play_quick")) << "there is no switch yet that it could explain";
    EXPECT_NE(textAt("light1/StateUnlocked/extras/eventsLater/eventsOpen").find("4"), std::string::npos);
    back();
    change("users", "", {{"level", 4}});
    openList();
}

TEST_F(EventsJourney, AnEventThatASlowLineHasNotSetUpSaysThatItComes) {
    server.delayNextReply("LiveOpsResetMilestone", 12);
    begin("settled");
    openList();
    look("it comes");
    auto comes = [] { return Scene::current().find("ChickletEventRoomCard1/spinner") != nullptr; };
    EXPECT_TRUE(comes());
    waitFor([] { return event()->isReady(); });
    EXPECT_FALSE(comes());
}

// On a week's last day the next event takes turns with it.
TEST_F(EventsJourney, ATapCountsWhileTheStripTurns) {
    constexpr double aTurn = 6.5;
    begin("settled");
    awaitEvent();
    restart(event()->endTime() - now() - hour);
    Object* strip = Scene::current().find("events/items");
    Vec2 middle = strip->toWorld(strip->rect().centre());
    robot.finger(1, Touch::Phase::Began, middle);
    run(aTurn);
    robot.finger(1, Touch::Phase::Ended, middle);
    EXPECT_TRUE(waitFor([] { return !all<ModalLimitedEvents>().empty(); }));
}

TEST_F(EventsJourney, OneWeekGivesWayToTheNextWhileTheListIsOpen) {
    begin("settled");
    awaitEvent();
    Text old = event()->title();
    restart(event()->endTime() - now() - 25);
    awaitEvent();
    Text next = LiveOps::FindItemByContentId(event()->series() + 1)->title();
    auto featured = [] {
        for (auto* item : all<ChickletProgressionLobbyFeaturedEvent>())
            if (Object* sash = item->find("sash"); sash->anchoredPosition().x == 0)
                return sash->getBelow<Label>()->text();
        return Text();
    };
    EXPECT_EQ(featured(), next);
    look("strip");
    EXPECT_TRUE(Scene::current().find("StatePreview/beginsIn"));
    waitFor([&] { return featured() == old; });

    openList();
    look("list");
    constexpr float narrower = 960;
    PlatformProfile::current().width = narrower;
    run(0.5);
    EXPECT_LT(Scene::current().find("cards/more")->worldRect().endX(), narrower);
    EXPECT_TRUE(all<ChickletEventRoomCardBase>().front()->isPreview());
    tap("ChickletEventRoomCard2/touch");
    waitFor([&] { return dialog<ModalPreGamePremiumMilestone2>(); });
    waitFor([] { return event() && event()->series() == 8 && event()->isReady(); }, 40);
    look("over");
    back();

    // The card that has opened it is gone, and the list answers all the same.
    look("new week");
    EXPECT_EQ(all<ChickletEventRoomCardBase>().size(), 1u);
    tap("ChickletEventRoomCard1/touch");
    waitFor([&] { return !all<ModalPreGamePremiumMilestone2>().empty(); });
}

TEST_F(EventsJourney, TheCarouselTurnsFromTheLeagueToTheClubsAndBack) {
    begin("settled");
    openList();
    tapText("more_events");
    look("more");
    tap("ChickletEventRoomCard2/touch");
    look("league");
    auto shown = [&] { return dialog<ModalEvents1>()->currentPanel()->get<LiveOpsPanel1>()->panelKeyName(); };
    for (auto [arrow, then] : {std::pair("right", "chicklet_clubs_panel"),
                               {"right", "chicklet_league_panel"},
                               {"left", "chicklet_clubs_panel"}}) {
        tap(std::string("arrows/") + arrow);
        dialog<ModalEvents1>()->tapRight();  // while it turns
        run(0.7);
        EXPECT_EQ(shown(), then);
        EXPECT_EQ(all<LiveOpsPanel1>().size(), 1u);
        look(then);
    }
    back();
    tap("ChickletEventRoomCard3/touch");
    waitFor([&] { return dialog<ModalEvents1>(); });
    EXPECT_EQ(shown(), "chicklet_clubs_panel") << "its own card opens it there";
}

TEST_F(EventsJourney, TheClubsCardLeadsWhoHasNoClubToOne) {
    begin({.player = "settled", .rows = R"({"users": {"": {"alliance": 0}}})"});
    openList();
    tapText("more_events");
    tap("ChickletEventRoomCard3/touch");
    tap("StateNotInClub/club");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalAllianceSearch>(); }));
}

TEST_F(EventsJourney, AnAnnouncementLeadsToItsEventWhichThenExplainsItself) {
    begin({.player = "settled",
           .rows = R"({"personal": {"": {"education_20400": 0}},
                       "roll_calls": {"11000": {"type": 11000, "last_seen_time": 2000000000}}})",
           .popUps = true,
           .dailyGift = false});
    waitFor([&] { return dialog<ModalEventAnnouncement>(); });
    look("announced");
    EXPECT_NE(stored("scheduler_data", std::to_string(event()->id()))["has_seen"], Value(1));
    tap("panel/show");
    waitFor([&] { return dialog<ModalEducation1>(); });
    look("explained");
    tap("okay");
    collect();
    EXPECT_EQ(storedAmount(tokens), purse + 100);
    look("there");
    EXPECT_TRUE(dialog<ModalPreGamePremiumMilestone2>());
    back();
    look("back in the lobby", 3);
    EXPECT_FALSE(dialog()) << "one announcement is enough";
}

TEST_F(EventsJourney, TheSamePagesExplainThreeEventsAndNoMore) {
    begin({.player = "settled", .rows = R"({"stats": {"events_explained": {"name": "events_explained", "c": 2}}})"});
    waitFor([] { return event() && event()->isReady(); });
    openList();
    tapItsCard();
    waitFor([&] { return dialog<ModalEducation1>(); });
    run(1);
    EXPECT_EQ(stored("stats", "events_explained")["c"], Value(3));
    restart(week);
    waitFor([] { return event() && event()->isReady(); });
    openEvent();
    run(1);
    restart(hour);
    waitFor([] { return event() && event()->isReady(); });
    EXPECT_TRUE(event()->hasSeen()) << "it stays “New”";
}

TEST_F(EventsJourney, AStripMayLeadStraightToItsEvent) {
    begin("settled");
    awaitEvent();
    auto* strip = all<SharedProgressionLobbyEvents>().at(0);
    ClassInfo::find("SharedProgressionLobbyEvents")->field("_openToEvent")->read(strip, true);
    for (int taps = 0; taps < 2; ++taps) strip->tapFeaturedEvent();
    look("event", 1.5);
    EXPECT_EQ(all<ModalPreGamePremiumMilestone2>().size(), 1u);
    EXPECT_TRUE(all<ModalLimitedEvents>().empty());
}

TEST_F(EventsJourney, ABoosterIsBoughtForAnHour) {
    begin("settled");
    awaitEvent();
    openEvent();
    look("none yet");
    tap("booster/buy");
    look("shop", 1.5);
    tapBuy(125);
    claim();
    EXPECT_EQ(storedAmount(pink), 60 - 15);
    back();
    look("running");
    EXPECT_EQ(textAt("booster/buy/label").substr(0, 3), "59m");
    change("scheduler_data", std::to_string(LiveOps::FindItemByContentId(460)->id()), {{"end_time", now() + minute}});
    run(hour);
    look("run out");
    tap("booster/buy");
    dismiss("boost_event_over");
}

TEST_F(EventsJourney, WithABoosterTileAndRoomCountEachFindTwiceAsItIsPaid) {
    begin("settled");
    awaitEvent();
    openEvent();
    auto onTile = [] {
        return Scene::current().find("light1/StateUnlocked/payout")->getBelow<ChickletMLToken2>()->amount();
    };
    int32_t plain = onTile();
    send("ShopBuy", {{"id", 125}});
    look("doubled", 1.2);
    EXPECT_EQ(onTile(), 2 * plain);

    tapLight(1);
    waitForPlay();
    server.setRow(me(), "_round", "", {{"dealt", now() - minute}});
    int32_t found = 0;
    for (BingoCardCell* cell : Context::Get<BingoInformation>()->allCells())
        if (cell->prize() == Constants::CellPrizes::CardItemId && ++found <= 5)
            cell->requestDaub(BingoCardCell::Reason::PowerUpFree);
    look("room", 8);
    EXPECT_EQ(ModalBingoRoom::current()->sicCurrencyCounter()->count(), 2 * 5);
    Context::Get<BingoEnder>()->finishGame();
    waitFor([] { return postGame(); });
    EXPECT_EQ(storedAmount(finds), 2 * 5);
}

TEST_F(EventsJourney, APaidRowIsWorthAtLeastItsMoneyInTokens) {
    constexpr int editionInTokens = 17'000, firstStep = 300;
    begin("settled");
    int64_t due = purse;
    for (auto [firstTier, secondTier, missing] : {std::tuple(180, 450, 0), {4, 0, editionInTokens - firstStep}}) {
        awaitEvent();
        change("premium_milestone", "7", {{"collector_edition_bought", 1}});
        change("reward_milestones", "13075", {{"last_claim", firstTier}});
        change("reward_milestones", "13076", {{"last_claim", secondTier}});
        restart(week);
        awaitEvent();
        EXPECT_EQ(stored("premium_milestone", "7")["collector_edition_bought"], Value(0));
        EXPECT_EQ(send("SeasonRewardsClaim")["code"] == Value(1), missing > 0);
        EXPECT_EQ(storedAmount(tokens), due += missing);
    }
}

TEST_F(EventsJourney, WhatWasNotClaimedIsHandedOverAfterTheEvent) {
    begin("settled");
    awaitEvent();
    change("currencies", std::to_string(finds), {{"amount", 215}});  // all of the first tier, and a step of the second
    restart(week);
    awaitEvent();
    EXPECT_EQ(send("SeasonRewardsClaim")["code"], Value(1));
    EXPECT_EQ(storedAmount(tokens), purse + 4500 + 200);
    EXPECT_NE(send("SeasonRewardsClaim")["code"], Value(1));
}

TEST_F(EventsJourney, AGameThatWasLeftOpenForDaysHasWhatRunsThen) {
    begin("settled");
    awaitEvent();
    Text old = event()->title();
    server.refuseNext("SchedulerSync");
    double later = now() + 8 * day;  // the lobby stays in front all the time
    server.setTime(later);
    device().catchUp(later);
    run(130);
    look("the lobby, days later");
    awaitEvent();
    EXPECT_FALSE(shows(old)) << "that one is over";
    EXPECT_TRUE(shows(event()->title())) << "it comes into the open lobby";
    openEvent();
    look("the next one");
}

TEST_F(EventsJourney, RewardsOfASingleTrackAreClaimedOnce) {
    pass(week);
    begin("settled");
    openRewards(30);
    look("track");

    server.refuseNext("RewardMilestonesClaim");
    claimAt<ChickletPremiumMilestoneTarget>(1, "base/body/StateReady/claim");
    dismiss();
    EXPECT_EQ(storedAmount(tokens), purse);

    server.loseNextReply("RewardMilestonesClaim");
    claimAt<ChickletPremiumMilestoneTarget>(1, "base/body/StateReady/claim");
    robot.run(0.1);
    auto* cross = Scene::current().find("preGame/close")->get<Button>();
    EXPECT_FALSE(cross->interactable()) << "it says so";
    waitFor([&] { return dialog<ModalItemsReceived>(); }, 20);
    robot.run(0.1);
    EXPECT_TRUE(cross->interactable()) << "it comes back in its colours";
    collect();
    look("two claimed");
    EXPECT_EQ(storedAmount(tokens), purse + 100 + 200);
    EXPECT_TRUE(all<ChickletPremiumMilestoneTarget>()[0]->state<ChickletPremiumMilestoneTarget::StateCollected>());

    tap("tiers/gold");
    look("its end");
    back();
    look("card");
    EXPECT_TRUE(shows("2/9"));

    restart(hour);
    EXPECT_TRUE(waitFor([&] { return textAt("logo/redDot/count") == "!"; })) << "the third waits to be claimed";

    Clock::current().setSecondsPerFrame(1.0 / 40);  // a slow phone
    openRewards(500);
    run(0.5);
    EXPECT_TRUE(Scene::current().find("tiers/gold/StateOn")) << "the row stands at its end";
}

TEST_F(EventsJourney, NeitherPageNorShopSellsABoosterForWhatTwoRoundsWillFind) {
    pass(week);
    begin("settled");
    awaitEvent();
    constexpr int32_t byCandlelight = 1, bySunrise = 5;
    int32_t track = dynamic_cast<RewardMilestonesLiveOperation*>(event())->rewardMilestones()->id();
    auto expectSold = [&](bool sold, int32_t found, int32_t lastRoom) {  // of 960
        server.setRow(me(), "personal", "", {{"last_bingo_room", lastRoom}, {"last_bingo_card_amount", 4}});
        server.setRow(me(), "currencies", "25", {{"amount", found}});
        server.setRow(me(), "reward_milestones", std::to_string(track), {{"last_claim", 0}});
        send("RewardMilestonesClaim", {{"rewardMilestoneType", track}, {"claimTarget", found}});
        openEvent();
        look("event", 1.5);
        EXPECT_EQ(Scene::current().find("booster/buy") != nullptr, sold) << found;
        EXPECT_EQ(send("ShopBuy", {{"id", 125}})["code"] == Value(1), sold) << found;
        back();
        back();
        run(1);
    };
    expectSold(false, 880, bySunrise);
    expectSold(false, 917, byCandlelight);
    expectSold(true, 800, byCandlelight);
}

TEST_F(EventsJourney, WhoHasFoundAllIsSoldNoMoreFindsAndLedToTheStories) {
    pass(week);
    begin("settled");
    openRewards(960);
    EXPECT_FALSE(shows("event_all_found"));
    int32_t track = dynamic_cast<RewardMilestonesLiveOperation*>(event())->rewardMilestones()->id();
    EXPECT_EQ(send("RewardMilestonesClaim", {{"rewardMilestoneType", track}, {"claimTarget", 960}})["code"], Value(1));
    EXPECT_EQ(send("ShopBuy", {{"id", 125}})["code"], Value(0)) << "finds that count twice";
    back();
    run(1);
    tapEventsCard();
    look("all found", 1.5);
    tapText("event_to_the_books");
    waitFor([] { return all<ModalLimitedEvents>().empty(); });
    openEvent();
    tap("rewardsTab");
    look("his rewards", 1);
    tap("playTab");
    tapText("event_play_anyway");
    look("for the fun of it", 1);
    tapLight(1);
    waitForPlay();
    playUntil([] { return postGame(); });
    EXPECT_FALSE(tellsOfFinds()) << "nothing leads on from there";
    playToTheEnd();
    look("after the round", 1);
    tapText("event_to_the_books");
    run(0.2);
    EXPECT_FALSE(all<ModalPreGamePremiumMilestone2>().empty()) << "behind it is only the empty hall";
    waitForLobby();
    arriveAfterRound({.cards = 4, .rows = 5, .prizes = true});
    EXPECT_FALSE(tellsOfFinds());
}

TEST_F(EventsJourney, WhoHasFoundAllIsNotSentAwayFromHisLastReward) {
    pass(week);
    begin("settled");
    awaitEvent();
    change("currencies", std::to_string(finds), {{"amount", 960}, {"all_found", 1}});
    EXPECT_FALSE(Scene::current().find("logo/done"));
    openEvent();
    look("his last reward", 1);
    EXPECT_FALSE(shows("event_to_the_books"));
    claimAt<ChickletPremiumMilestoneTarget>(8, "base/body/StateReady/claim");
    collect();
    tap("playTab");
    look("all found", 1);
    EXPECT_TRUE(shows("event_to_the_books"));
    for (int often = 0; often < 2; ++often) back(), run(0.6);
    look("lobby");
    EXPECT_TRUE(Scene::current().find("logo/done"));
}

TEST_F(EventsJourney, TiersFollowEachOtherAndThePaidRowIsBoughtLate) {
    using Step = ChickletPremiumMilestoneTargetV2;
    begin("settled");
    openRewards(250);
    look("bronze", 1.5);
    claimAt<Step>(8, "free/StateReady/claim");
    collect();
    film("next tier", 2.5, 6);
    waitFor([] { return !all<SharedLiveopProgressPanelV2>()[0]->animationStarted(); });
    look("silver", 1.5);
    EXPECT_EQ(storedAmount(tokens), purse + 4500);
    EXPECT_EQ(stored("premium_milestone", "7")["tiers_completed"].integer(), 1);

    tap("tiers/gold");
    look("gold ahead");
    tap("tiers/silver");
    tap("offer/StatePremiumInactive");
    look("offer");
    tap("buy");
    tapText("practice_purchase_buy");
    waitFor([&] { return dialog<ModalPreGamePremiumMilestone2>(); });
    look("bought", 1.5);
    EXPECT_EQ(textAt("bronze/due/count"), "9") << "what has now been paid for lies behind another tab";

    // One tap also brings what the tier before owes.
    claimAt<Step>(1, "paid/StateReady/claim");
    collect();
    EXPECT_EQ(lastClaim(13071), 240);
    EXPECT_EQ(lastClaim(13076), 240);
    EXPECT_EQ(lastClaim(13075), 180);
    EXPECT_EQ(storedAmount(tokens), purse + 4500 + 600 + 900 + 13'500);
}

TEST_F(EventsJourney, TheLastPrizeComesAgainAndAgain) {
    auto isDue = [] { return Scene::current().find("looping/frame/StateReady") != nullptr; };
    begin("settled");
    awaitEvent();
    change("premium_milestone", "7", {{"tiers_completed", 3}, {"collector_edition_bought", 1}});
    for (auto [track, claimed] :
         {std::pair(13070, 180), {13071, 450}, {13072, 990}, {13075, 180}, {13076, 450}, {13077, 990}})
        change("reward_milestones", std::to_string(track), {{"last_claim", claimed}});
    openRewards(1080);
    tap("looping/frame/StateReady");
    collect();
    EXPECT_EQ(lastClaim(13077), 1070) << "both times at once";
    look("loop");
    EXPECT_FALSE(isDue());
    EXPECT_EQ(storedAmount(tokens), purse + 600);

    change("currencies", std::to_string(finds), {{"amount", 1150}});
    MonoModal::CloseAll();
    for (int visit = 0; visit < 2; ++visit) {
        tapEventsCard();
        tap("rewardsTab");
        run(1.5);
        if (visit == 1) break;
        server.delayNextReply("RewardMilestonesClaim", 6);
        tap("looping/frame/StateReady");
        MonoModal::CloseAll();
    }
    EXPECT_TRUE(isDue());
    collect();
    EXPECT_FALSE(isDue()) << "it came while he was back already";
    EXPECT_TRUE(shows("1,150/1,190"));
}

TEST_F(EventsJourney, ARefusedClaimCanBeTriedAgainAndTheLastTierEndsTheEvent) {
    using Step = ChickletPremiumMilestoneTargetV2;
    begin("settled");
    awaitEvent();
    change("premium_milestone", "7", {{"tiers_completed", 2}});
    openRewards(990);
    run(1.5);
    server.refuseNext("RewardMilestonesClaim");
    claimAt<Step>(8, "free/StateReady/claim");
    collect();  // what the earlier tiers have owed
    dismiss();
    look("refused");
    EXPECT_EQ(storedAmount(tokens), purse + 4500 + 9000);
    EXPECT_EQ(lastClaim(13072), 0);

    claimAt<Step>(8, "free/StateReady/claim");
    collect();
    look("ended", 2);
    EXPECT_EQ(stored("premium_milestone", "7")["tiers_completed"].integer(), 3);
    EXPECT_TRUE(all<ModalPreGamePremiumMilestone2>().empty());
    tapEventsCard();
    tap("rewardsTab");
    look("all done", 1.5);
    SharedProgressManagerV2& tiers = *all<SharedProgressManagerV2>().at(0);
    tiers.updateTierState();
    EXPECT_TRUE(tiers.isEventComplete());
}

TEST_F(EventsJourney, TheDialogMayBeLeftDuringAClaimAndDuringATiersArrival) {
    using Step = ChickletPremiumMilestoneTargetV2;
    begin("settled");
    openRewards(450);
    run(1.5);
    server.delayNextReply("RewardMilestonesClaim", 2);
    claimAt<Step>(8, "free/StateReady/claim");
    MonoModal::CloseAll();
    collect();
    EXPECT_EQ(lastClaim(13070), 180);

    tapEventsCard();
    tap("rewardsTab");
    run(1.5);
    claimAt<Step>(8, "free/StateReady/claim");
    collect();
    run(0.5);
    ASSERT_TRUE(all<SharedLiveopProgressPanelV2>().at(0)->animationStarted());
    Helpers::reloadContext();
    look("left", 4);
    EXPECT_EQ(storedAmount(tokens), purse + 4500 + 9000);
}

TEST_F(EventsJourney, WhoComesBackDuringTheClaimThatEndsATierPlaysOnInTheNext) {
    using Step = ChickletPremiumMilestoneTargetV2;
    begin("settled");
    openRewards(200);
    run(1.5);
    server.delayNextReply("RewardMilestonesClaim", 8);
    claimAt<Step>(8, "free/StateReady/claim");
    MonoModal::CloseAll();
    tapEventsCard();
    tap("rewardsTab");
    run(1);
    collect();
    look("silver", 2);
    EXPECT_EQ(all<SharedProgressManagerV2>().at(0)->getTierTransform(1)->get<MonoStateMachine>()->stateName(),
              "StateSelected");
}

TEST_F(EventsJourney, AClaimThatOutlastsItsEventIsStillHandedOver) {
    begin("settled");
    awaitEvent();
    restart(event()->endTime() - now() - 20);
    openRewards(200);
    run(event()->endTime() - now() - 2);
    server.delayNextReply("RewardMilestonesClaim", 4);
    claimAt<ChickletPremiumMilestoneTargetV2>(8, "free/StateReady/claim");
    collect();
    look("over", 6);
    EXPECT_EQ(storedAmount(tokens), purse + 4500);
}

TEST_F(EventsJourney, ARoundThatPassesSeveralTargetsOpensThemAll) {
    pass(week);
    begin("settled");
    arriveAtTrack(30, 130);
    film("several", 5, 6);
    std::vector<int32_t> open;
    for (auto* item : all<ChickletPremiumMilestoneTarget>())
        if (item->state<ChickletPremiumMilestoneTarget::StateDisplayNonClaim>()) open.push_back(item->target());
    EXPECT_EQ(open, (std::vector{4, 12, 24, 40, 60, 120}));
    waitFor([] { return !trackShows(); });
}

TEST_F(EventsJourney, ARoundMayFinishTheTrack) {
    pass(week);
    begin("settled");
    arriveAtTrack(900, 970);
    film("last", 3.6, 3);
    EXPECT_TRUE(
        all<ChickletPremiumMilestoneTarget>().at(8)->state<ChickletPremiumMilestoneTarget::StateDisplayNonClaim>());
    waitFor([] { return !trackShows(); });
}

TEST_F(EventsJourney, ARoundThatCrossesATierShowsBoth) {
    begin("settled");
    arriveAtTrack(140, 245);
    EXPECT_EQ(textAt("gained"), "x105");
    EXPECT_EQ(textAt("count/need"), std::to_string(144 - 112));
    waitFor([&] { return textAt("count/need") == std::to_string(210 - 180); });
    film("crossing", 3, 3);
    waitFor([&] { return textAt("count/have") == "5/"; });
    EXPECT_EQ(textAt("count/need"), std::to_string(270 - 240));
    waitFor([] { return !trackShows(); });
}

TEST_F(EventsJourney, WhoHasNoCollectorsEditionSeesTheLastBarStayFull) {
    begin("settled");
    arriveAtTrack(980, 1010);
    EXPECT_EQ(textAt("gained"), "x30");
    waitFor([] { return !Reach::objectsAt("final").empty(); });
    look("all found", 0.6);
    EXPECT_EQ(textAt("step/number"), "9");
    EXPECT_EQ(textAt("count/have"), "60/");
}

TEST_F(EventsJourney, ATiersBarsFillOneAfterTheOther) {
    begin("settled");
    RewardMilestonesPtr track = RewardMilestones::GetRewardMilestones(13080);
    auto* area = Helpers::CreateSceneObject("chicklet/chickletProgressArea",
                                            CanvasManager::GetLayer(CanvasManager::Layer::Modal))
                     ->get<ChickletProgressArea>();
    std::vector<ChickletProgressFill*> bars;
    for (size_t place = 0; place < 3; ++place) {
        const TypeRowPtr& target = track->getMilestoneByIndex(place);
        bars.push_back(area->addFill(1, target->getInt("target"), 8));
        bars.back()->init(track->id(), target);
    }
    area->setUpFill(8);
    EXPECT_EQ(bars[1]->fillAmount(), 0.5f);
    EXPECT_FALSE(area->isComplete(8));
    area->animateFill(12);
    look("bars", 1.2);
    EXPECT_TRUE(bars[1]->isFilled());
    EXPECT_FALSE(bars[2]->isFilled());
}

class EventRoundJourney : public EventsJourney, public testing::WithParamInterface<int> {};

TEST_P(EventRoundJourney, WhatARoundFindsMovesTheTrack) {
    pass(GetParam() * week);
    begin("settled");
    TypeSelect::Select("post_games", 2)->set("steps", "[10601,10610]");
    TypeSelect::Select("post_games", 2)->set("told", "[]");
    awaitEvent();
    openEvent();
    playEventRound();
    film("track", 5, 6);
    waitFor([] { return !trackShows(); });
    EXPECT_GT(storedAmount(finds), 0);
    skipToNextRound();
    EXPECT_EQ(server.commands("LiveOpsUpdateInactiveNotif").size(), 1u) << "he is to be reminded of it tomorrow";
    backToLobby();
}

TEST_P(EventRoundJourney, SkipEndsTheTracksShow) {
    pass(GetParam() * week);
    begin("settled");
    arriveAtTrack(0, 150);
    run(1.5);
    tap("buttons/skip");
    waitFor([] { return !trackShows() && postGame()->ended(); }, 2);
    look("next round");
    EXPECT_TRUE(dialog());
}

TEST_P(EventRoundJourney, ItemsWhoseShowWasSkippedAreNotCountedAgain) {
    pass(GetParam() * week);
    begin("settled");
    findInARound(0, 20);
    postGame()->skip();
    skipToNextRound();
    EXPECT_FALSE(PostGameStepPremiumMilestone(*postGame(), {}, {}).isAvailable());
}
INSTANTIATE_TEST_SUITE_P(WeeksLater, EventRoundJourney, testing::Values(0, 1));
}  // namespace
