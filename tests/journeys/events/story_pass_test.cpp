#include <cmath>

#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "bingo/card/bingo_card_cell.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/platform/navigation.hpp"
#include "common/rules/gift_rules.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "features/passes/bingopass/modal_bingo_pass_v2.hpp"
#include "features/passes/bingopass/offers/pass_dialogs.hpp"
#include "features/passes/enchanted/lantern_offers.hpp"
#include "features/passes/enchanted/modal_enchanted_pass_claim.hpp"
#include "features/passes/missions/shared_mission_toast.hpp"
#include "features/passes/missions/shared_missions_single.hpp"
#include "features/store/dialogs/modal_shop_item1.hpp"
#include "features/store/shop/open_shop.hpp"
#include "features/tutorial/education/modal_education1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "sync/local/local_inventory_manager.hpp"
#include "sync/rewards/mission_sync.hpp"
#include "tests/journeys/support/buying_journey.hpp"
#include "tests/journeys/support/sight.hpp"

namespace {
class StoryPassJourney : public BuyingJourney {
protected:
    static constexpr int points = 201;
    static constexpr int64_t firstSeven = 5250, wholeRow = 20'000;  // tokens of the paid row

    // As if it had happened elsewhere, and the device has heard of it.
    void change(const char* rowSet, const std::string& key, const Map& columns) {
        server.setRow(me(), rowSet, key, columns);
        send("EmptyRequest");
        run(0.1);
    }
    void beginWith(int passPoints) {
        begin("settled");
        waitFor([] { return MissionSync::initialized(); });
        run(1);
        change("currencies", "201", {{"type", points}, {"amount", passPoints}});
    }
    void openFirstTime() {
        tap("missionsButton");
        ASSERT_TRUE(waitFor([&] { return dialog<ModalBingoPassLaunchV2>(); }));
        back();
        look("launch");
        tap("passLaunch/stage/continue");
        run(0.5);
    }

    static std::vector<TabulonRowPtr> given(int group) {
        return (*Game::Me())["missions"]->where("active", "=", 1)->where("group", "=", group)->toList();
    }
    static std::string rowOf(const TabulonRowPtr& mission) { return "mission-" + mission->type()->idText().string(); }
    void advance(const TabulonRowPtr& mission, int missing) {
        std::string counter = "mission_" + mission->getString("key").string();
        change("stats", counter,
               {{"name", counter}, {"c", static_cast<int>(mission->getZML("requires")->target()) - missing}});
    }
    void take() {
        waitFor([] { return ModalItemsReceived::Open(); });
        run(2);  // its button slides in
        tap("claimGroup/claim");
        waitFor([] { return !ModalItemsReceived::Open(); });
        run(1);
    }
    // What he has claimed already.
    void receive() {
        waitFor([] { return ModalItemsReceived::Open(); });
        waitFor([] { return !ModalItemsReceived::Open(); });
        run(1);
    }
    int64_t claimOnServer(int track, int target) {
        return send("RewardMilestonesClaim", {{"rewardMilestoneType", track}, {"claimTarget", target}})["code"]
            .integer();
    }
    void pay() {
        tapText("practice_purchase_buy");
        run(1);
    }
};

TEST_F(StoryPassJourney, ARoundFulfilsMissionsWhichToastAfterIt) {
    beginWith(0);
    for (const TabulonRowPtr& mission : given(1)) advance(mission, 1);
    arriveAfterRound({.room = 21, .dialog = "room_paper_sea", .cards = 4, .rows = 3});
    skipToNextRound();
    bool spokenBehind = false;  // by Sidonie
    ASSERT_TRUE(waitFor([&] {
        Object *words = Scene::current().find("playAgain/says"), *done = Scene::current().find("plate/StateComplete");
        Toast* toast = Toast::Showing();
        spokenBehind |= words && toast && words->worldRect().overlaps(toast->object().worldRect());
        return done && done->active();
    }));
    EXPECT_FALSE(spokenBehind);
    look("toast", 0.3);
    waitFor([&] { return !server.commands("ToastsSeen").empty(); });

    Map report = server.commands("BingoGameEnd").at(0);
    EXPECT_EQ(report["daubsB"].text(), "3");
    EXPECT_EQ(stored("stats", "total_daub_column_o")["c"], Value(3));
    EXPECT_EQ(stored("stats", "total_different_stories")["c"], Value(1));
    EXPECT_GE(stored("stats", "total_collect_supplies")["c"].integer(), 2);
}

TEST_F(StoryPassJourney, EachMissionThatIsSwitchedOnMovesWithItsDeed) {
    auto craft = [&](int recipe) { send("CraftingRecipe", {{"craftingRecipeId", recipe}}); };
    auto fillFourCards = [&] {
        constexpr int chest = 2, instantWin = 7;
        for (int kind = 1; kind <= 12; ++kind)
            change("power_ups", std::to_string(kind),
                   {{"type", kind}, {"amount", kind == chest || kind == instantWin ? 1 : 0}});
        change("currencies", "2", {{"type", 2}, {"amount", 2119}});  // a daub short of the next level
        playStory({.story = 3, .light = 3, .cards = 4});
        playUntil([&] { return stored("stats", "total_use_power_ups")["c"] == Value(2); });
        run(2);
        for (BingoCardCell* cell : Context::Get<BingoInformation>()->allCells())
            if (!cell->daubed()) cell->requestDaub(BingoCardCell::Reason::PowerUpFree);
        run(0.5);
        if (auto* ender = Context::Get<BingoEnder>()) ender->finishGame();
        waitFor([] { return postGame(); }, 30);
        send("LevelUp2");
    };
    auto playEventRound = [&] {
        restart();
        arriveAfterRound({.room = 121, .cards = 4, .prizes = true});
    };
    auto restoreStory = [&] {
        change("crafting_recipes", "5300", {{"progress", 960}});
        send("RewardMilestonesClaim", {{"rewardMilestoneType", 5305}, {"claimTarget", 960}});
        for (int recipe : {5302, 5303, 5304, 5305, 5300}) craft(recipe);
    };
    auto furnishRoom = [&] {
        for (int supply = 1; supply <= 30; ++supply)
            server.setRow(me(), "crafting_items", std::to_string(supply), {{"type", supply}, {"amount", 250}});
        for (int room : {1001, 1002, 1003}) {
            CraftingNode node(room);
            for (const CraftingNode& piece : node.childNodes()) craft(piece.nodeId());
            craft(room);
        }
    };
    auto takeGifts = [&] {
        for (int gift : {8, 14400}) send("LoginRewardsGroupClaim2", {{"row_id", gift}, {"item_conversions_auto", 1}});
    };
    auto winBonusGames = [&] {
        const struct {
            int game;
            const char* offer;
            size_t each;  // of these can be won
        } games[] = {{1, "payout", 1}, {2, "payout", 3}, {3, "payout_id", 1}, {8, "typeIds", 1}};
        change("currencies", "4", {{"type", 4}, {"amount", 4}});
        for (auto [game, offer, each] : games) {
            for (int other : {1, 2, 3, 8})
                server.setDefinition("_bonus_games", other, {{"weight", other == game ? 1 : 0}});
            Value offered = Json::read(send("MiniGameStart")[offer].text());
            std::vector<std::string> won;
            for (size_t i = 0; i < offered.ifList()->size(); i += each)
                won.push_back(Convert::text(offered[i]).string());
            send("MiniGameEnd", {{"gameId", game}, {"payoutIds", Strings::join(won, ",")}});
        }
    };
    auto claimMissions = [&] {
        for (const TabulonRowPtr& mission : given(1)) send("MissionsClaim", {{"missionType", mission->getInt("type")}});
    };
    auto turnTheWheel = [&] {
        Value shown = send("DailySpinBegin", {{"wheelId", 1}});
        send("DailySpinPay", {{"payoutId", shown["payout_id"]}});
    };
    auto winTheDay = [&] {
        change("currencies", "11", {{"type", 11}, {"amount", 900'000}});
        send("DailyTournamentScoring");
        pass(day);
        send("DailyTournamentScoring");
        send("MissionsSync");  // as the game does when it notices midnight
    };
    auto finishPuzzle = [&] {
        send("PuzzlesCurrentInfo");
        change("currencies", "15", {{"type", 15}, {"amount", 20}});
        send("PuzzlesMultiConvert", {{"puzzlePieceNum", 20}});
    };
    auto fillClubCard = [&] {
        send("AlliancesJoin", {{"allianceId", 9005}});
        change("currencies", "13", {{"type", 13}, {"amount", 2000}});
        for (const char* command : {"ClubBallBulkCallWithBet", "ClubCardConfirm", "ClubCallBingo"})
            send(command, {{"betAmount", -1}});
    };
    auto giveThings = [&] {
        constexpr int lucia = 900003, plank = 19201;
        send("GiftingSendAmount", {{"giftingType", plank}, {"recipient", lucia}, {"amount", 1}});
        for (TabulonRow& keepsake : (*Game::Me())["club_collection_items"]) {
            TypeRowPtr type = GiftRules::typeOf("club_collection_items", keepsake.getInt("type"), GiftRules::keepsakes);
            send("GiftingSendAmount", {{"giftingType", type->id()}, {"recipient", lucia}, {"amount", 1}});
        }
    };
    const std::pair<std::function<void()>, std::vector<std::string>> deeds[] = {
        {takeGifts, {"daily_rewards", "open_boxes", "collect_supplies"}},
        {fillFourCards,
         {"daub_numbers",
          "call_bingos",
          "play_rounds",
          "play_cards",
          "four_card_rounds",
          "corner_bingos",
          "diagonal_bingos",
          "double_bingo_cards",
          "daub_column_b",
          "daub_column_o",
          "use_power_ups",
          "daub_chests",
          "take_prizes",
          "score_points",
          "no_wrong_daubs",
          "no_missed_numbers",
          "xp",
          "earn_ink",
          "story_rounds",
          "different_stories",
          "bright_rounds",
          "gain_levels",
          "salon_points",
          "find_club_balls",
          "puzzle_pieces",
          "streak_lamps",
          "event_items"}},
        {playEventRound, {"event_rounds"}},
        {winBonusGames, {"bonus_games", "scratch_cards", "find_pairs", "pass_gates", "repeat_potions"}},
        {claimMissions, {"complete_missions", "pass_points"}},
        {restoreStory, {"reach_bookmarks", "finish_chapters", "restore_stories", "pink_tickets"}},
        {furnishRoom, {"craft_decorations", "finish_rooms", "use_fine_supplies"}},
        {turnTheWheel, {"turn_wheel"}},
        {finishPuzzle, {"finish_puzzles"}},
        {fillClubCard, {"call_balls", "club_card_numbers", "finish_club_cards", "win_keepsakes"}},
        {giveThings, {"send_gifts", "gift_supplies", "give_keepsakes"}},
        {winTheDay, {"top_half", "visit_days"}},
    };
    auto progress = [&] {
        send("EmptyRequest");
        std::map<std::string, double> all;
        for (TypeRow& mission : TypeSelect::Select("missions"))
            if (mission.getBool("active") && !mission.hasColumn("deed"))  // else it counts with another one
                all[mission.getString("key").string()] = mission.getZML("requires")->progressHuman();
        return all;
    };

    beginWith(0);
    std::map<std::string, double> unproven = progress();
    for (const auto& [deed, missions] : deeds) {
        std::map<std::string, double> before = progress();
        deed();
        std::map<std::string, double> after = progress();
        for (const std::string& key : missions) {
            EXPECT_GT(after[key], before[key]) << key;
            unproven.erase(key);
        }
    }
    for (const auto& [key, count] : unproven) ADD_FAILURE() << "no deed is known for " << key;
    for (TypeRow& trophy : TypeSelect::Select("achievements"))
        if (trophy.getString("key") != "umbrella_returned")  // for the last story
            EXPECT_GT(trophy.getZML("requires")->progressHuman(), 0) << trophy.getString("key").view();
}

TEST_F(StoryPassJourney, MissionsAreClaimedInTurnAndComeAnewAtMidnight) {
    beginWith(30);
    std::vector<TabulonRowPtr> today = given(1), thisWeek = given(2);
    ASSERT_EQ(today.size(), 3u);
    for (const TabulonRowPtr& mission : today) advance(mission, 0);
    run(9);
    EXPECT_EQ(textAt("missionsButton/waiting/count"), "3");
    look("lobby");
    openFirstTime();
    look("missions");

    server.refuseNext("MissionsClaim");
    tap(rowOf(today[0]) + "/inset");
    dismiss();
    EXPECT_EQ(storedAmount(points), 30);
    server.delayNextReply("MissionsClaim", 1);
    std::string before = textAt("storyPass/tokens");
    for (const TabulonRowPtr& mission : today) tap(rowOf(mission) + "/inset");
    back();
    EXPECT_TRUE(dialog<ModalBingoPassV2>());
    EXPECT_FALSE(Scene::current().find("storyPass/close")->get<Button>()->interactable()) << "it says so";
    EXPECT_EQ(Tweens::current().speed(), 1.5);
    waitFor([] { return Scene::current().find("art"); });
    robot.run(0.3);
    EXPECT_EQ(textAt("storyPass/tokens"), before) << "they rise as they land";
    waitFor([] { return Tweens::current().speed() == 1; }, 20);
    look("claimed", 2);
    EXPECT_EQ(storedAmount(tokens), purse + 3 * 200);
    EXPECT_THAT(textAt(rowOf(thisWeek[0]) + "/inset/StateProgress/time"), testing::EndsWith(" 13h"));
    EXPECT_EQ(textAt("header/count"), "30 / 60");
    EXPECT_EQ(textAt("header/level/number"), "2");

    server.delayNextReply("MissionsSync", 2);
    pass(14 * hour);
    run(1);
    EXPECT_THAT(textAt("resetTimer/time"), testing::EndsWith("…")) << "they are on their way";
    run(3);
    EXPECT_NE(given(1), today);
    EXPECT_EQ(given(2), thisWeek);
    for (const TabulonRowPtr& mission : given(1)) EXPECT_TRUE(Scene::current().find(rowOf(mission)));
    tap("rewardsTab");
    tap("step-1/free");
    take();
    back();
    run(1);
    EXPECT_EQ(textAt("missionsButton/waiting/count"), "");
}

TEST_F(StoryPassJourney, AfterAClaimTheNextOneComesIntoView) {
    beginWith(0);
    TabulonRowPtr first = given(1).front(), last = given(2).back();
    for (const TabulonRowPtr& mission : {first, last}) advance(mission, 0);
    run(9);
    openFirstTime();
    auto inView = [&] {
        Rect row = Scene::current().find(rowOf(last))->worldRect();
        return Scene::current().find("StateGoals/list")->worldRect().common(row).height > 0.9f * row.height;
    };
    EXPECT_FALSE(inView());
    tap(rowOf(first) + "/inset");
    EXPECT_TRUE(waitFor(inView));
    look("the next one");
}

TEST_F(StoryPassJourney, ItsGreetingKeepsNobodyOnASlowLineAndComesOnce) {
    beginWith(0);
    server.delayNextReply("LiveOpsEducationSeen", 20);
    openFirstTime();
    EXPECT_TRUE(dialog<ModalBingoPassV2>());
    back();
    tap("missionsButton");
    run(1);
    EXPECT_TRUE(dialog<ModalBingoPassV2>());
}

TEST_F(StoryPassJourney, OnASlowLineAClaimNeedNotWaitForWhatThePassAsksAsItOpens) {
    beginWith(0);
    TabulonRowPtr mission = given(1).at(0);
    advance(mission, 0);
    openFirstTime();
    back();
    server.setDelay(4);
    tap("missionsButton");
    tap(rowOf(mission) + "/inset");
    EXPECT_TRUE(waitFor([&] { return !server.commands("MissionsClaim").empty(); }, 1));
}

TEST_F(StoryPassJourney, ADeveloperFulfilsAMissionByAButton) {
    begin("dev");
    openFirstTime();
    std::string row = rowOf(given(1).at(0));
    tap(row + "/fulfil");
    run(0.5);
    look("fulfilled");
    tap(row + "/inset");
    run(3);
    EXPECT_EQ(stored("missions", given(1).at(0)->rowKey().string())["claimed"], Value(1));
}

TEST_F(StoryPassJourney, RewardsComeSinglyTogetherAndLateWithThePass) {
    beginWith(7 * 60 + 36);
    openFirstTime();
    tap("rewardsTab");
    look("rewards");
    server.refuseNext("RewardMilestonesClaim");
    tap("step-6/free");
    dismiss();
    EXPECT_TRUE(dialog<ModalBingoPassV2>());
    server.loseNextReply("RewardMilestonesClaim");
    tap("step-6/free");
    waitFor([&] { return dialog<ModalItemsReceived>(); }, 30);
    look("six at once, and what the pass would add", 2.5);
    tap("claimGroup/claim");
    run(1);
    EXPECT_EQ(Scene::current().find("promo/area")->scale().x, 0) << "it does not stay over the page that comes back";
    receive();
    EXPECT_EQ(storedAmount(tokens), purse + 3 * 300);
    for (auto [track, target] : {std::pair{13200, 360}, {13200, 480}, {13210, 60}, {13220, 436}})
        EXPECT_NE(claimOnServer(track, target), 1) << track << " " << target;
    look("six are claimed");

    EXPECT_FALSE(shows("2,000")) << "a step with only its free reward";
    tap("step-7/free");
    tap("promo/area/StatePromo");
    look("offer");
    tap("passOffer/panel/buy");
    pay();
    waitFor([&] { return storedAmount(tokens) == purse + 4 * 300 + firstSeven + vipThanks; });
    run(0.5);
    EXPECT_EQ(textAt("toast/strip/tokens/body/amount"),
              Sight::withoutMarkup(Format::grouped(purse + 3 * 300 + vipThanks)))
        << "both rewards are yet to land";
    waitFor([&] { return dialog<ModalBingoPassV2>(); }, 20);
    look("both rows", 3);
    EXPECT_EQ(storedAmount(tokens), purse + 4 * 300 + firstSeven + vipThanks);

    tap("advance/price");
    look("one step ahead");
    tap("passAdvance/panel/buy");
    look("step eight", 3);
    tap("step-8/paid");
    take();
    EXPECT_EQ(storedAmount(tokens), purse + 4 * 300 + firstSeven + vipThanks - 2000);
    tap("toLast");
    look("the end", 1.5);
    tap("toPresent");
}

TEST_F(StoryPassJourney, ItsLastStepIsSoldWithAllThatItBrings) {
    beginWith(1195);
    change("currencies", "201", {{"pass", 1}});
    openFirstTime();
    tap("rewardsTab");
    tap("advance/price");
    run(1);
    look("the last step");
    Rect button = Scene::current().find("passAdvance/panel/buy")->worldRect();
    std::vector<Object*> rows = Scene::current().find("passAdvance/panel/stack/goods/contents/payout")->liveChildren();
    ASSERT_EQ(rows.size(), 5u);
    EXPECT_FALSE(rows.back()->worldRect().overlaps(button));
    tap("passAdvance/panel/buy");
    tap("step-20/paid");
    take();
    EXPECT_EQ(storedAmount(tokens), purse - 2000 + wholeRow);
}

TEST_F(StoryPassJourney, AStepThatComesAfterHeHasLeftItsOfferIsCountedAndNotOfferedAnyMore) {
    beginWith(436);
    change("currencies", "201", {{"pass", 1}});
    openFirstTime();
    tap("rewardsTab");
    for (bool looksAgain : {false, true}) {
        tap("advance/price");
        run(1);
        server.delayNextReply("ShopBuy", 8);
        robot.tap("passAdvance/panel/buy", 0);
        back();
        run(1);
        if (looksAgain) tap("advance/price");
        run(10);
        look("a step further");
        EXPECT_FALSE(dialog<ModalShopItem1>());
        EXPECT_EQ(textAt("level/number"), looksAgain ? "10" : "9");
    }
}

TEST_F(StoryPassJourney, ItsOfferDoesNotOpenOnTheOneThatHeHasOpened) {
    beginWith(0);
    openFirstTime();
    for (bool second : {false, true}) {
        back();
        run(1);
        tap("missionsButton");
        ASSERT_TRUE(waitFor([&] { return dialog<ModalBingoPassV2>(); }));
        if (second) {
            tap("rewardsTab");
            tap("buyPass");
        }
        run(2);
    }
    EXPECT_EQ(std::ranges::count_if(MonoModal::OpenModals(),
                                    [](auto& open) { return dynamic_cast<ModalShopItem1*>(open.get()) != nullptr; }),
              1);
}

TEST_F(StoryPassJourney, ARewardThatComesOverTheOpenOfferOffersThePassOnceAndOnlyUntilHeHasIt) {
    beginWith(60);
    openFirstTime();
    tap("rewardsTab");
    server.delayNextReply("RewardMilestonesClaim", 5);
    robot.tap("step-1/free", 0);
    tap("buyPass");
    tap("promo/area/StatePromo");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalBingoPassShopPremiumV2>(); }));
    EXPECT_EQ(MonoModal::OpenModals().size(), 2) << "over the pass";

    back();
    change("currencies", "201", {{"amount", 120}});
    server.delayNextReply("RewardMilestonesClaim", 5);
    robot.tap("step-2/free", 0);
    tap("buyPass");
    tap("passOffer/panel/buy");
    pay();
    receive();
    EXPECT_EQ(MonoModal::OpenModals().size(), 1);
    EXPECT_EQ(stored("reward_milestones", "13210")["last_claim"], Value(120)) << "both rows at once";
}

TEST_F(StoryPassJourney, TwoTapsInARowOnWhatOneClaimBringsAreNoFault) {
    beginWith(3 * 60);
    openFirstTime();
    tap("rewardsTab");
    server.delayNextReply("RewardMilestonesClaim", 2);
    for (const char* step : {"step-3/free", "step-1/free"}) tap(step);
    take();
    EXPECT_FALSE(dialog<ModalMessage>());
    EXPECT_EQ(storedAmount(tokens), purse + 2 * 300);
}

TEST_F(StoryPassJourney, ThePrizeAtTheEndRepeatsUntilTheNextSeasonBeginsAnew) {
    beginWith(1200 + 2 * 120 + 5);
    openFirstTime();
    back();
    tap("missionsButton");  // the offer comes with the visit after this one
    run(1);
    back();
    run(1);
    tap("missionsButton");
    waitFor([&] { return dialog<ModalBingoPassShopPremiumV2>(); });
    back();
    tap("rewardsTab");
    tap("buyPass");
    tap("passOffer/panel/buy");
    pay();
    look("all is open", 3);
    tap("step-20/paid");
    take();
    tap("again/frame/StateClaimable");  // both times at once
    take();
    EXPECT_EQ(textAt("again/frame/count"), "5 / 120");
    EXPECT_EQ(storedAmount(tokens), purse + wholeRow + 2 * 300 + vipThanks);

    restart(3 * day + 13 * hour);
    std::vector<TabulonRowPtr> lastWeek = given(2);
    tap("missionsButton");
    run(1);
    pass(hour);
    run(4);
    EXPECT_TRUE(shows(StringLocalized("liveop_ended", {""}).value()));
    tapText("okay");
    openFirstTime();
    tap("rewardsTab");
    look("a new season");
    EXPECT_NE(given(2), lastWeek);
    EXPECT_EQ(storedAmount(points), 0);
    change("currencies", "201", {{"amount", 60}});
    EXPECT_NE(claimOnServer(13210, 60), 1);
    EXPECT_EQ(claimOnServer(13200, 60), 1);

    // The free row of last season was never claimed.
    int64_t before = storedAmount(tokens);
    server.setRow(me(), "users", "", {{"skip_main_queue_pops", 0}});
    restart();
    waitFor([&] { return dialog<ModalItemsReceived>() || (dialog() ? dialog()->close() : void(), false); });
    look("what was left behind", 2);
    EXPECT_TRUE(shows("season_left_behind"));
    take();
    EXPECT_EQ(storedAmount(tokens), before + 10 * 300);
    EXPECT_NE(send("SeasonRewardsClaim")["code"], Value(1));
}

TEST_F(StoryPassJourney, ALookThatCameFromElsewhereMakesWayAsLongAsItsStepIsNotClaimed) {
    beginWith(1200);
    server.setRow(me(), "currencies", "201", {{"pass", 1}});
    int frame = static_cast<int>(stored("currencies", "201")["frame"].integer());
    int look = static_cast<int>(stored("currencies", "201")["look"].integer());
    ASSERT_TRUE(frame > 0 && look > 0);
    EXPECT_EQ(claimOnServer(13210, 60), 1);
    run(1);
    change("customizations", std::to_string(look), {{"type", look}, {"unlocked", 1}});
    EXPECT_EQ(stored("currencies", "201")["frame"], Value(frame)) << "he has it from here";
    int64_t stars = storedAmount(4);
    EXPECT_EQ(claimOnServer(13210, 1200), 1);
    EXPECT_EQ(storedAmount(4), stars + 5);
    EXPECT_EQ(stored("customizations", std::to_string(look))["unlocked"], Value(1));
}

TEST_F(StoryPassJourney, WhatAMissionOwesAtMidnightIsHandedOverTheNextDay) {
    server.setSetting("mission_cleanup", 1);  // takes old missions away first
    beginWith(0);
    for (const TabulonRowPtr& mission : given(1)) advance(mission, 0);
    server.setRow(me(), "users", "", {{"skip_main_queue_pops", 0}});
    restart(day);
    waitFor([&] { return dialog<ModalItemsReceived>() || (dialog() ? dialog()->close() : void(), false); });
    look("left behind", 2);
    take();
    EXPECT_EQ(storedAmount(tokens), purse + 3 * 200);
    EXPECT_EQ(storedAmount(points), 3 * 20);
    EXPECT_EQ(stored("stats", "mission_complete_missions")["c"], Value(3));
}

TEST_F(StoryPassJourney, WhatIsStillBeingClaimedAtMidnightIsHandedOverAtOnce) {
    pass(14 * hour - 50);
    beginWith(0);
    std::vector<TabulonRowPtr> today = given(1);
    for (const TabulonRowPtr& mission : today) advance(mission, 0);
    openFirstTime();
    double midnight = std::ceil(now() / day) * day;
    waitFor([&] { return now() > midnight - 3; }, 60);
    server.delayNextReply("MissionsClaim", 4);
    for (const TabulonRowPtr& mission : today) tap(rowOf(mission) + "/inset");
    send("MissionsSync");  // as the device does by then
    take();
    EXPECT_FALSE(dialog<ModalMessage>()) << "nothing went wrong";
    EXPECT_EQ(storedAmount(tokens), purse + 3 * 200);
}

TEST_F(StoryPassJourney, AScreenSwitchDuringAClaimLosesNothing) {
    beginWith(60);
    std::vector<TabulonRowPtr> today = given(1);
    for (const TabulonRowPtr& mission : today) advance(mission, 0);
    openFirstTime();
    server.delayNextReply("MissionsClaim", 1);
    for (const TabulonRowPtr& mission : today) tap(rowOf(mission) + "/inset");
    EXPECT_EQ(Tweens::current().speed(), 1.5);
    Helpers::reloadContext();
    run(4);
    EXPECT_EQ(Tweens::current().speed(), 1);
    EXPECT_EQ(storedAmount(tokens), purse + 200);

    tap("missionsButton");
    tap("rewardsTab");
    server.delayNextReply("RewardMilestonesClaim", 1);
    tap("step-1/free");
    Helpers::reloadContext();
    take();
    EXPECT_EQ(storedAmount(tokens), purse + 200 + 300);
}

TEST_F(StoryPassJourney, WhoTakesAFreeRewardBeforeThePaidOneHasComeSeesBoth) {
    beginWith(0);
    openFirstTime();
    tap("rewardsTab");
    look("welcome");
    EXPECT_TRUE(Scene::current().find("welcome"));
    tap("goalsTab");
    change("currencies", "201", {{"amount", 60}});
    tap("rewardsTab");
    EXPECT_FALSE(Scene::current().find("welcome")) << "he has reached a step meanwhile";
    tap("step-1/free");
    tap("promo/area/StatePromo");
    tap("passOffer/panel/buy");
    server.delayNextReply("RewardMilestonesClaim", 8);
    pay();
    take();
    take();
    EXPECT_EQ(storedAmount(tokens), purse + 300 + 500 + vipThanks);
}

TEST_F(StoryPassJourney, ItIsLockedBeforeLevelFour) {
    begin();
    tap("missionsButton");
    look("locked", 0.4);
    EXPECT_TRUE(Scene::current().find("missionsButton/why")->active());
    EXPECT_FALSE(dialog());
}

TEST_F(StoryPassJourney, ThePanelClaimsOneMissionAfterTheOther) {
    beginWith(0);
    advance(given(1).back(), 0);
    SharedMissionsSingle* panel = SharedMissionsSingle::Make(1);
    look("panel");
    EXPECT_EQ(panel->currentMission(), given(1).back()->type()) << "what can be claimed comes first";
    for (const TabulonRowPtr& mission : given(1)) advance(mission, 0);
    server.refuseNext("MissionsClaim");
    tap("missionPanel/StateReady");
    dismiss();
    for (int i = 0; i < 3; ++i) tap("missionPanel/StateReady");
    auto showsTooMuch = [] {
        return LocalInventoryManager::Instance()->getLocalDelta("currencies", false, {tokens}) > 0;
    };
    EXPECT_FALSE(robot.waitFor(showsTooMuch, 4)) << "his purse rises too high, and falls back";
    waitFor([&] { return !panel->currentMission(); });
    EXPECT_EQ(storedAmount(points), 60);
    for (int naps = 0; naps < 5; ++naps) pass(3 * hour);  // after a longer one the lobby would be another
    run(1);
    EXPECT_THAT(textAt("missionPanel/StateCooldown"), testing::EndsWith("…")) << "they are on their way";
    EXPECT_TRUE(waitFor([&] { return panel->currentMission() != nullptr; }, 35));
}

TEST_F(StoryPassJourney, ANewPanelKnowsWhatIsBeingClaimed) {
    beginWith(0);
    advance(given(1).front(), 0);
    SharedMissionsSingle* first = SharedMissionsSingle::Make(1);
    server.delayNextReply("MissionsClaim", 3);
    tap("missionPanel/StateReady");
    first->object().destroy();
    SharedMissionsSingle* second = SharedMissionsSingle::Make(1);
    TypeRowPtr claimed = second->currentMission();
    run(1);
    robot.tap("missionPanel/StateReady", 0);
    receive();
    EXPECT_EQ(server.commands("MissionsClaim").size(), 1u);
    EXPECT_NE(second->currentMission(), claimed) << "the next one waits";
}

TEST_F(StoryPassJourney, ThePanelHandsOverWhatItClaimsTooLate) {
    pass(14 * hour - 50);
    beginWith(0);
    for (const TabulonRowPtr& mission : given(1)) advance(mission, 0);
    SharedMissionsSingle::Make(1);
    run(1);
    double midnight = std::ceil(now() / day) * day;
    waitFor([&] { return now() > midnight + 0.5; }, 60);
    server.delayNextReply("MissionsSync", 3);
    Context::Get<MissionSync>()->autoMissionUpdate();
    tap("missionPanel/StateReady");
    take();
    EXPECT_FALSE(dialog<ModalMessage>()) << "nothing went wrong";
    EXPECT_EQ(storedAmount(tokens), purse + 3 * 200);
}

TEST_F(StoryPassJourney, AToastLeadsToThePassAndAStripClaimsByItself) {
    server.setSetting("bingo_pass_toast_interactable", 1);
    beginWith(0);
    std::vector<TabulonRowPtr> today = given(1);
    ASSERT_TRUE(SharedMission::Make(today[0]->getInt("type")));
    advance(today[0], 0);
    waitFor([&] { return storedAmount(points) == 20; });
    run(8);

    advance(today[1], 0);
    look("toast to tap");
    tap("missionToast/collect");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalBingoPassLaunchV2>(); }));
    EXPECT_TRUE(waitFor([&] { return stored("missions", today[1]->rowKey().string())["toast_seen"] == Value(1); }));
    tap("passLaunch/stage/continue");
    tap("info");
    look("how it works", 3);
}

TEST_F(StoryPassJourney, WhatHeHasClaimedBehindAToastIsNotAnnouncedAgain) {
    auto isAnnounced = [] { return dynamic_cast<SharedMissionToast*>(Toast::Showing()) != nullptr; };
    beginWith(0);
    run(8);
    std::vector<TabulonRowPtr> today = given(1);
    advance(today[0], 0);
    ASSERT_TRUE(waitFor(isAnnounced));
    openFirstTime();
    tap(rowOf(today[0]) + "/inset");
    waitFor([&] { return storedAmount(points) == 20; });
    advance(today[1], 0);
    run(3);
    back();
    ASSERT_TRUE(waitFor(isAnnounced)) << "the other one";
    run(4);
    tap("knobs/shop");
    EXPECT_TRUE(waitFor([&] { return stored("missions", today[1]->rowKey().string())["toast_seen"] == Value(1); }, 8));
    back();
    run(3);
    EXPECT_FALSE(isAnnounced()) << "he has had a look at it";
}

TEST_F(StoryPassJourney, OnlyWhoCanStillWinTheSeasonsDauberIsPromisedIt) {
    beginWith(0);
    openFirstTime();
    auto pages = [&] {
        tap("info");
        waitFor([&] { return dialog<ModalEducation1>(); });
        size_t count = dialog<ModalEducation1>() ? dialog<ModalEducation1>()->panelCount() : 0;
        tap("okay");
        run(1);
        return count;
    };
    EXPECT_EQ(pages(), 2u);
    auto dauber = stored("currencies", "201")["look"].integer();
    change("customizations", std::to_string(dauber), {{"type", dauber}, {"unlocked", 1}});
    EXPECT_EQ(pages(), 1u);
}

class LanternPassJourney : public StoryPassJourney {
protected:
    void closePopUps() {
        for (int popUp = 0; popUp < 4; ++popUp) {
            run(1.5);
            if (dialog() && !dialog<ModalEnchantedPassClaim>()) dialog()->close();
        }
    }
    void beginWithPass() {
        begin({.player = "settled", .popUps = true, .dailyGift = false});
        closePopUps();
        tap("knobs/shop");
        tap("StateIdle/activate");
        tap("short/buy");
        pay();
        take();
    }
};

TEST_F(LanternPassJourney, ItPaysAtOnceAndDailyUntilItEnds) {
    begin({.player = "settled", .popUps = true});
    closePopUps();
    ModalEnchantedPassOffer::Make();
    look("offer");
    back();
    run(1);
    EXPECT_TRUE(dialog<ModalEnchantedPassComparison>());
    back();
    tap("knobs/shop");
    look("shop");
    tap("StateIdle/activate");
    look("lengths");
    tap("short/buy");
    pay();
    take();
    int64_t gift = storedAmount(tokens) - purse;
    EXPECT_GE(gift, 1500);
    tap("StateTime/collect");
    server.refuseNext("LoginRewardsGroupClaim2");
    tap("lanternClaim/panel/claim");
    tapText("okay");
    tap("lanternClaim/panel/claim");
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    EXPECT_TRUE(Scene::current().find("lanternClaim/panel/claim")->get<Button>()->interactable())
        << "it leaves in its colours";
    waitFor([] { return !ModalItemsReceived::Open(); });
    EXPECT_EQ(Scene::current().find("lanternClaim")->get<CanvasGroup>()->alpha(), 0) << "it does not light up again";
    run(1);
    look("running");
    EXPECT_EQ(storedAmount(tokens), purse + 2 * gift);

    restart(6 * day);
    closePopUps();
    look("last day");
    EXPECT_EQ(textAt("lanternClaim/panel/day"), StringLocalized("modal_enchanted_pass_days", {7}).value().view());
    EXPECT_TRUE(shows("lantern_renew"));
    server.delayNextReply("LoginRewardsGroupClaim2", 2);
    tap("lanternClaim/panel/claim");
    EXPECT_TRUE(WaitingVeil::isUp()) << "he sees why nothing answers";
    back();
    EXPECT_TRUE(dialog<ModalEnchantedPassClaim>());  // what comes next in the lobby waits for the gift
    waitFor([] { return ModalItemsReceived::Open(); });
    EXPECT_TRUE(shows(Format::grouped(6 * gift))) << "behind its prize, too";
    receive();
    EXPECT_EQ(storedAmount(tokens), purse + 8 * gift) << "with those of the days on which he was away";

    restart(day);
    closePopUps();
    EXPECT_FALSE(dialog());
    Helpers::OpenShop(ShopTab::Sales);
    run(1);
    EXPECT_TRUE(shows("lantern_now"));
}

TEST_F(LanternPassJourney, WhoLeavesTheOfferWhileHePaysIsOfferedNoOther) {
    beginWith(0);
    ModalEnchantedPassOffer::Make();
    run(1);
    server.delayNextReply("IAPProcess2", 4);
    dialog<ModalEnchantedPassOffer>()->tapBuy();
    run(1);
    tapText("practice_purchase_buy");
    back();
    run(1);
    EXPECT_FALSE(dialog());
    take();
    EXPECT_GT(storedAmount(tokens), purse);
}

TEST_F(LanternPassJourney, WhoComesBackWhileItIsOnItsWayIsNotLeftBeforeTheOffer) {
    beginWith(0);
    tap("knobs/shop");
    for (bool alone : {false, true}) {
        alone ? ModalEnchantedPassOffer::Make() : ModalEnchantedPassComparison::Make();
        run(1);
        server.delayNextReply("IAPProcess2", 6);
        if (alone)
            dialog<ModalEnchantedPassOffer>()->tapBuy();
        else
            tap("short/buy");
        pay();
        back();
        run(1);
        alone ? ModalEnchantedPassOffer::Make() : ModalEnchantedPassComparison::Make();
        take();
        EXPECT_EQ(MonoModal::OpenModals().size(), 1) << "the shop";
    }
}

TEST_F(LanternPassJourney, TheLobbyDoesNotBringTheGiftThatHeHasOpenedHimself) {
    beginWithPass();
    server.delayNextReply("WebstoreCheckForPurchase", 8);
    server.forgetCommands();
    restartAndStay(day);
    waitFor([&] { return !server.commands("WebstoreCheckForPurchase").empty(); }, 30);
    tap("knobs/shop");
    tap("StateTime/collect");
    run(12);
    EXPECT_TRUE(dialog<ModalEnchantedPassClaim>());
    EXPECT_EQ(MonoModal::OpenModals().size(), 2) << "over the shop";
}

TEST_F(LanternPassJourney, WhatItShowsIsPaidAlsoWhenItHasJustEnded) {
    for (bool tapsBefore : {false, true}) {  // and the server hears of it after the end
        SCOPED_TRACE(tapsBefore);
        beginWithPass();
        restart(6 * day);
        closePopUps();
        ASSERT_TRUE(dialog<ModalEnchantedPassClaim>());
        int64_t purse = storedAmount(tokens);
        if (tapsBefore) {
            cutConnection();
            tap("lanternClaim/panel/claim");
        }
        pass(day);
        restoreConnection();
        ASSERT_TRUE(dialog<ModalEnchantedPassClaim>());
        if (!tapsBefore) tap("lanternClaim/panel/claim");
        take();
        EXPECT_GT(storedAmount(tokens), purse + 7 * 1500);
    }
}
}  // namespace

// He makes his pass longer with an offer that the lobby brings.
TEST_F(LanternPassJourney, TodaysGiftIsNotOfferedTwice) {
    beginWithPass();
    tap("StateTime/collect");
    tap("lanternClaim/panel/claim");
    receive();
    back();  // out of the shop
    ModalEnchantedPassOffer::Make();
    run(2);
    dialog<ModalEnchantedPassOffer>()->tapBuy();
    run(1);
    pay();
    take();
    EXPECT_FALSE(dialog()) << "with a button that gives nothing";
}

TEST_F(LanternPassJourney, AGiftThatHisOtherDeviceHasFetchedNeedsNoApology) {
    constexpr const char* lantern = "23";
    beginWithPass();
    tap("StateTime/collect");
    server.setRow(me(), "login_reward_groups_2", lantern, {{"next_claim_time", now() + day}});
    tap("lanternClaim/panel/claim");
    look("back in the shop");
    EXPECT_EQ(MonoModal::OpenModals().size(), 1);
}
