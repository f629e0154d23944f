#include <set>

#include "tests/server/post_test.hpp"

namespace {
struct MissionsTest : PostTest {
    static constexpr double day = 86400;

    void save(const std::string& player, const char* set, const std::string& key, const char* columns) {
        game->store().objects.save({"user", player}, {set, key, columns});
    }
    // The ids of this week's.
    std::set<std::string> asked() {
        constexpr int weekly = 2;
        post({{"c", "MissionsSync"}});
        Value mine = post({{"c", "GetMe"}});
        std::set<std::string> ids;
        for (const auto& [id, mission] : game->definitions().rows("missions"))
            if (mission["group"].integer() == weekly && told(mine, "missions", id.view())["active"] == Value(1))
                ids.insert(id.string());
        return ids;
    }
};
}  // namespace

TEST_F(MissionsTest, AWeekAsksForNothingThatTheLastOneHasAskedForAlthoughAFeatureOpens) {
    std::set<std::string> lastWeek;
    for (int level = 7; level < 10; ++level, Clock::current().advance(7 * day)) {
        save("1", "users", "", Json::write(Map{{"level", level}}).c_str());
        std::set<std::string> now = asked();
        EXPECT_EQ(now.size(), 5u);
        for (const std::string& id : now) EXPECT_FALSE(lastWeek.contains(id)) << id << " at level " << level;
        lastWeek = now;
    }
}

TEST_F(MissionsTest, ANewcomerIsAskedToComeOnFiveMoreDaysOnTuesdayButNotOnWednesday) {
    constexpr const char* comeOnFiveDays = "53";
    Clock::current().advance(4 * day);  // it was Friday
    for (const char* newcomer : {"2", "3"}) {
        signIn(newcomer);
        EXPECT_TRUE(asked().empty());
        for (const auto& [id, mission] : game->definitions().rows("missions"))
            if (id != comeOnFiveDays)
                save(newcomer, "stats", "mission_" + std::string(mission["key"].text()), R"({"given_until": 9})");
        save(newcomer, "users", "", R"({"level": 4})");
        EXPECT_EQ(asked().contains(comeOnFiveDays), newcomer == std::string("2"));
        Clock::current().advance(day);
    }
}

TEST_F(MissionsTest, WhatHeWasNotAskedForPaysNothing) {
    save("1", "users", "", R"({"level": 12})");
    std::set<std::string> his = asked();
    post({{"c", "MissionsCleanUp"}});
    for (const auto& [id, mission] : game->definitions().rows("missions")) {
        if (mission["group"].integer() != 2 || his.contains(id.string())) continue;
        save("1", "stats", "mission_" + std::string(mission["key"].text()), R"({"c": 10000})");
        post({{"c", "ToastsSeen"}, {"toastType", 1}, {"toastId", id}});
        EXPECT_EQ(code({{"c", "MissionsClaim"}, {"missionType", id}}), 0) << mission["key"].text();
    }
}
