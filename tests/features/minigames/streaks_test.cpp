/*
 * Checks which bingo rounds count towards a streak, and what can still be read once the event is
 * over. The fixture gives the player one streak row, number 420, that runs for five seconds and
 * stands at 6. The feature's own requirement is never met, so it stays shut until unlock() writes
 * the flag into the player's row.
 */
#include "features/minigames/streak/bingo_streaks.hpp"
#include "net/pipeline/server_time.hpp"
#include "tests/net/server_test.hpp"

class StreaksTest : public ServerTest {
protected:
    StreaksTest() {
        auto table = [](const char* name, const char* rows) {
            TypeSelect::Singleton().register_(name, TypeTable::make(name, *read(rows).ifMap()));
        };
        // Four reward groups make 4 the highest streak, so the 6 in the player's row is read as 4.
        // The target is three bingos, or two when playing two cards.
        table("bingo_streaks", R"({"1": {"req_ml": "1", "streak_rewards_group": "[1,2,3,4]", "streak_bingo_target": 3,
            "streak_bingo_target_2_cards": 2, "boosts_available": "[1,\"2\",4,5]"}})");
        table("feature_unlocks", R"({"14": {"active": 1, "req_ml": "0"}})");
        Game::Me()->addLocalRowset("feature_unlocks", {"type"});
        Game::Me()->addLocalRowset("bingo_streaks", {"id"});
        Map week{
            {"type", 1}, {"start_time", ServerTime::Now()}, {"end_time", ServerTime::Now() + 5}, {"current_streak", 6}};
        (*Game::Me())["bingo_streaks"]->create(week, 420);
    }
    static void unlock() { (*Game::Me())["feature_unlocks"]->getOrCreate(14)->set("unlocked", 1); }
};

TEST_F(StreaksTest, WhichRoundsCount) {
    using namespace BingoStreaks;
    EXPECT_FALSE(doesGameContributeToStreak(1, 4)) << "it is not open to him yet";
    // The row says 6, but nothing is shown while the feature is shut; the running event is found
    // all the same.
    EXPECT_EQ(getCurrentStreak(), 0);
    EXPECT_EQ(getCurrentlyRunningBingoStreak(), 420);

    unlock();
    // Light 3 is not in boosts_available and so does not count, while 2 does although it is listed
    // as text. A round with one card does not count even with light 1, which is listed. Only two
    // cards lower the target.
    const struct {
        int light, cards;
        bool counts;
        int target;
    } cases[] = {{1, 0, true, 3}, {1, 1, false, 3}, {2, 2, true, 2}, {3, 3, false, 3}, {5, 4, true, 3}};
    for (auto [light, cards, counts, target] : cases) {
        EXPECT_EQ(doesGameContributeToStreak(light, cards), counts) << light << " " << cards;
        EXPECT_EQ(getCurrentStreakBingoTarget(cards), target);
    }
    // The missing 3 is enough for this to be false.
    EXPECT_FALSE(availableOnAllBoosts());
}

TEST_F(StreaksTest, ItsLampsOutlastTheEventButNotTheRow) {
    using namespace BingoStreaks;
    unlock();
    EXPECT_TRUE(maxStreakReached());
    EXPECT_TRUE(hasNotSeenLaunchIntro());
    // One second past the end of the event.
    seconds(6);
    EXPECT_FALSE(checkActiveBingoStreaksEvent() || maxStreakReached() || hasNotSeenLaunchIntro());
    EXPECT_EQ(getStreakEndTime(), -1);
    // The streak is read from the row, which outlives the event, and falls to 0 only when the row
    // set is emptied.
    EXPECT_EQ(getCurrentStreak(), 4);
    (*Game::Me())["bingo_streaks"]->reset();
    EXPECT_EQ(getCurrentStreak(), 0);
}

TEST_F(StreaksTest, TheRoundsFlagIsOnlyClearedWhenItIsSet) {
    // Clearing a flag that is already 0 must not cost a request.
    for (int set : {0, 1}) {
        Game::Me()->personal()->set("bingo_streaks_game_active", set);
        BingoStreaks::resetActiveBingoStreakFlag();
        seconds(1);
        EXPECT_EQ(commands(), set ? "SettingPersonal" : "");
    }
}
