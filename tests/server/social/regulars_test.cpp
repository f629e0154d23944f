#include "server/regulars/regulars.hpp"

#include <set>

#include "tests/server/post_test.hpp"

namespace {
constexpr int64_t hourLong = 3600, dayLong = 24 * hourLong, aMidnight = 20000 * dayLong;
}

TEST(Regulars, SitOnTheirShelves) {
    EXPECT_FALSE(Regular::find(900000));
    EXPECT_FALSE(Regular::find(900121));
    EXPECT_EQ(Regular::find(900120)->name(), "Last Page First");
    EXPECT_EQ(Regular::find(900120)->club(), 0);
    for (int64_t club = Regulars::firstClub; club <= Regulars::lastClub; ++club)
        EXPECT_EQ(Regulars::membersOf(club).size(), 9u);
    for (int64_t now = aMidnight; now < aMidnight + dayLong; now += hourLong / 2)
        EXPECT_EQ(Regulars::present(now).size() + Regulars::present(now - 1).size(), 20u) << now;
}

TEST(Regulars, ScoreOnlyWhileTheyAreIn) {
    std::set<int64_t> shares;
    for (const Regular& regular : Regular::all()) {
        int64_t usual = 2000 + 300 * (37 * (regular.id() - 900001) % 100), sum = 0;
        for (int64_t from = aMidnight - 5 * hourLong; from < aMidnight + 2 * dayLong; from += hourLong) {
            int64_t points = regular.points(from, from + hourLong);
            ASSERT_EQ(points > 0, regular.present(from)) << regular.name() << " at " << from;
            sum += points;
        }
        EXPECT_EQ(regular.points(aMidnight - 5 * hourLong, aMidnight + 2 * dayLong), sum);
        int64_t ofADay = regular.points(aMidnight, aMidnight + dayLong);
        EXPECT_NEAR(ofADay, usual, usual / 2);
        shares.insert(100 * ofADay / usual);
    }
    EXPECT_GT(shares.size(), 50u) << "each has luck of his own";
}

TEST(Regulars, ALeagueKeepsItsNineteenForAWeek) {
    auto idsOf = [](const std::vector<Scores::Entry>& entries) {
        std::set<int64_t> ids;
        for (auto& entry : entries) ids.insert(entry.id);
        return ids;
    };
    int64_t end = aMidnight + 7 * dayLong;
    auto week = Regulars::leagueRivals(3, aMidnight, end);
    EXPECT_EQ(idsOf(week).size(), 19u);
    EXPECT_EQ(idsOf(week), idsOf(Regulars::leagueRivals(3, aMidnight, aMidnight + hourLong)));
    EXPECT_NE(idsOf(week), idsOf(Regulars::leagueRivals(3, end, end)));
    EXPECT_EQ(week[0].score, Regular::find(week[0].id)->points(aMidnight, end) / 2);
}

TEST_F(PostTest, RegularsAndTheirShelvesAreFetchedLikeAnybody) {
    Value card = post({{"c", "GetPlayerCard"}, {"userId", "900031"}});
    std::string seen = std::to_string(Regular::find(900031)->lastSeen(card["time"].integer()));
    EXPECT_EQ(Json::write(told(card, "users")), R"({"name":"Wanda Wool","image":"clients/art/avatar-16.png",)"
                                                R"("level":35,"alliance":9004,"regular":1,"last_request":)" +
                                                    seen + "}");
    EXPECT_EQ(code({{"c", "FetchObject"}, {"type", "user"}, {"id", "900121"}}), 0);
    EXPECT_EQ(code({{"c", "FetchObject"}, {"type", "alliance"}, {"id", "9013"}}), 0);

    // One has given up the chair, and one was promoted.
    const StoredObjects::Name shelf{"alliance", "9004"};
    Store store(database);
    store.objects.save(shelf, {"members", "900032", ""});
    store.objects.save(shelf, {"members", "900033", R"({"userid":"900033","name":"Mole, Shelf 4","rank":2,"last_active":5})"});
    store.objects.save({"alliance", "1"}, {"alliances", "", R"({"name":"Ours","passcode":"1234"})"});

    Value reply = post({{"c", "FetchObject"}, {"type", "alliance"}, {"id", "9004"}});
    EXPECT_EQ(told(reply, "alliances")["name"], Value("Quiet Please"));
    EXPECT_EQ(told(reply, "members", "900031")["rank"], Value(4));
    EXPECT_TRUE(told(reply, "members", "900032").none());
    EXPECT_EQ(told(reply, "members", "900033")["rank"], Value(2));
    EXPECT_EQ(told(reply, "members", "900033")["name"], Value("Thimble")) << "nobody keeps a name of earlier days";
    EXPECT_EQ(told(reply, "members", "900033")["last_active"].integer(),
              Regular::find(900033)->lastSeen(reply["time"].integer()));
    EXPECT_EQ(Json::write(told(post({{"c", "FetchObject"}, {"type", "alliance"}, {"id", "1"}}), "alliances")),
              R"({"name":"Ours"})");
}

TEST_F(PostTest, RegularsBearTheSameNamesEverywhere) {
    Value found = post({{"c", "UserSearch"}, {"query", "one more"}, {"results", "5"}});
    EXPECT_EQ(found["results"][0]["userid"], Value("900095"));
    for (auto& [id, row] : game->definitions().rows("practice_friends"))
        EXPECT_EQ(row["name"], Value(Regular::find(Convert::parseInteger(id).value_or(0))->name()));
}
