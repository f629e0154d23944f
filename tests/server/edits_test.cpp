#include "server/definitions/short_rule.hpp"
#include "services/practice/practice_receipt.hpp"
#include "tests/server/post_test.hpp"

// The makers change the tables while a player is in the middle of what they describe.
namespace {
struct EditsTest : PostTest {
    static constexpr double day = 86400;

    int64_t claimStep(int target) {
        return code({{"c", "RewardMilestonesClaim"}, {"rewardMilestoneType", "13200"}, {"claimTarget", target}});
    }
    void move(int step, int target) {
        game->definitions().change("reward_milestone_targets", std::to_string(1320000 + step), {{"target", target}});
        Clock::current().advance(2);
    }
};
}  // namespace

TEST_F(EditsTest, AStepThatMovesIsNeitherPaidTwiceNorPassedOver) {
    give("users", "", R"({"level":12})");
    post({{"c", "GetMe"}});
    change("currencies", "201", {{"amount", 100}});
    EXPECT_EQ(claimStep(60), 1);
    move(1, 80);
    EXPECT_NE(claimStep(100), 1) << "it was paid where it stood before";
    move(1, 30);
    move(2, 60);
    EXPECT_EQ(claimStep(60), 1) << "the second stands where the first did";
    EXPECT_NE(claimStep(100), 1);
}

TEST_F(EditsTest, EachDayOfALanternBringsAtLeastWhatItWasBoughtAs) {
    auto buy = [&](const char* transaction) {
        const Text receipt = PracticeReceipt{"12040", transaction}.write();
        EXPECT_EQ(code({{"c", "IAPProcess2"}, {"typeId", "12040"}, {"payload", receipt}, {"distro", "Dev"}}), 1);
    };
    auto pays = [&](const char* rule) {
        game->definitions().change("login_rewards", "21", {{"payout", Json::write(ShortRule::read(rule).value())}});
        Clock::current().advance(day);
        double before = tokens();
        EXPECT_EQ(code({{"c", "LoginRewardsGroupClaim2"}, {"row_id", "21"}}), 1);
        return tokens() - before;
    };
    double sold = tokensIn("login_rewards", "21");
    buy("a week");
    code({{"c", "LoginRewardsGroupClaim2"}, {"row_id", "21"}});
    EXPECT_EQ(pays("currencies/27 += 10"), sold);
    EXPECT_EQ(pays("currencies/27 += 9000"), 9000);
    buy("another, when it was more");
    EXPECT_EQ(pays("currencies/9 += 1"), 9000);
}

TEST_F(EditsTest, ABonusGameWhosePrizeIsGoneKeepsNobodyFromTheNextRound) {
    give("users", "", R"({"level":12})");
    give("_bonus_game", "", R"({"type":3,"won":"[1,99]","offer":"{}","over":0,"waits":0})");
    EXPECT_EQ(code({{"c", "BingoGameBegin"}, {"bingoRoom", "1"}, {"cardAmount", "1"}}), 1);
}

TEST_F(EditsTest, ACodeHoldsThroughItsLastDay) {
    for (const char* id : {"1", "2"}) game->definitions().change("_bonus_codes", id, {{"until", "2027-01-15"}});
    EXPECT_EQ(code({{"c", "BonusCode"}, {"code", "MARIGOLD"}}), 1);
    Clock::current().advance(day);
    EXPECT_EQ(code({{"c", "BonusCode"}, {"code", "TEA"}}), -3);
}

TEST_F(EditsTest, AGiftWhoseNextPartIsGoneGoesOnWithAnother) {
    const Map tray{{"c", "LoginRewardsGroupClaim2"}, {"row_id", "20"}};
    EXPECT_EQ(code(tray), 1);
    change("login_reward_groups_2", "20", {{"next_reward_id", 19}});
    Clock::current().advance(day);
    EXPECT_EQ(code(tray), 1);
}
