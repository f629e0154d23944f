#include "server/regulars/regulars.hpp"

#include <map>
#include <set>

#include "server/chat/small_talk.hpp"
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
        EXPECT_NEAR(static_cast<double>(Regulars::present(now).size()), 10, 2) << now;
}

TEST(Regulars, NoTwoWhoMeetInAClubLookAlike) {
    std::set<std::string> toads;
    for (const Regular& regular : Regular::all())
        if (regular.club() == 0) EXPECT_TRUE(toads.insert(regular.picture()).second) << regular.name();
    for (int64_t club = Regulars::firstClub; club <= Regulars::lastClub; ++club) {
        std::set<std::string> faces;
        for (const Regular& regular : Regulars::membersOf(club))
            EXPECT_TRUE(faces.insert(regular.picture()).second) << regular.name();
    }
}

TEST(Regulars, PlayCallAndCollectOnlyWhileTheyAreIn) {
    std::set<int64_t> shares, callsOfAWeek;
    for (const Regular& regular : Regular::all()) {
        int64_t usual = 2000 + 300 * regular.skill(), sum = 0;
        for (int64_t from = aMidnight - 5 * hourLong; from < aMidnight + 2 * dayLong; from += hourLong) {
            int64_t points = regular.points(from, from + hourLong), in = regular.present(from);
            in += regular.present(from + hourLong);
            if (in != 1) ASSERT_EQ(points > 0, in == 2) << regular.name() << " at " << from;
            sum += points;
        }
        EXPECT_EQ(regular.points(aMidnight - 5 * hourLong, aMidnight + 2 * dayLong), sum);
        int64_t ofADay = regular.points(aMidnight, aMidnight + dayLong);
        EXPECT_NEAR(ofADay, usual, usual / 2);
        shares.insert(100 * ofADay / usual);

        std::vector<Regular::Call> calls = regular.calls(aMidnight, aMidnight + 7 * dayLong);
        callsOfAWeek.insert(std::ssize(calls));
        for (const Regular::Call& call : calls) EXPECT_TRUE(regular.present(call.time));
        EXPECT_TRUE(regular.present(regular.lastCollection(aMidnight)));
    }
    EXPECT_GT(shares.size(), 50u) << "each has luck of his own";
    EXPECT_GT(callsOfAWeek.size(), 10u);
}

TEST(Regulars, ALeagueHasNineteenOtherNeighboursEachWeek) {
    auto idsOf = [](const std::vector<Regular>& regulars) {
        std::set<int64_t> ids;
        for (const Regular& regular : regulars) ids.insert(regular.id());
        return ids;
    };
    auto week = idsOf(Regulars::inLeague(8, 20000));
    EXPECT_EQ(week.size(), 19u);
    EXPECT_EQ(idsOf(Regulars::inLeague(8, 20000)), week);
    EXPECT_NE(idsOf(Regulars::inLeague(8, 20007)), week);
}

TEST_F(PostTest, RegularsAndTheirShelvesAreFetchedLikeAnybody) {
    Value card = post({{"c", "GetPlayerCard"}, {"userId", "900031"}});
    std::string seen = std::to_string(Regular::find(900031)->lastSeen(card["time"].integer()));
    EXPECT_EQ(Json::write(told(card, "users")), R"({"name":"Wanda Wool","image":"clients/art/avatar-03.png",)"
                                                R"("level":37,"alliance":9004,"regular":1,"last_request":)" +
                                                    seen + "}");
    EXPECT_EQ(code({{"c", "FetchObject"}, {"type", "user"}, {"id", "900121"}}), 0);
    EXPECT_EQ(code({{"c", "FetchObject"}, {"type", "alliance"}, {"id", "9013"}}), 0);

    // One has given up the chair, and one was promoted.
    const StoredObjects::Name shelf{"alliance", "9004"};
    Store store(database);
    store.objects.save(shelf, {"members", "900032", ""});
    store.objects.save(shelf,
                       {"members", "900033", R"({"userid":"900033","name":"Mole, Shelf 4","rank":2,"last_active":5})"});
    store.objects.save({"user", "900032"},
                       {"users", "", R"({"name":"Mole","level":6,"image":"old.png","alliance":0})"});
    store.objects.save({"alliance", "1"}, {"alliances", "", R"({"name":"Ours","passcode":"1234"})"});

    Value reply = post({{"c", "FetchObject"}, {"type", "alliance"}, {"id", "9004"}});
    EXPECT_EQ(told(reply, "alliances")["name"], Value("Quiet Please"));
    EXPECT_EQ(told(reply, "members", "900031")["rank"], Value(4));
    EXPECT_TRUE(told(reply, "members", "900032").none());
    EXPECT_EQ(told(reply, "members", "900033")["rank"], Value(2));
    EXPECT_EQ(told(reply, "members", "900033")["name"], Value("Thimble")) << "nobody keeps a name of earlier days";
    Value stored = told(post({{"c", "GetPlayerCard"}, {"userId", "900032"}}), "users");
    EXPECT_EQ(stored["name"], Value("Ernest-ish"));
    EXPECT_EQ(stored["image"], Value("clients/art/avatar-02.png"));
    EXPECT_EQ(told(reply, "members", "900033")["last_active"].integer(),
              Regular::find(900033)->lastSeen(reply["time"].integer()));
    EXPECT_EQ(Json::write(told(post({{"c", "FetchObject"}, {"type", "alliance"}, {"id", "1"}}), "alliances")),
              R"({"name":"Ours"})");
}

TEST_F(PostTest, RegularsWearOnlyWhatHasOpenedWithTheirLevel) {
    std::set<int64_t> worn;
    for (const Regular& regular : Regular::all())
        for (const char* slot : {"1", "2", "3"}) {
            const StoredObjects::Name user{"user", std::to_string(regular.id())};
            int64_t look = game->store().objects.columns(user, "customization_slots", slot)["equipped"].integer();
            const Value& level = game->definitions().rows("customizations")[std::to_string(look)]["level"];
            EXPECT_LE(Convert::integer(level).value_or(0), regular.level()) << regular.name() << " wears " << look;
            worn.insert(look);
        }
    EXPECT_GT(worn.size(), 25u);
}

TEST_F(PostTest, RegularsBearTheSameNamesEverywhere) {
    Value found = post({{"c", "UserSearch"}, {"query", "one more"}, {"results", "5"}});
    EXPECT_EQ(found["results"][0]["userid"], Value("900095"));
    for (auto& [id, row] : game->definitions().rows("practice_friends"))
        EXPECT_EQ(row["name"], Value(Regular::find(Convert::parseInteger(id).value_or(0))->name()));
}

TEST_F(PostTest, WhatTheySayInAChatComesAgainLateAndInOtherCompany) {
    SmallTalk talk(game->definitions(), game->store().objects);
    struct Listener {
        int64_t club, staysFor, hearsNothingTwiceIn;
    };
    for (auto [club, staysFor, hearsNothingTwiceIn] :
         {Listener{0, 2 * dayLong, 4 * hourLong}, Listener{Regulars::firstClub, 60 * dayLong, 7 * dayLong}}) {
        std::map<std::string, int64_t> said;
        std::set<std::string> threeInARow;
        std::string before, last;
        double lines = 0;
        for (int64_t time = aMidnight; time < aMidnight + staysFor; time += hourLong / 4)
            for (const Map& line : talk.said(club, time, time + hourLong / 4)) {
                std::string text(line["message"]["en"].text());
                if (text.empty()) continue;  // an invitation
                int64_t now = line["time"].integer();
                if (said.contains(text)) EXPECT_GT(now - said[text], hearsNothingTwiceIn) << text;
                said[text] = now;
                threeInARow.insert(before + last + text);
                before = std::exchange(last, text);
                ++lines;
            }
        EXPECT_GT(lines, 120);
        EXPECT_GT(static_cast<double>(threeInARow.size()), 0.95 * lines);
    }
}
