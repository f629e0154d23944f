#include "base/value/convert.hpp"
#include "server/definitions/schedule.hpp"
#include "server/players/prepared_players.hpp"
#include "tests/server/post_test.hpp"

namespace {
struct RoundOnTheServer : PostTest {
    static constexpr int inkOfABingo = 4;

    Value send(const char* command, const Map& parameters = {}, std::string key = {}) {
        Map fields{{"c", command}};
        for (auto& [name, value] : parameters) fields.set(name, Convert::text(value));
        if (command == std::string_view("BingoGameEnd")) Clock::current().advance(120);  // nobody plays quicker
        return post(fields, std::move(key));
    }
    bool takes(const char* command, const Map& parameters = {}) {
        return send(command, parameters)["code"] == Value(1);
    }
    bool begin(int room, int cards) { return takes("BingoGameBegin", {{"bingoRoom", room}, {"cardAmount", cards}}); }
    bool use(int powerUp, int room = 1) {
        return takes("PowerUpsUse", {{"powerupTypeId", powerUp}, {"bingoRoomType", room}});
    }
    double has(const char* rowSet, int key, const char* column = "amount") {
        return told(send("GetMe"), rowSet, std::to_string(key))[column].number();
    }
    void become(const char* prepared) {
        game->definitions().setPreparedPlayer(PreparedPlayers::read(game->definitions(), prepared));
        signIn(prepared);
    }

    static List items(int id, int amount) {
        return {Map{{"id", id}, {"rowSet", "lo_item_generation"}, {"amount", amount}}};
    }
    // Of a round on two cards in room 1, with these changes.
    static Map report(const Map& changes = {}) {
        Map all{{"bingoRoom", 1},
                {"cardAmount", 2},
                {"ballsCalled", 40},
                {"daubs", 30},
                {"daubsMissed", 0},
                {"numBingos", 3},
                {"bingosPerCard", List{2, 1}},
                {"xpBeforeMods", 700},
                {"numXp", 950},
                {"glasses", 1},
                {"itemsCollected", items(1, 7)}};
        for (auto& [name, value] : changes) all.set(name, value);
        return all;
    }
};
}  // namespace

TEST_F(RoundOnTheServer, ChargesAtTheBeginningAndPaysAtTheEndOnce) {
    ASSERT_TRUE(begin(1, 2));
    EXPECT_EQ(tokens(), 2300);
    Value reply = send("BingoGameEnd", report());
    EXPECT_EQ(reply["scoreDelta"], Value(950));
    EXPECT_EQ(reply["player_xp"], Value(240));
    EXPECT_FALSE(takes("BingoGameEnd", report()));
    EXPECT_FALSE(takes("BingoGameReimburse"));
    EXPECT_EQ(has("crafting_recipes", 5100, "progress"), 7 + 3 * inkOfABingo);
    EXPECT_EQ(has("currencies", 2), 240);
    EXPECT_EQ(has("currencies", 100), 9);
}

TEST_F(RoundOnTheServer, CountsForTheDayOfItsEndAlsoWhenTheGameCanOnlyTellOfItOnTheNext) {
    for (int round : {1, 2}) {
        ASSERT_TRUE(begin(1, 2));
        int64_t ended = static_cast<int64_t>(Clock::current().utc()) + 200;
        Clock::current().advance(20 * 3600);
        if (round == 2) {  // its last checkpoint has waited together with a power-up
            Map use{{"c", "PowerUpsUse"}, {"powerupTypeId", "1"}, {"bingoRoomType", "1"}};
            Map checkpoint{{"c", "BingoGameDataLog"}, {"activeGame", "2"}, {"cardItems", "{}"}};
            post({{"c", "Batch"}, {"batches", Json::write(List{use, checkpoint})}}, std::to_string(ended) + "-log");
        }
        EXPECT_EQ(send("BingoGameEnd", report(), std::to_string(ended) + "-end")["code"], Value(1));
        EXPECT_EQ(has("currencies", 11, "last_won"), ended);
    }
}

TEST_F(RoundOnTheServer, FulfilsMissionsOfTheDayOnWhichItBeganAlsoWhenTheNextOnesHaveCome) {
    constexpr int64_t day = 86400;
    give("users", "", R"({"level": 12})");
    Clock::current().advance(static_cast<double>(day - static_cast<int64_t>(Clock::current().utc()) % day - 60));
    send("MissionsSync");
    const int64_t lastSecond = static_cast<int64_t>(Clock::current().utc()) / day * day + day - 1;
    for (bool fulfilled : {true, false}) {
        change("missions", "3", {{"active", fulfilled ? 1 : 0}, {"claimed", 0}, {"expiration_time", lastSecond}});
        change("stats", "mission_play_rounds", {{"c", 2}});
        change("missions", "30", {{"active", 0}, {"claimed", fulfilled ? 0 : 1}, {"expiration_time", lastSecond}});
        change("stats", "mission_collect_supplies", {{"c", 19}});
        ASSERT_TRUE(begin(1, 2));
        Clock::current().advance(70);
        send("MissionsSync");
        ASSERT_TRUE(takes("BingoGameEnd", report()));
        double before = tokens();
        EXPECT_EQ(takes("SeasonRewardsClaim"), fulfilled);
        EXPECT_EQ(tokens(), before + (fulfilled ? tokensIn("missions", "3") + tokensIn("missions", "30") : 0));
    }
}

TEST_F(RoundOnTheServer, PaysInFullAlsoWhenTheDeviceHasSetItsClockBackMeanwhile) {
    ASSERT_TRUE(begin(1, 2));
    std::string anHourAgo = std::to_string(static_cast<int64_t>(Clock::current().utc()) - 3600) + "-end";
    EXPECT_EQ(send("BingoGameEnd", report(), anHourAgo)["player_xp"], Value(240));
}

TEST_F(RoundOnTheServer, TakesItsTimeAlsoWhenTheDeviceSaysThatItHasAskedForItLongAgo) {
    std::string longAgo = std::to_string(static_cast<int64_t>(Clock::current().utc()) + 1);
    Clock::current().advance(600);
    ASSERT_EQ(send("BingoGameBegin", {{"bingoRoom", 1}, {"cardAmount", 2}}, longAgo + "-begin")["code"], Value(1));
    Map end = report({{"c", "BingoGameEnd"}, {"bingosPerCard", "[2,1]"}, {"itemsCollected", "[]"}});
    EXPECT_EQ(post(end)["player_xp"], Value(0));
}

TEST_F(RoundOnTheServer, HasNoLineBeforeACardCanHaveFourDaubs) {
    for (double seconds : {0, 1}) {
        ASSERT_TRUE(begin(1, 4));
        give("_streak_round", "", R"({"streak":1})");  // three daubs on each card without a ball
        Clock::current().advance(seconds);
        double before = has("crafting_recipes", 5100, "progress");
        Map end = report(
            {{"c", "BingoGameEnd"}, {"cardAmount", 4}, {"bingosPerCard", "[1,1,1,0]"}, {"itemsCollected", "[]"}});
        Value reply = post(end);
        EXPECT_EQ(reply["player_xp"].integer() > 0, seconds > 0) << "no card is on the table yet";
        EXPECT_EQ(has("crafting_recipes", 5100, "progress"), before + seconds * 3 * inkOfABingo);
    }
}

TEST_F(RoundOnTheServer, WhatItHasFoundForAnEventThatIsOverIsPaidOnceThoughASecondDeviceIsThereAtItsEnd) {
    constexpr int64_t events = 2;
    become("settled");
    auto event = [&] {
        return Timetable::current(game->definitions(), events, static_cast<int64_t>(Clock::current().utc()));
    };
    Clock::current().advance(event()["end_time"].number() - 60 - Clock::current().utc());
    signIn("settled");
    ASSERT_TRUE(begin(1, 2));
    const Value round = game->store().objects.columns({"user", "2"}, "_round");
    const int64_t ink = round["laid_ink_drops"].integer(), finds = round["laid_event_items"].integer();
    ASSERT_GT(finds, 1);
    double inkBefore = has("crafting_recipes", 5100, "progress");
    Clock::current().advance(55);
    Map found{{"lo_item_generation", Map{{"1", ink}, {"2", finds / 2}}}};
    ASSERT_TRUE(
        takes("BingoGameDataLog", {{"activeGame", round["number"]}, {"daubs", 20}, {"cardItems", Json::write(found)}}));

    Clock::current().advance(10);
    std::string phone = credential;
    signIn("settled");
    const Value next = event(), type = game->definitions().rows("lo_reward_milestones")[Convert::text(next["type_id"])];
    ASSERT_TRUE(
        takes("LiveOpsResetMilestone", {{"schedulerId", next["id"]}, {"rewardMilestoneId", type["reward_milestone"]}}));
    std::swap(credential, phone);
    List items = RoundOnTheServer::items(1, static_cast<int>(ink));
    items.add(RoundOnTheServer::items(2, static_cast<int>(finds))[0]);
    ASSERT_TRUE(takes("BingoGameEnd", report({{"itemsCollected", items}})));
    EXPECT_EQ(has("currencies", 25), 0);
    EXPECT_EQ(has("crafting_recipes", 5100, "progress"),
              inkBefore + static_cast<double>(ink + finds) + 3 * inkOfABingo);
}

TEST_F(RoundOnTheServer, GlassesThatHaveShownNothingAreNotUsedUp) {
    ASSERT_TRUE(begin(1, 2) && takes("BingoGameEnd", report({{"glasses", 0}})));
    EXPECT_EQ(has("currencies", 100), 10);
}

TEST_F(RoundOnTheServer, LightAndDoublePayoutMultiplyWhatTheyShould) {
    become("settled");
    ASSERT_TRUE(begin(4, 2) && use(2, 4) && use(6, 4));
    Value reply = send("BingoGameEnd", report({{"bingoRoom", 4},
                                               {"doublePayout", 1},
                                               {"numChests", 2},
                                               {"clubBalls", 1},
                                               {"itemsCollected", items(2, 3)}}));
    EXPECT_EQ(reply["club_balls"], Value(4 * 2));
    EXPECT_EQ(reply["player_xp"], Value(30 * 8 * 2));
    EXPECT_EQ(reply["item_conversions"]["13"]["items_acquired"].ifList()->size(), 4);
    EXPECT_EQ(has("crafting_recipes", 5100, "progress"), 320 + 4 * (3 + 3 * inkOfABingo));  // he has restored it
    EXPECT_EQ(has("currencies", 25), 4 * 3);

    double purse = tokens();
    ASSERT_TRUE(begin(122, 2));
    ASSERT_TRUE(takes("BingoGameEnd", report({{"bingoRoom", 122}, {"itemsCollected", items(2, 12)}})));
    EXPECT_EQ(tokens(), purse - 600 + 3 * 100);
}

TEST_F(RoundOnTheServer, ABoosterCountsEachFindForAnEventTwiceForAnHourAlsoWhenTheNextBegins) {
    become("settled");
    constexpr int64_t week = 7 * 86400, now = 1'800'000'000;  // an event begins as each week since 1970 does
    Clock::current().advance(week - now % week - 1800);
    std::string halfAnHourAgo = std::to_string(static_cast<int64_t>(Clock::current().utc()) - 1800) + "-key";
    ASSERT_EQ(post({{"c", "ShopBuy"}, {"id", "125"}}, halfAnHourAgo)["code"], Value(1)) << "there was no connection";
    for (int total : {24, 24 + 24, 24 + 24 + 12}) {
        ASSERT_TRUE(begin(121, 2));
        ASSERT_TRUE(takes("BingoGameEnd", report({{"bingoRoom", 121}, {"itemsCollected", items(2, 12)}})));
        EXPECT_EQ(has("currencies", 25), total);
        Clock::current().advance(1800);
    }
    EXPECT_EQ(has("currencies", 204), 0);
}

TEST_F(RoundOnTheServer, RefusesARoundThatIsNotHis) {
    for (auto [room, cards] : {std::pair(1, 0), {1, 5}, {1, -1}, {7, 1}, {2, 1}, {11, 1}, {121, 1}})
        EXPECT_FALSE(begin(room, cards)) << room << " " << cards;
    EXPECT_EQ(tokens(), 2500);
    become("broke");
    EXPECT_FALSE(begin(5, 4));
}

// As from a device that has played on with a power-up that was refused.
TEST_F(RoundOnTheServer, PaysAReportAsFarAsTheRoundCanHaveProducedIt) {
    struct {
        Map told, possible;
    } const reports[] = {{{{"ballsCalled", 41}}, {{"ballsCalled", 40}}},
                         {{{"daubs", 49}}, {{"daubs", 48}}},
                         {{{"daubs", 7}}, {{"daubs", 7}, {"numBingos", 2}, {"bingosPerCard", List{2, 0}}}},
                         {{{"daubs", -1}}, {{"daubs", 0}, {"numXp", 0}, {"itemsCollected", List()}}},
                         {{{"blackouts", 2}}, {{"blackouts", 1}}},
                         {{{"bingosPerCard", List{14, 9}}}, {{"bingosPerCard", List{13, 2}}}},
                         {{{"bingosPerCard", List{1, 1, 1}}}, {{"bingosPerCard", List{1, 1}}}},
                         {{{"numChests", 1}, {"bonusGames", 1}, {"clubBalls", 1}, {"puzzleCount", 1}}, {}},
                         {{{"doublePayout", 1}, {"numXp", 1900}}, {}},
                         {{{"itemsCollected", items(1, 13)}}, {{"itemsCollected", items(1, 12)}}},
                         {{{"itemsCollected", items(2, 1)}}, {{"itemsCollected", List()}}},
                         {{{"itemsCollected", List{Map{{"id", 27}, {"rowSet", "currencies"}, {"amount", 1}}}}},
                          {{"itemsCollected", List()}}},
                         {{{"xpBeforeMods", 100'000}, {"numXp", 100'000}}, {{"xpBeforeMods", 1850}, {"numXp", 2100}}},
                         {{{"daubsMissed", 1}}, {{"daubsMissed", 1}, {"numXp", 700}}}};
    int players = 0;
    auto paid = [&](const Map& changes) {
        signIn(("reader " + std::to_string(++players)).c_str());
        EXPECT_TRUE(begin(1, 2));
        const Value reply = send("BingoGameEnd", report(changes));
        Map all;
        for (const char* name : {"code", "payout", "scoreDelta", "player_xp", "item_conversions"})
            all.set(name, reply[name]);
        return Json::write(all);
    };
    for (auto& [told, possible] : reports) EXPECT_EQ(paid(told), paid(possible)) << Json::write(told);

    ASSERT_TRUE(begin(1, 2));
    EXPECT_FALSE(takes("BingoGameEnd", report({{"bingoRoom", 2}})) ||
                 takes("BingoGameEnd", report({{"cardAmount", 4}})))
        << "that is another round";
}

TEST_F(RoundOnTheServer, MakesGoodWhatWasCutOffOnce) {
    auto checkpoint = [&](int round, int drops) {
        return takes("BingoGameDataLog", {{"activeGame", round},
                                          {"bingosCalled", 1},
                                          {"tournamentPoints", 150},
                                          {"cardItems", Map{{"lo_item_generation", Map{{"1", drops}}}}}});
    };
    ASSERT_TRUE(begin(1, 2) && takes("BingoGuarantee"));
    EXPECT_EQ(send("BingoGuarantee")["code"], Value(-1));
    EXPECT_TRUE(checkpoint(1, 2)) << "which counts for nothing: no ball has come yet";
    Clock::current().advance(4);
    EXPECT_FALSE(checkpoint(2, 1));
    EXPECT_TRUE(checkpoint(1, 2) && checkpoint(1, 3));

    Value next = send("BingoGameBegin", {{"bingoRoom", 1}, {"cardAmount", 1}});
    EXPECT_TRUE(next["pregame_payout"].ifList());
    EXPECT_EQ(has("currencies", 16), 1) << "it has had its bingo";
    EXPECT_EQ(has("currencies", 11), 300);
    EXPECT_EQ(has("crafting_recipes", 5100, "progress"), 3 + 2 * inkOfABingo);

    double purse = tokens();
    EXPECT_THAT(purse, testing::AllOf(testing::Gt(2200), testing::Lt(2400))) << "the drops have cost their share";
    EXPECT_TRUE(takes("BingoGameReimburse"));
    EXPECT_EQ(tokens(), purse + 100);
    EXPECT_FALSE(takes("BingoGameReimburse"));
}

TEST_F(RoundOnTheServer, WhoIsCutOffOrLeavesPaysForWhatHeHasPlayedAndIsPaidForIt) {
    become("rich");
    constexpr int story = 2, event = 122, supplies = 2, usualBalls = 40;
    auto suppliesNow = [&] {
        double sum = 0;
        const Value me = send("GetMe");
        for (const Value& row : *me["ins"].ifList())
            if (row["meta"]["row_set"].text() == "crafting_items") sum += row["data"]["amount"].number();
        return sum;
    };
    auto round = static_cast<int>(told(send("GetMe"), "stats", "games_played")["c"].integer());
    for (int room : {story, event})
        for (int balls : {0, 20, 36})
            for (bool leaves : {false, true}) {
                SCOPED_TRACE(testing::Message() << room << ", " << balls << " balls, " << leaves);
                double share = static_cast<double>(balls) / usualBalls, stake = 1200;
                double purse = tokens(), experience = has("currencies", 2), had = suppliesNow(),
                       petals = has("power_ups", 1);
                double points = has("currencies", 202), glasses = has("currencies", 100);
                ASSERT_TRUE(begin(room, 4) && use(1, room) && use(1, room));
                Clock::current().advance(600);  // in the background
                ASSERT_TRUE(takes("BingoGameDataLog", {{"activeGame", ++round},
                                                       {"ballsCalled", balls},
                                                       {"daubs", balls},
                                                       {"glasses", 1},
                                                       {"cardItems", Map()}}));
                ASSERT_TRUE(takes(leaves ? "BingoGameQuit" : "BingoGameReimburse"));
                ASSERT_FALSE(takes("BingoGameReimburse"));
                EXPECT_EQ(purse - tokens(), stake * share);
                EXPECT_EQ(has("currencies", 2) - experience, balls * 8);
                EXPECT_EQ(suppliesNow() - had, std::floor(supplies * share));
                EXPECT_EQ(has("currencies", 202) - points, std::floor(4 * 2 * share));
                EXPECT_EQ(petals - has("power_ups", 1), std::round(2 * share));
                EXPECT_EQ(glasses - has("currencies", 100), share >= 0.5);
            }
}

TEST_F(RoundOnTheServer, ARoundThatIsCutOffPaysItsDoublingAndItsFullCardsAndCountsItsBingosAndDeeds) {
    become("settled");
    ASSERT_TRUE(begin(4, 2) && use(2, 4) && use(6, 4));
    double ink = has("crafting_recipes", 5100, "progress"), balls = has("currencies", 13),
           points = has("currencies", 11);
    auto counted = [&](const char* deed) { return told(send("GetMe"), "stats", deed)["c"].integer(); };
    int64_t called = counted("total_call_bingos"), daubed = counted("total_daub_column_b");
    Clock::current().advance(600);
    Map checkpoint{{"activeGame", told(send("GetMe"), "stats", "games_played")["c"]},
                   {"ballsCalled", 39},
                   {"daubs", 40},
                   {"bingosCalled", 3},
                   {"tournamentPoints", 100},
                   {"clubBalls", 1},
                   {"blackouts", 1},
                   {"daubsB", 7},
                   {"cardItems", Map()},
                   {"doublePoints", 1},  // of which none lay on the cards
                   {"doublePayout", 1}};
    const Map earlier{{"activeGame", checkpoint["activeGame"]}, {"daubs", 20}, {"daubsB", 3}, {"cardItems", Map()}};
    Map last = checkpoint.copy();  // as he leaves, with the sums of all
    last.set("ofAll", checkpoint);
    for (const Map& report : {checkpoint, earlier, last}) ASSERT_TRUE(takes("BingoGameDataLog", report));
    ASSERT_TRUE(takes("BingoGameReimburse"));
    EXPECT_EQ(has("crafting_recipes", 5100, "progress") - ink, 4 * (3 * inkOfABingo + 25));
    EXPECT_EQ(has("currencies", 13) - balls, 4 * 2);
    EXPECT_EQ(has("currencies", 11) - points, 100 * 2);
    EXPECT_EQ(counted("total_call_bingos") - called, 3 + 1);
    EXPECT_EQ(counted("total_daub_column_b") - daubed, 7);
}

TEST_F(RoundOnTheServer, NobodyDaubsWithoutBallsToHaveHisStakeBack) {
    become("rich");
    auto round = told(send("GetMe"), "stats", "games_played")["c"].integer();
    double purse = tokens();
    ASSERT_TRUE(begin(2, 4));
    Clock::current().advance(30);
    ASSERT_TRUE(takes("BingoGameDataLog",
                      {{"activeGame", round + 1}, {"ballsCalled", 0}, {"daubs", 4 * 24}, {"cardItems", Map()}}));
    ASSERT_TRUE(takes("BingoGameQuit"));
    EXPECT_EQ(purse - tokens(), 1200 * 24 / 40);
}

TEST_F(RoundOnTheServer, NobodyHidesHisTokensFromTheRefillInARound) {
    for (auto [purse, refilled] : {std::pair(1300, 1300), {900, 1200 + 400}}) {
        give("currencies", "27", Json::write(Map{{"type", "27"}, {"amount", purse}}).c_str());
        restart();
        ASSERT_TRUE(begin(1, 4));
        Clock::current().advance(3600);
        signIn("lamp");
        ASSERT_TRUE(takes("CurrencySync") && takes("BingoGameReimburse"));
        EXPECT_EQ(tokens(), refilled);
    }
}

TEST_F(RoundOnTheServer, TheRefillOfARoundIsThereBeforeAnythingElseIsPaid) {
    give("currencies", "27", R"({"type": "27", "amount": 400})");
    restart();
    ASSERT_TRUE(begin(1, 4));
    Clock::current().advance(3600);
    ASSERT_TRUE(takes("LoginRewardsGroupClaim2", {{"row_id", 20}}));
    EXPECT_EQ(tokens(), 1200 + 200);
}

TEST_F(RoundOnTheServer, ExtraDaubsThatNeverHitArePaidBack) {
    become("rich");
    auto round = told(send("GetMe"), "stats", "games_played")["c"].integer();
    for (int told : {20, 24}) {
        double tickets = has("currencies", 14);
        ASSERT_TRUE(begin(3, 4));
        Clock::current().advance(600);
        auto checkpoint = [&](int daubs) {
            return takes("BingoGameDataLog",
                         {{"activeGame", round}, {"ballsCalled", 40}, {"daubs", daubs}, {"cardItems", Map()}});
        };
        ++round;
        ASSERT_TRUE(checkpoint(20) &&
                    takes("BingoGameAdditionalDaubs", {{"bingoRoomTypeId", 3}, {"costFuncValue", 0}}) &&
                    checkpoint(told));
        ASSERT_TRUE(takes("BingoGameReimburse"));
        EXPECT_EQ(tickets - has("currencies", 14), told == 20 ? 0 : 9);
    }
}

TEST_F(RoundOnTheServer, CountsCornersAndSteadyHandsForTheAchievements) {
    auto counted = [&](const char* deed) { return told(send("GetMe"), "stats", deed)["c"].integer(); };
    ASSERT_TRUE(begin(1, 2));
    EXPECT_TRUE(takes("BingoGameEnd", report({{"cornerBingos", 3}, {"wrongDaubs", 0}})));
    EXPECT_TRUE(begin(1, 2) && takes("BingoGameEnd", report({{"wrongDaubs", 1}})));
    EXPECT_EQ(counted("total_corner_bingos"), 2);
    EXPECT_EQ(counted("total_no_wrong_daubs"), 1);
    EXPECT_EQ(counted("total_double_bingo_cards"), 2) << "one in each round";
}

TEST_F(RoundOnTheServer, PowerUpsNeedARoundAStockOrAPriceAndACharge) {
    EXPECT_FALSE(use(1));
    ASSERT_TRUE(begin(1, 1));
    EXPECT_FALSE(use(9));
    Map bought{{"powerupTypeId", 9}, {"bingoRoomType", 1}, {"useInGameCost", 1}};
    EXPECT_TRUE(takes("PowerUpsUse", bought));
    EXPECT_FALSE(takes("PowerUpsUse", bought));  // once in a round
    EXPECT_TRUE(use(1));
    EXPECT_FALSE(use(1));  // one card has no third charge
    EXPECT_EQ(has("currencies", 14), 22);
    EXPECT_EQ(has("power_ups", 1), 9);
}

TEST_F(RoundOnTheServer, ExtraDaubsCostMoreEachTime) {
    auto buy = [&](int room, int level) {
        return takes("BingoGameAdditionalDaubs", {{"bingoRoomTypeId", room}, {"costFuncValue", level}});
    };
    EXPECT_FALSE(takes("BingoAutoPlayToggle", {{"setAutoPlay", 1}}));
    become("rich");
    double tickets = has("currencies", 14);
    ASSERT_TRUE(begin(1, 1));
    EXPECT_FALSE(buy(1, 0));
    ASSERT_TRUE(begin(3, 1));
    EXPECT_TRUE(buy(3, -1) && buy(3, 0));
    EXPECT_FALSE(buy(3, -1) || buy(3, 0));
    EXPECT_TRUE(buy(3, 1) && buy(3, 2));
    EXPECT_FALSE(buy(3, 3));
    EXPECT_EQ(has("currencies", 14), tickets - 9 - 18 - 27);
}

TEST_F(RoundOnTheServer, PowerUpsOfAPayoutAreDrawnAtOnce) {
    ASSERT_TRUE(begin(1, 2));
    ASSERT_TRUE(takes("BingoGameEnd", report({{"daubs", 45}})));
    ASSERT_TRUE(takes("LevelUp2"));
    double all = 0;
    for (int id = 1; id <= 12; ++id) all += has("power_ups", id);
    EXPECT_EQ(all, 30 + 5);
    EXPECT_EQ(has("currencies", 9), 0);
}
