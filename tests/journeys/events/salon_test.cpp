#include "base/text/format.hpp"
#include "data/types/type_select.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/boxes/modal_supply_box_open.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/side/modal_node_completed3.hpp"
#include "features/liveops/boards/rows/board_list.hpp"
#include "features/passes/designer/modal_designer_points_progression.hpp"
#include "features/passes/designer/modal_designer_points_targets_info.hpp"
#include "features/passes/designer/shared_designer_points_icon.hpp"
#include "features/passes/salon/designer_pass_items.hpp"
#include "features/passes/salon/modal_shop_designer_pass.hpp"
#include "features/passes/salon/salon_season.hpp"
#include "features/passes/salon/shared_designer_pass.hpp"
#include "lobby/postgame/milestones/modal_post_game_designer_pass_step.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/alerts/alert_manager.hpp"
#include "tests/journeys/support/buying_journey.hpp"

namespace {
class SalonJourney : public BuyingJourney {
protected:
    using Season = ProgressCraftingLiveOperation;
    using Step = ChickletDesignerPassMilestoneTarget;
    using LevelInfo = ModalDesignerPointsTargetsInfo;
    static constexpr double seasonLeft = 11 * day - 10 * hour;  // at the first moment
    static constexpr int salonPoints = 202, stylePoints = 220;
    static constexpr int freeRow = 265, paidRow = 266, levels = 13500;

    template <class T>
    static std::vector<T*> all() {
        return Scene::current().findComponents<T>();
    }
    int64_t lastClaim(int track) { return stored("reward_milestones", std::to_string(track))["last_claim"].integer(); }
    void arrive(const char* player, int currency, int amount) {
        begin(player);
        own(currency, amount);
    }
    // Behind the game's back; it hears of it with the reply.
    void own(int currency, int amount) {
        waitFor([] { return Season::GetActiveLiveOp() && Season::GetActiveLiveOp()->isReady(); });
        server.setRow(me(), "currencies", std::to_string(currency), {{"type", currency}, {"amount", amount}});
        send("SchedulerSetFlag",
             {{"schedulerId", Season::GetActiveLiveOp()->id()}, {"flag", "has_seen"}, {"value", 1}});
    }
    void awaitRooms() {
        waitFor(
            [&] { return dialog<ModalVovudiVevov>() && !ModalVovudiVevov::Open()->animationScreen()->activeSelf(); });
    }
    void openRooms() {
        tap("rooms/enter");
        awaitRooms();
    }
    void openPass() {
        openRooms();
        tap("salonButton");
        run(1.5);
    }
    void claimAt(size_t step, const std::string& row) {
        std::string name = "step" + std::to_string(step);
        all<Step>().at(step - 1)->object().setName(name);
        tap(name + "/" + row + "/StateReady/claim");
    }
    // The rows have Claim buttons of their own. Boxes are opened on the spot.
    void collect() {
        ASSERT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }, 20));
        run(1);
        dialog<ModalItemsReceived>()->tapClaim();
        waitFor([&] { return all<ModalItemsReceived>().empty() || dialog<ModalSupplyBoxOpen>(); });
        if (dialog<ModalSupplyBoxOpen>()) {
            run(5);
            tapText("button_collect");
        }
        waitFor([] { return all<ModalItemsReceived>().empty(); });
        run(0.5);
    }
    // As after a round.
    void expectGain(const char* gain, const char* count, const char* target) {
        using Fill = ModalPostGameDesignerPassStep;
        Fill::Make({}, "modal_postgame_designer_pass");
        waitFor([&] { return shows(gain); });
        waitFor([&] { return shows(count); });
        EXPECT_TRUE(shows(target));
        waitFor([] { return all<Fill>().empty(); });
    }
    static const Boards::Entries& board() { return all<BoardList>().at(0)->entries(); }
    void awaitBoard() {
        waitFor([] { return !all<BoardList>().empty() && !board().all.empty(); });
    }
    static int32_t scoreAt(size_t index) { return Boards::whole(board().all.at(index)["score"]); }
};
}  // namespace

TEST_F(SalonJourney, RewardsAreClaimedOnceAndThePassIsBoughtLate) {
    server.setDefinition("reward_milestone_targets", 26604, {{"payout", R"([
        {"type": "cell", "rowSet": "currencies", "rowKey": "27", "column": "amount", "operator": "+=", "target": 800},
        {"type": "cell", "rowSet": "customizations", "rowKey": "107", "column": "unlocked", "operator": "+=",
         "target": 1}])"}});
    arrive("settled", salonPoints, 130);
    look("lobby");
    EXPECT_EQ(textAt("rooms/dot/count"), "5");  // with the free box
    openRooms();
    look("rooms");
    EXPECT_EQ(textAt("salonButton/dot/count"), "4");
    tap("salonButton");
    look("pass", 1.5);
    EXPECT_TRUE(shows("130/150"));
    tap("salon/help");
    look("how it goes");
    tapText("okay");

    server.refuseNext("RewardMilestonesClaim");
    claimAt(2, "free");
    dismiss();
    EXPECT_EQ(lastClaim(freeRow), 0);
    server.loseNextReply("RewardMilestonesClaim");
    claimAt(2, "free");
    collect();
    EXPECT_EQ(storedAmount(tokens), purse + 200);
    claimAt(3, "free");
    collect();
    EXPECT_EQ(lastClaim(freeRow), 90);
    for (auto [track, target] : {std::pair(freeRow, 90), {freeRow, 150}, {paidRow, 30}})
        EXPECT_NE(send("RewardMilestonesClaim", {{"rewardMilestoneType", track}, {"claimTarget", target}})["code"],
                  Value(1));

    tap("offer/StatePremiumInactive");
    look("shop");
    EXPECT_TRUE(shows(Format::grouped(19'000)));
    tap("bundle/buy");
    tapText("button_cancel");
    run(1);
    tap("bundle/buy");
    tapText("practice_purchase_buy");
    waitFor([] { return all<ModalShopDesignerPass>().empty(); });
    look("bought", 1.5);
    EXPECT_FALSE(shows("buy"));
    EXPECT_EQ(SalonSeason::pointsOfRound(3, 2), 12);
    claimAt(4, "paid");
    collect();
    look("a look from the pass", 2);
    tapText("button_continue");
    look("all claimed");
    EXPECT_EQ(storedAmount(tokens), purse + 2 * 200 + 500 + 750 + 800 + vipThanks);

    back();
    look("rooms again");
    EXPECT_TRUE(dialog<ModalVovudiVevov>());
    EXPECT_EQ(AlertManager::GetAlert("DesignerPass")->count(), 0);
}

TEST_F(SalonJourney, WhoComesBackBeforeTheReplyAndClaimsAgainReadsNoApology) {
    arrive("settled", salonPoints, 130);
    openPass();
    server.delayNextReply("RewardMilestonesClaim", 20);
    claimAt(4, "free");
    run(1);
    for (int leave = 0; leave < 2; ++leave) back(), run(1.5);
    openPass();
    claimAt(4, "free");
    waitFor([] { return !all<ModalItemsReceived>().empty(); }, 30);
    run(2);
    EXPECT_FALSE(shows("mission_claim_fail"));
    EXPECT_EQ(server.commands("RewardMilestonesClaim").size(), 2u);
    EXPECT_EQ(storedAmount(tokens), purse + 400);
}

TEST_F(SalonJourney, WhatIsOnItsWayStillSaysSoWhenHeLooksInAgain) {
    arrive("settled", salonPoints, 130);
    openPass();
    server.delayNextReply("RewardMilestonesClaim", 8);
    claimAt(4, "free");
    EXPECT_TRUE(shows("button_collect")) << "its place is not empty until the drop comes";
    run(1);
    EXPECT_FALSE(shows("button_collect"));
    back();
    tap("salonButton");
    run(1.5);
    look("still on its way");
    EXPECT_FALSE(shows("button_collect"));
    collect();
    EXPECT_EQ(storedAmount(tokens), purse + 400);
}

TEST_F(SalonJourney, BoxesOfThePaidRowAreTokensOnceAllRoomsAreFurnished) {
    begin({.player = "settled", .rows = R"({"event_seasons": {"1": {"type": 1, "has_pass": 1}}})"});
    run(1);
    server.setRow(me(), "crafting_recipes", "1015", {{"type", 1015}, {"crafts", 1}});
    own(salonPoints, 130);
    openPass();
    look("no boxes");
    claimAt(4, "paid");
    collect();
    EXPECT_EQ(storedAmount(tokens), purse + 2 * 200 + 500 + 600 + 750 + 1200);
}

TEST_F(SalonJourney, TheLastPrizeComesAgainAndAgain) {
    arrive("settled", salonPoints, 700);
    SharedDesignerPassProgressManager::cacheCollectedDesignerPoints();
    own(salonPoints, 745);
    expectGain("x45", "25/", "60");
    openPass();
    look("locked", 1);
    tap("offer/StatePremiumInactive");
    look("the pass alone");
    EXPECT_FALSE(shows("offer_salon_bundle"));
    tap("pass/buy");
    tapText("practice_purchase_buy");
    waitFor([] { return all<ModalShopDesignerPass>().empty(); });
    server.refuseNext("RewardMilestonesClaim");  // the free row's; what the other pays is shown all the same
    tap("looping/frame/StateReady");
    collect();
    dismiss();
    EXPECT_EQ(lastClaim(paidRow), 720) << "both times at once";
    claimAt(20, "free");
    collect();
    look("loop");
    EXPECT_TRUE(shows("745/780") && shows("23"));
    EXPECT_FALSE(shows("button_collect"));
    EXPECT_EQ(storedAmount(tokens), purse + 10 * 200 + 16'000 + 2 * 200 + vipThanks);
}

TEST_F(SalonJourney, TheNextPassBeginsWhileItsShopIsOpen) {
    pass(seasonLeft - 50);
    arrive("settled", salonPoints, 70);
    openPass();
    claimAt(1, "free");
    collect();
    int32_t first = SalonSeason::currentPass();
    tap("offer/StatePremiumInactive");
    waitFor([&] { return dialog<ModalShopDesignerPass>(); });
    waitFor([&] { return SalonSeason::currentPass() != first; }, 50);
    waitFor([] { return all<ModalShopDesignerPass>().empty() && !ModalVovudiVevov::Open(); });
    EXPECT_EQ(server.commands("EventSeasonsPassRollover").size(), 1u);
    EXPECT_GT(SalonSeason::passEnd() - ServerTime::Now(), 41 * day);
    EXPECT_EQ(storedAmount(salonPoints), 0);
    EXPECT_EQ(lastClaim(freeRow), 0);

    restart(60);
    own(salonPoints, 40);
    openPass();
    EXPECT_TRUE(shows("40/60"));
    claimAt(1, "free");
    collect();
    EXPECT_EQ(lastClaim(freeRow), 30);
}

TEST_F(SalonJourney, WhatARoundBringsAsThePassEndsIsCountedFromNothing) {
    pass(seasonLeft - 30);
    arrive("settled", salonPoints, 2);
    SharedDesignerPassProgressManager::cacheCollectedDesignerPoints();
    own(salonPoints, 6);
    int64_t end = SalonSeason::passEnd();
    waitFor([=] { return ServerTime::Now() >= end - 3; }, 40);
    cutConnection();  // or the lobby's own posts would bring the next pass first
    waitFor([=] { return ServerTime::Now() >= end; });
    restoreConnection();
    expectGain("x4", "4/", "30");  // the dialog has the pass rolled over
    EXPECT_EQ(server.commands("EventSeasonsPassRollover").size(), 1u);

    server.setRow(me(), "currencies", std::to_string(salonPoints), {{"type", salonPoints}, {"amount", 8}});
    send("TournamentsSync");
    expectGain("x8", "8/", "30");  // the round's own reply has done that
}

TEST_F(SalonJourney, ARoundBringsPointsToThePassAndItsBoards) {
    arrive("settled", salonPoints, 28);
    server.setRow(me(), "event_seasons", "1", {{"has_pass", 1}});
    TypeSelect::Select("post_games", 1)->set("steps", "[10601,13500]");
    TypeSelect::Select("post_games", 1)->set("told", "[]");
    arriveAfterRound({.cards = 4, .rows = 0});
    waitFor([] { return !all<ModalPostGameDesignerPassStep>().empty(); });
    look("gain", 0.5);
    EXPECT_TRUE(shows("x6"));
    waitFor([&] { return shows("4/"); });
    EXPECT_TRUE(shows("30"));
    waitFor([] { return all<ModalPostGameDesignerPassStep>().empty(); });
    skipToNextRound();
    backToLobby();

    openPass();
    server.refuseNext("TournamentsInfo");
    tap("salon/frame/second");
    awaitBoard();
    look("season's leaders");
    int32_t best = scoreAt(0);
    ASSERT_TRUE(board().meIndex);
    EXPECT_EQ(scoreAt(*board().meIndex), 6);
    tap("allTime");
    awaitBoard();
    look("all time");
    EXPECT_GT(scoreAt(0), best);
    tap("salon/frame/first");
    tap("salon/frame/second");
    awaitBoard();
    EXPECT_GT(scoreAt(0), best) << "he looks in again";
    TypeSelect::Select("settings", 1108)->set("value", 100);  // the last rank that follows the leaders
    tap("seasonal");
    awaitBoard();
    EXPECT_FALSE(board().meIndex);

    restart(seasonLeft);
    const Value joins = send("TournamentsSync")["joins"];
    ASSERT_EQ(joins.ifList()->size(), 1u) << "only the board of all time keeps him";
    EXPECT_EQ(joins[0]["score"], Value(6));
}

TEST_F(SalonJourney, ALevelWaitsForItsRoomAndIsCelebrated) {
    arrive("rich", stylePoints, 20);
    openRooms();
    tap("room1");
    waitFor([] { return ModalVovudiVevov::Open()->isStateRoom(); });
    for (int piece : {1101, 1102, 1103, 1104}) send("CraftingRecipe", {{"craftingRecipeId", piece}});
    look("what pieces pay", 5);
    tap("piece5/tags/pays");
    look("recipe", 1.5);
    tap("panel/craft");
    waitFor([&] { return dialog<ModalNodeCompleted3>(); }, 20);
    run(6);
    EXPECT_TRUE(all<LevelInfo>().empty());
    tapText("button_collect");
    waitFor([&] { return dialog<LevelInfo>(); }, 30);
    look("level reached");
    EXPECT_TRUE(shows("style_level_1"));
    tap("take");
    collect();
    awaitRooms();
    EXPECT_EQ(lastClaim(levels), 150);

    tap("levelButton");
    look("levels");
    EXPECT_EQ(textAt("marker/points"), "155");
    tap("level2/medal");
    look("second level");
    tap("right");
    EXPECT_TRUE(shows("style_level_3") && shows("500"));
    back();
    tap("styleLevels/frame/second");
    awaitBoard();
    look("clubs");
    EXPECT_EQ(board().all.size(), 12u);
    int32_t ofHisClub = scoreAt(board().meIndex.value());
    EXPECT_GE(ofHisClub, 135) << "with what the others in the club have";
    tapText("vovudi_vevov_leaderboard_global");
    waitFor([] { return board().all.size() > 12; });
    look("everybody");
    EXPECT_EQ(scoreAt(board().meIndex.value()), 135);
    tap("styleLevels/frame/first");
    tap("styleLevels/frame/second");
    run(3);
    EXPECT_GT(board().all.size(), 12u) << "he looks in again";
    back();
    EXPECT_EQ(send("CraftingRecipe", {{"craftingRecipeId", 1201}})["code"], Value(1));
    run(3);
    tap("levelButton");
    tap("styleLevels/frame/second");
    awaitBoard();
    EXPECT_GT(scoreAt(board().meIndex.value()), ofHisClub) << "with his new piece";
}

TEST_F(SalonJourney, InAWeeksFirstMinuteTheClubsBoardSaysThatItOpensSoon) {
    pass(4 * day - 10 * hour + 5);
    arrive("rich", stylePoints, 140);
    openRooms();
    tap("levelButton");
    tap("styleLevels/frame/second");
    look("opens soon", 2);
    EXPECT_TRUE(shows("contest_opens_soon"));
    tapText("vovudi_vevov_leaderboard_global");
    EXPECT_TRUE(waitFor([] { return board().all.size() > 12; }));
    waitFor([] { return board().all.size() == 12; }, 90);
    look("open");
}

TEST_F(SalonJourney, OutsideTheRoomsTheIconClaimsALevelAndOpensTheLevels) {
    arrive("rich", stylePoints, 140);
    Ref icon = SharedDesignerPointsIcon::Make(*Season::GetActiveLiveOp());
    send("CraftingRecipe", {{"craftingRecipeId", 1101}});
    collect();
    EXPECT_EQ(lastClaim(levels), 150);
    icon->tapPointsIcon();
    waitFor([&] { return dialog<ModalDesignerPointsProgression>(); });
    EXPECT_EQ(textAt("marker/points"), "175");
}

TEST_F(SalonJourney, ARefusedLevelFreezesNothingAndIsClaimedOnItsBar) {
    arrive("rich", stylePoints, 290);
    server.setRow(me(), "reward_milestones", std::to_string(levels), {{"type", levels}, {"last_claim", 150}});
    openRooms();
    server.refuseNext("RewardMilestonesClaim");
    send("CraftingRecipe", {{"craftingRecipeId", 1101}});
    run(2);
    awaitRooms();
    EXPECT_EQ(server.commands("RewardMilestonesClaim").size(), 1u);
    EXPECT_EQ(textAt("levelButton/dot/count"), "1");

    int64_t before = storedAmount(tokens);
    tap("levelButton");
    look("a level waits");
    server.delayNextReply("RewardMilestonesClaim", 3);
    tap("level2/StateClaim/claim");
    EXPECT_FALSE(Scene::current().find("level2/StateClaim/claim")->get<Button>()->interactable()) << "it comes";
    collect();
    EXPECT_EQ(storedAmount(tokens), before + 300);
    EXPECT_FALSE(shows("button_collect"));
    back();
    waitFor([] { return all<SharedDesignerPointsIcon>().at(0)->state<SharedDesignerPointsIcon::StateIdle>(); });
}

TEST_F(SalonJourney, ALevelThatIsLaidByAsHeClaimsItIsHandedOverAtOnce) {
    arrive("rich", stylePoints, 290);
    server.setRow(me(), "reward_milestones", std::to_string(levels), {{"type", levels}, {"last_claim", 150}});
    openRooms();
    server.refuseNext("RewardMilestonesClaim");
    send("CraftingRecipe", {{"craftingRecipeId", 1101}});
    run(2);
    awaitRooms();
    tap("levelButton");
    run(1);
    int64_t before = storedAmount(tokens);
    server.setRow(me(), "reward_milestones", std::to_string(levels), {{"last_claim", 300}});  // by his other device
    server.setRow(me(), "unclaimed_rewards", "1", {{"type", 1}, {"payout", R"([{"type": "cell", "rowSet": "currencies",
        "rowKey": "27", "column": "amount", "operator": "+=", "target": 300}])"}});
    tap("level2/StateClaim/claim");
    collect();
    EXPECT_EQ(storedAmount(tokens), before + 300);
}

TEST_F(SalonJourney, APassThatIsPaidForLateIsNotOfferedAgain) {
    arrive("settled", salonPoints, 130);
    openPass();
    tap("offer/StatePremiumInactive");
    server.delayNextReply("IAPProcess2", 4);
    tap("bundle/buy");
    tapText("practice_purchase_buy");
    back();
    run(1);
    EXPECT_TRUE(all<ModalShopDesignerPass>().empty() && shows("buy"));
    waitFor([&] { return !shows("buy"); });
}
