#include "server/commands/wheel/wheel.hpp"

#include <map>

#include "data/types/type_select.hpp"
#include "server/players/player_world.hpp"
#include "tests/server/post_test.hpp"

namespace {
struct WheelTest : PostTest {
    static constexpr double day = 86400;

    Value show(int wheel) { return post({{"c", "DailySpinBegin"}, {"wheelId", std::to_string(wheel)}}); }
    int64_t pay(const Value& prize, bool film = false) {
        return code({{"c", "DailySpinPay"}, {"payoutId", prize}, {"wasAdView", film ? "1" : "0"}});
    }
    int64_t spin(int wheel, bool film = false) { return pay(show(wheel)["payout_id"], film); }
    void have(const char* set, const char* key, const char* columns) {
        game->store().objects.save({"user", "1"}, {set, key, columns});
    }
};
}  // namespace

TEST_F(WheelTest, HundredThousandDrawsAgreeWithTheListedWeights) {
    constexpr int draws = 100'000;
    PlayerWorld inside(game->definitions(), game->store().objects, 0);
    for (int32_t wheel : {Wheel::Free, Wheel::Golden}) {
        std::map<int32_t, int> drawn;
        for (int i = 0; i < draws; ++i) ++drawn[Wheel::drawPrize(wheel)->id()];
        ASSERT_EQ(drawn.size(), 12);
        for (auto [prize, times] : drawn) {
            double share = TypeSelect::Select("daily_spins", prize)->getFloat("weight") / 100;
            double deviation = std::sqrt(draws * share * (1 - share));
            EXPECT_NEAR(times, draws * share, 4.5 * deviation) << prize;
        }
    }
}

TEST_F(WheelTest, WhatIsDrawnStaysUntilItIsPaidOnce) {
    Value shown = show(1);
    EXPECT_EQ(shown["payout"].ifList()->size(), 12);
    for (int again = 0; again < 20; ++again) EXPECT_EQ(show(1)["payout_id"], shown["payout_id"]);
    for (const Value& other : *shown["payout"].ifList())
        if (other != shown["payout_id"]) EXPECT_NE(pay(other), 1) << "not drawn";
    EXPECT_NE(pay(shown["payout_id"], true), 1) << "he has watched no film";
    EXPECT_EQ(pay(shown["payout_id"]), 1);
    EXPECT_NE(pay(shown["payout_id"]), 1);
    EXPECT_NE(show(1)["code"].integer(), 1) << "until tomorrow";
    EXPECT_NE(show(3)["code"].integer(), 1) << "there is no such wheel";

    ASSERT_EQ(code({{"c", "VideoAdsWatched"}, {"placementId", "8"}}), 1);
    EXPECT_EQ(spin(1, true), 1);
    EXPECT_NE(show(1)["code"].integer(), 1);
    Clock::current().advance(day);
    EXPECT_EQ(spin(1), 1);
}

TEST_F(WheelTest, AGoldenSpinIsTakenWithThePrize) {
    have("currencies", "23", R"({"type":23,"amount":1})");
    have("_drawn_spins", "2", R"({"wheel":2,"prize":21})");
    EXPECT_EQ(show(2)["payout_id"].integer(), 21);
    double before = tokens();
    EXPECT_EQ(pay(21), 1);
    EXPECT_EQ(tokens(), before + 1000);
    EXPECT_NE(spin(2), 1);
    EXPECT_EQ(told(post({{"c", "GetMe"}}), "currencies", "23")["amount"].integer(), 0);
}

TEST_F(WheelTest, OttosGiftIsThereAgainAWeekLaterAlsoForWhoLooksInEarlierThatDay) {
    have("stats", "total_visit_days", R"({"c":7})");
    const Map gift{{"c", "LoginRewardsGroupClaim2"}, {"row_id", "17000"}};
    for (auto [pause, isThere] : {std::pair{0.0, true}, {7 * day - 3600, true}, {6 * day, false}}) {
        Clock::current().advance(pause);
        EXPECT_EQ(code(gift) == 1, isThere);
    }
}

TEST_F(WheelTest, ASpinOverMidnightBelongsToTheOldDay) {
    double untilMidnight = day - std::fmod(1'800'000'000, day);
    Clock::current().advance(untilMidnight - 2);
    Value shown = show(1);
    Clock::current().advance(4);
    EXPECT_EQ(pay(shown["payout_id"]), 1);
    EXPECT_EQ(spin(1), 1);
    EXPECT_NE(spin(1), 1);
    EXPECT_EQ(row("stats", "total_turn_wheel")["c"].integer(), 2) << "for the mission, a spin on each day";

    ASSERT_EQ(code({{"c", "VideoAdsWatched"}, {"placementId", "8"}}), 1);
    shown = show(1);
    Clock::current().advance(day);
    EXPECT_EQ(pay(shown["payout_id"]), 1);
    EXPECT_NE(spin(1), 1) << "the old day's was taken already";
}
