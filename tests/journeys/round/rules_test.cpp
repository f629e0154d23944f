#include "base/value/convert.hpp"
#include "bingo/flow/bingo_game_logger.hpp"
#include "bingo/generator/bingo_game_generator.hpp"
#include "bingo/player/bingo_others.hpp"
#include "common/settings/constants_bingo.hpp"
#include "tests/journeys/round/bare_round.hpp"

using testing::ElementsAre;
namespace Prize = Constants::CellPrizes;

namespace {
class RoundRulesJourney : public BareRound {
protected:
    using BingoReason = BingoCard::BingoReason;

    // Bare cards, and no balls.
    void openStill(int room, int cardCount) {
        open(room, cardCount, withoutPrizes);
        the<BingoBallCaller>().pauseBallCalling();
    }
    // Cells as column and row: 12 is the second column's third cell.
    static void daub(std::initializer_list<int> places, size_t onCard = 0) {
        for (int place : places) card(onCard).cell(place / 10, place % 10).requestDaub(Reason::Free);
    }
    static BingoCardCell* holding(int32_t prize, size_t onCard = 0) {
        for (BingoCardCell* cell : card(onCard).allCells())
            if (cell->prize() == prize) return cell;
        return nullptr;
    }
    // Daubs that count as called, on whatever is open.
    void charge(int daubs) {
        Game::Me()->defaultRow()->set("dev", 1);
        Game::Me()->defaultRow()->set("daub_god_mode", 1);
        for (BingoCardCell* cell : the<BingoInformation>().allCells())
            if (daubs > 0 && cell->requestDaub(Reason::Called)) --daubs;
    }
    int64_t sent(const char* parameter) {
        int64_t sum = 0;
        for (const Map& checkpoint : server.commands("BingoGameDataLog"))
            sum += *Convert::integer(checkpoint[parameter]);
        return sum;
    }
};
}  // namespace

// Cards

TEST_F(RoundRulesJourney, TwoLinesAtOnceAreOneClaimAndAFullCardIsAnother) {
    openStill(lamplight, 1);
    std::vector<std::tuple<BingoReason, size_t, int>> claims;
    card().onGotBingo.add([&](BingoCard&, auto& cells, BingoReason reason, const ScoringEvent& scored) {
        claims.emplace_back(reason, cells.size(), scored.points);
    });
    daub({0, 2, 3, 4, 11, 21, 31, 41});
    EXPECT_THAT(card().blockingBingoCells(), ElementsAre(&card().cell(0, 1)));
    daub({1});
    EXPECT_THAT(claims, ElementsAre(std::tuple(BingoReason::Regular, 10, 2 * (100 + 200))));

    for (BingoCardCell* cell : card().allCells()) cell->requestDaub(Reason::Free);
    EXPECT_EQ(card().bingoCount(), 13);
    EXPECT_EQ(claims.back(), std::tuple(BingoReason::Blackout, 19, 2000));
    EXPECT_EQ(the<ScoreKeeping>().bingoTotal(), 14);
    EXPECT_EQ(the<ScoreKeeping>().totalAfterMultipliers(), 2 * (24 * 10 + 1000 + 9 * 500 + 1000 + 250));
}

TEST_F(RoundRulesJourney, EachInstantWinOfACardIsABingo) {
    open(candlelight, 1, withoutPrizes);
    for (int place : {1, 8}) card().allCells()[static_cast<size_t>(place)]->hidePrize(Prize::InstantWinId);
    daub({1, 8});
    EXPECT_EQ(the<ScoreKeeping>().totalBeforeMultipliers(), 2 * 10 + (100 + 100) + (200 + 100));
    EXPECT_THAT(player().bingosCountPerCard(), ElementsAre(2));
    for (BingoCardCell* cell : card().allCells()) cell->requestDaub(Reason::Free);
    EXPECT_THAT(player().bingosCountPerCard(), ElementsAre(13 + 2));
}

TEST_F(RoundRulesJourney, AWrongTapCostsPointsOnlyWhenThereAreAny) {
    openStill(candlelight, 1);
    BingoCardCell& uncalled = card().cell(4, 4);
    ASSERT_EQ(ballsCalled(), 0);
    EXPECT_FALSE(uncalled.requestDaub(Reason::Called));
    EXPECT_EQ(the<ScoreKeeping>().totalPoints(), 0);
    daub({0});
    EXPECT_FALSE(uncalled.requestDaub(Reason::Called));
    EXPECT_EQ(uncalled.daubScoringEvent().message, "-5");
    EXPECT_EQ(the<ScoreKeeping>().totalBeforeMultipliers(), 5);
}

TEST_F(RoundRulesJourney, RelativeRulesPayMoreForLateDaubsAndEarlyBingos) {
    change("bingo_room_scoring", 1, "class", "ScoreRulesRelative");
    setting(22005, 0);
    open(candlelight, 1, withoutPrizes);
    waitForBalls(21);
    daub({20, 21, 23, 24});
    EXPECT_THAT(the<ScoreKeeping>().pointsWithoutBingos(), ElementsAre(std::pair(0, 1 + 2 + 3 + 4)));
    EXPECT_EQ(card().bingoXp(), 800);  // half way from 1200 to 400
}

TEST_F(RoundRulesJourney, PrizesLieWhereTheyCanBeWonAndDoublesAreWonOnce) {
    open(lamplight, 2);
    the<BingoBallCaller>().pauseBallCalling();
    EXPECT_EQ(std::ranges::count(card().allCells(), Prize::CardItemId, &BingoCardCell::prize), 6);
    EXPECT_EQ(card().cell(2, 2).prize(), 0);

    player().hidePrize(Prize::DoublePointsId);
    player().hidePrize(Prize::InstantWinId);
    holding(Prize::BonusPointsId)->requestDaub(Reason::Free);
    EXPECT_EQ(the<ScoreKeeping>().totalPoints(), 2 * 10 + 25);
    holding(Prize::InstantWinId, 1)->requestDaub(Reason::Free);
    EXPECT_THAT(player().bingosCountPerCard(), ElementsAre(0, 1));
    holding(Prize::DoublePointsId)->requestDaub(Reason::Free);
    EXPECT_EQ(holding(Prize::DoublePointsId, 1), nullptr);
    EXPECT_EQ(the<ScoreKeeping>().totalAfterMultipliers(), 2 * the<ScoreKeeping>().totalPerfectDaub());

    CardItemPtr item = holding(Prize::CardItemId)->cardItem();
    item->cell->requestDaub(Reason::Free);
    EXPECT_EQ(item->itemCountOnTap(), 2);

    server.setRow(me(), "_round", "", {{"dealt", now() - minute}, {"laid_double_points", 2}, {"laid_instant_wins", 2}});
    the<BingoEnder>().finishGame();
    ASSERT_TRUE(waitFor([&] { return !server.commands("BingoGameEnd").empty(); }));
    EXPECT_EQ(server.commands("BingoGameEnd")[0]["prizes"], Value("4"));
}

TEST_F(RoundRulesJourney, TheStreakWorksOnCardsThatNobodyHasPlanned) {
    open(candlelight, 1, [](Map& reply) {
        withoutPrizes(reply);
        reply.set("witchHatData", List{Map{{"green_cell", 1}, {"items", List{Map{{"id", 1}}}}}});
    });
    player().streakDaubs();
    player().setWitchHat();
    card().createCollectionItem();
    card().hideWitchHatCollectionItems();
    EXPECT_EQ(card().daubCount(), 1);
    EXPECT_NE(holding(Prize::WitchHatId), nullptr);
    EXPECT_NE(holding(Prize::CollectionItemWitchHat), nullptr);
}

TEST_F(RoundRulesJourney, NoBoughtDaubFallsOnACellTwice) {
    setting(622, "[24,24]");
    openStill(lanternlight, 2);
    daub({0, 1, 2, 3});
    the<ActiveCards>().chooseAdditionalDaubs();
    EXPECT_EQ(the<ActiveCards>().getSelectedDaubs().size(), 44);
    the<ActiveCards>().applyAdditionalDaubs();
    EXPECT_TRUE(the<ActiveCards>().allBingoed());
}

TEST_F(RoundRulesJourney, NoDaubIsSpentOnWhatWasCalledWhileThereIsAnythingElse) {
    open(lanternlight, 1, withoutPrizes);
    waitForBalls(30);
    the<BingoBallCaller>().pauseBallCalling();
    size_t called = the<BingoInformation>().missedCells().size();
    ASSERT_GT(called, 0u);
    for (size_t others = 24 - called; others > 0; --others)
        others % 2 == 0 ? card().freeDaub() : void(card().requestAdditionalDaub()->requestDaub(Reason::Free));
    EXPECT_EQ(the<BingoInformation>().missedCells().size(), called);
}

// Kinds of round

TEST_F(RoundRulesJourney, ARiggedRoundFollowsItsRow) {
    server.setRow(me(), "personal", "", {{"next_rigged_id", 1}});
    open(candlelight, 2);
    EXPECT_EQ(card().cell(1, 1).number(), 17);
    EXPECT_EQ(card().cell(1, 1).prize(), Prize::RiggedItemId);
    EXPECT_EQ(the<BingoBallCaller>().balls()[3].toString(), "G50");
    EXPECT_EQ(the<BingoBallCaller>().balls().back().toString(), "O70");
    card().freeDaub();
    EXPECT_TRUE(card().cell(4, 4).daubed());
    playCarefully();
    waitForTheEnd();
    EXPECT_GE(player().collectedRiggedItems(), 3);
    EXPECT_EQ(stored("personal")["next_rigged_id"], Value(0));
}

TEST_F(RoundRulesJourney, AGradedRoundCallsExactlyItsPlannedCells) {
    setting(600, 1);
    open(candlelight, 4);
    playCarefully(PowerUps::Unused);
    waitForTheEnd();
    for (BingoCard* each : cards()) {
        EXPECT_GE(each->bingoCount(), each->cardData()->bingosTotal());
        for (BingoCardCell* cell : each->allCells())
            EXPECT_EQ(cell->daubed(), cell->isFreeCell() || each->cardData()->daubbed(cell->column(), cell->row()));
    }
}

TEST_F(RoundRulesJourney, GradesFollowBlocksAndBlocksFollowPatterns) {
    setting(600, 1);
    std::vector<int64_t> grades;
    for (int round = 0; round < 13; ++round) {
        ASSERT_EQ(send("BingoGameBegin", {{"bingoRoom", candlelight}, {"cardAmount", 1}})["code"], Value(1));
        grades.push_back(stored("personal")["game_grade_id"].integer());
    }
    EXPECT_THAT(grades, ElementsAre(3, 2, 3, 2, 2, 3, 2, 1, 2, 2, 3, 1, 2));
    EXPECT_EQ(stored("personal")["game_grade_pattern_id"], Value(2));
    EXPECT_EQ(stored("bingo_game_grade_sequence", "1")["grade_patterns_completed"], Value(1));
}

// The caller

TEST_F(RoundRulesJourney, EasyModeHoldsEveryOtherBallWhileThePlayerIsBehind) {
    give("currencies", 47, 1);
    open(candlelight, 4);
    int alerts = 0;
    the<BingoBallCaller>().onEasyModeAlert.add([&] { ++alerts; });
    waitFor([] { return the<BingoInformation>().missedDaubs() > 0; }, 100);
    size_t before = ballsCalled();
    run(6 * 4);
    EXPECT_EQ(ballsCalled() - before, 3);
    EXPECT_EQ(alerts, 3);
    EXPECT_EQ(storedAmount(47), 0);
}

TEST_F(RoundRulesJourney, OnlyTheFirstRoundGoesAtHalfSpeedAndOnlyWhileThePlayerIsBehind) {
    auto ballsInHalfAMinute = [&] {
        size_t before = ballsCalled();
        run(30);
        return ballsCalled() - before;
    };
    auto openAndFallBehind = [&] {
        open(candlelight, 2);
        waitFor([] { return the<BingoInformation>().missedDaubs() > 0; }, 100);
    };
    server.setRow(me(), "stats", "games_played", {{"name", "games_played"}, {"c", 0}});
    openAndFallBehind();
    EXPECT_EQ(ballsInHalfAMinute(), 5);
    the<BingoInformation>().daubMissing();
    playCarefully();
    EXPECT_EQ(ballsInHalfAMinute(), 10);
    waitForTheEnd();

    openAndFallBehind();
    EXPECT_EQ(ballsInHalfAMinute(), 10);
}

TEST_F(RoundRulesJourney, TheTutorialDoesNotWaitForAPowerUpThatHeCannotPay) {
    give("currencies", 48, 1);
    give("currencies", 14, 0);
    givePowerUps(0);
    open(candlelight, 4);
    playCarefully();
    EXPECT_TRUE(waitForTheEnd());
    EXPECT_TRUE(powerUps().powerUpReady());
}

TEST_F(RoundRulesJourney, TheTutorialWaitsForEachDaubAlsoOfACellWithAPrize) {
    give("currencies", 48, 1);
    give("currencies", 16, 1);
    open(candlelight, 1, [](Map&) { the<ActiveCards>().setTutorialActive(); });
    run(30);
    ASSERT_THAT(the<BingoBallCaller>().history(), ElementsAre(CalledBall('G', 50)));
    BingoCardCell& cell = card().cell(3, 3);
    if (!cell.prize()) cell.hidePrize(Prize::ChestId);
    EXPECT_TRUE(cell.requestDaub(Reason::Called));
    run(3);
    EXPECT_EQ(the<BingoBallCaller>().lastCalledBall(), CalledBall('I', 24));
}

// The end

TEST_F(RoundRulesJourney, WhenOpponentsTakeTheLastBingoTheRoundEndsAsSoonAsNothingHoldsIt) {
    server.setRow(me(), "users", "", {{"dev", 1}, {"fast_mode", 1}});  // the room is never empty then
    open(eventRoom, 4);
    BingoEnder& ender = the<BingoEnder>();
    EXPECT_EQ(ender.bingosAllowed(), (4 + the<BingoOthers>().otherPlayerCardCount()) / 3);
    ASSERT_GT(the<BingoOthers>().otherPlayerCount(), 0);
    Action release = ender.pauseGameEnd();
    waitFor([&] { return ender.bingosClaimed() == ender.bingosAllowed(); }, 400);
    daub({0, 1, 2, 3, 4});
    EXPECT_EQ(card().bingoStatus(), BingoCard::BingoStatus::ReadyBingo);
    run(5);
    EXPECT_TRUE(the<BingoState>().playing());
    release();
    EXPECT_TRUE(waitFor([&] { return !ended.none(); }));
}

TEST_F(RoundRulesJourney, ARoomThatCountsBingosAlsoEndsWithItsLastBall) {
    setting(18, 100);
    open(eventRoom, 1);
    waitForTheEnd();
    EXPECT_EQ(ballsCalled(), 75);
}

TEST_F(RoundRulesJourney, CheckpointsComeByThemselvesAndAddUpToTheTallyWhateverHappensMeanwhile) {
    openStill(candlelight, 1);
    daub({0});
    server.delayNextReply("BingoGameDataLog", 5);
    waitFor([&] { return !server.commands("BingoGameDataLog").empty(); }, 30);
    daub({1, 2, 3, 4});
    run(6);
    EXPECT_EQ(sent("tournamentPoints"), 5 * 10 + 100) << "a bingo does not wait for the next";
    EXPECT_EQ(sent("bingosCalled"), 1);
}

// Power-ups

TEST_F(RoundRulesJourney, EachPowerUpIsChargedByTenCalledDaubsAndDoesWhatItsRowSays) {
    struct Case {
        int id, daubs, prize;
    };
    for (auto [id, daubs, prize] : std::vector<Case>{{1, 1, 0},
                                                     {2, 0, 1},
                                                     {3, 2, 0},
                                                     {4, 0, 2},
                                                     {5, 0, 3},
                                                     {6, 0, 4},
                                                     {7, 0, 5},
                                                     {8, 1, 0},
                                                     {9, 2, 0},
                                                     {10, 0, 1},
                                                     {11, 0, 2},
                                                     {12, 0, 5}}) {
        SCOPED_TRACE(id);
        givePowerUps(0);
        give("power_ups", id, 3);
        openStill(candlelight, 2);
        daub({44});
        charge(9);
        EXPECT_FALSE(powerUps().powerUpReady());
        charge(1);
        powerUps().requestUse();
        EXPECT_EQ(player().totalDaubCount(), 11 + 2 * daubs);
        EXPECT_TRUE(!prize || (holding(prize, 0) && holding(prize, 1)));
        run(4);
        EXPECT_EQ(stored("power_ups", std::to_string(id))["amount"].number(), 2);
    }
}

TEST_F(RoundRulesJourney, PowerUpsComeFromAnyGroupOfWeightsKeepTheirLimitAndAreBoughtWhenNoneIsLeft) {
    Map weights{{"4", Map{{"group_id", 2}, {"rarity_id", 1}, {"weight", 1}}},
                {"5", Map{{"group_id", 2}, {"rarity_id", 3}, {"weight", 1}}}};
    TypeSelect::Singleton().append("rarity_drop_weights", weights);
    change("bingo_room_rules", 1, "active_rarity_weight_id", 2);
    change("bingo_room_rules", 1, "active_powerups", List{2, 11});
    givePowerUps(0);
    give("power_ups", 11, 5);
    give("currencies", 14, 1);
    openStill(candlelight, 4);

    std::vector<int> used;
    powerUps().onPowerUpUse.add([&](const TypeRowPtr& row) { used.push_back(row->id()); });
    for (int i = 0; i < 3; ++i) {
        charge(10);
        powerUps().requestUse();
    }
    EXPECT_THAT(used, ElementsAre(11, 2));
    EXPECT_TRUE(powerUps().noInventory() && powerUps().powerUpReady());
    run(10);
    EXPECT_EQ(storedAmount(14), 0);
}

TEST_F(RoundRulesJourney, WhatIsDoubledAlreadyIsNotDrawnAgain) {
    for (auto [id, gotIt] : {std::pair(4, &BingoPlayer::gotDoubleXp), {6, &BingoPlayer::gotDoublePayout}}) {
        givePowerUps(0);
        give("power_ups", id, 3);
        openStill(candlelight, 2);
        charge(10);
        ASSERT_EQ(powerUps().powerUp()->id(), id);
        (player().*gotIt)();
        EXPECT_NE(powerUps().powerUp()->id(), id);
    }
}

TEST_F(RoundRulesJourney, AutomaticUseKeepsTheDaubsThatComeMeanwhile) {
    givePowerUps(9);
    openStill(candlelight, 4);
    powerUps().toggleAutoPowerUp();
    waitFor([] { return powerUps().autoPowerupEnabled(); });
    charge(13);
    powerUps().requestUse();
    EXPECT_FLOAT_EQ(powerUps().progress(), 0.3f);
    charge(7 + 12);
    powerUps().requestUse();
    EXPECT_TRUE(powerUps().powerUpReady() && powerUps().hasBankedPowerup());
}

// Bad rows

TEST_F(RoundRulesJourney, ABadRowCostsALineInTheLogAndNotTheRound) {
    struct Case {
        const char* table;
        int id;
        const char* column;
        Value value;
        const char* words;
        int room = candlelight;
    };
    const Case cases[] = {
        {"settings", 42, "value", 0, "setting 42", eventRoom},
        {"settings", 21, "value", "quick", "setting 21", eventRoom},
        {"settings", 24, "value", "linear", "setting 24", eventRoom},
        {"bingo_room_scoring", 1, "class", "ScoreRulesKind", "ScoreRulesKind"},
        {"bingo_room_scoring", 1, "bingo_values", Map(), "bingo_values"},
        {"bingo_room_rules", 1, "ruleset", "Forever", "ruleset"},
        {"bingo_room_rules", 1, "bingo_ball_amount", 0, "0 balls"},
        {"bingo_room_rules", 1, "daubs_per_powerup", 0, "daubs_per_powerup"},
        {"bingo_room_rules", 1, "active_rarity_weight_id", 9, "rarity_drop_weights"},
        {"bingo_room_groups", 1, "ball_timer_per_card", "set", "ball_timer_per_card"},
        {"bingo_columns", 5, "high", 70, "bingo_columns"},
        {"bingo_rooms_rigged", 1, "card_values", Map{{"0", Map{{"B", Map()}}}}, "fewer than 25"},
        {"bingo_rooms_rigged", 1, "balls_called", Map{{"90", 3}}, "beyond the list"},
        {"bingo_rigged_games", 1, "game_balls_called", 70, "No order of 70 balls"},
        {"bingo_rigged_games", 1, "game_balls_called", 2, "No order of 2 balls"},
    };
    givePowerUps(99);
    for (auto& [table, id, column, value, words, room] : cases) {
        SCOPED_TRACE(words);
        server.setRow(me(), "personal", "", {{"next_rigged_id", table == std::string("bingo_rooms_rigged") ? 1 : 0}});
        setting(591, table == std::string("bingo_rigged_games") ? 1 : 0);
        change("bingo_rigged_games", 1, "round", stored("stats", "games_played")["c"].integer() + 1);
        Value good = *TypeSelect::Select(table, id)->find(column);
        change(table, id, column, value);

        open(room, 4);
        daub({0, 1, 2, 3, 4});
        playCarefully();
        waitForTheEnd();
        EXPECT_THAT(takeErrors(), testing::Contains(testing::HasSubstr(words)));
        change(table, id, column, good);
    }
}
