#include "server/commands/clubs/club.hpp"
#include "server/commands/command.hpp"
#include "tests/server/post_test.hpp"

namespace {
constexpr int64_t aDayLong = 86400;

struct ClubsTest : PostTest {
    // What the signed-in player has of a row set.
    std::map<std::string, Value> rows(const char* rowSet) {
        std::map<std::string, Value> found;
        Value reply = post({{"c", "GetMe"}});
        for (const Value& each : *reply["ins"].ifList())
            if (each["meta"]["row_set"].text() == rowSet) found[std::string(each["meta"]["key"].text())] = each["data"];
        return found;
    }
    Value personal(const char* column) { return rows("personal")[""][column]; }
    double balls() { return rows("currencies")["13"]["amount"].number(); }
    int count(std::string_view status) {
        int cells = 0;
        for (auto& [key, cell] : rows("club_card_cells")) cells += cell["status"].text() == status;
        return cells;
    }
    int64_t joinClub(int64_t club) { return code({{"c", "AlliancesJoin"}, {"allianceId", club}}); }
    Value callBall(std::string key = {}) { return post({{"c", "ClubBallCall"}, {"autoCalled", 0}}, std::move(key)); }

    // Players who may join clubs, with club balls to call.
    void beginAs(const char* device, int64_t ballsToCall) {
        Map changes{{"rows", Map{{"users", Map{{"", Map{{"level", 12}}}}},
                                 {"currencies", Map{{"13", Map{{"type", 13}, {"amount", ballsToCall}}}}}}}};
        game->beginNewPlayersAs("new", changes);
        signIn(device);
    }
};
}  // namespace

TEST_F(ClubsTest, OneCallsAndAllAreDaubedOnce) {
    beginAs("henrik", 40);
    ASSERT_EQ(joinClub(9003), 1);
    EXPECT_EQ(count("Open"), 24) << "the middle is free";
    std::string henrik = credential;
    beginAs("tilde", 0);
    ASSERT_EQ(joinClub(9003), 1);
    EXPECT_EQ(callBall()["code"], Value(0)) << "without a ball";

    std::swap(credential, henrik);
    int64_t hits = 0, own = 0;
    for (int i = 0; i < 20; ++i) {
        std::string key = "call " + std::to_string(i);
        Value reply = callBall(key);
        ASSERT_EQ(reply["code"], Value(1));
        EXPECT_EQ(callBall(key)["number"], reply["number"]) << "a reply that was lost";
        own += reply["hitMe"].integer();
        for (const Value& hit : *reply["hits"].ifList()) hits += hit == Value("3");
    }
    EXPECT_EQ(balls(), 20);
    EXPECT_EQ(count("Daubed"), own);
    EXPECT_GE(own, 8) << "half of the calls are sure to help";

    std::swap(credential, henrik);
    EXPECT_GT(hits, 0);
    EXPECT_EQ(count("Daubed"), hits);
    EXPECT_EQ(code({{"c", "ClubCardConfirm"}}), 1);
    EXPECT_EQ(count("Confirmed"), hits + 1);
}

TEST_F(ClubsTest, AFullCardWinsTheRarestKeepsakeAndIsDealtAnew) {
    beginAs("henrik", 3000);
    ASSERT_EQ(joinClub(9001), 1);
    EXPECT_EQ(code({{"c", "ClubCallBingo"}}), 0);
    std::map<int64_t, int> won;
    for (int card = 0; card < 10; ++card) {
        Value reply = post({{"c", "ClubBallBulkCallWithBet"}, {"betAmount", -1}});
        ASSERT_EQ(reply["code"], Value(1));
        EXPECT_EQ(code({{"c", "ClubBallBulkCallWithBet"}, {"betAmount", 5}}), 0) << "there is nothing left to daub";
        EXPECT_EQ(code({{"c", "ClubCallBingo"}}), 0) << "before the player has seen it";
        EXPECT_EQ(code({{"c", "ClubCardConfirm"}}), 1);
        ++won[post({{"c", "ClubCallBingo"}})["pick"].integer()];
        EXPECT_EQ(count("Open"), 24);
    }
    EXPECT_EQ(won.size(), 5u);
    for (auto [keepsake, count] : won) EXPECT_EQ(count, 2) << "of " << keepsake;
    EXPECT_EQ(rows("club_collection_items").size(), 5u);

    Clock::current().advance(8 * aDayLong);
    double purse = rows("currencies")["27"]["amount"].number();
    EXPECT_EQ(code({{"c", "ClubClearItems"}}), 1);
    EXPECT_EQ(rows("club_collection_items").size(), 0u);
    EXPECT_EQ(rows("currencies")["27"]["amount"].number(), purse + 2 * 2750) << "as if they had been turned in";
    Value week = post({{"c", "ClubCollection"}})["collection"];
    EXPECT_EQ(personal("club_card_schedule"), week["id"]);
}

TEST_F(ClubsTest, AFullCardWinsNoKeepsakeThatWaitsInALetter) {
    beginAs("henrik", 300);
    ASSERT_EQ(joinClub(9001), 1);
    Value week = post({{"c", "ClubCollection"}})["collection"];
    std::string letter;
    int64_t lacking = 0;
    for (auto& [id, item] : game->definitions().rows("club_collection_items")) {
        if (item["collection"] != week["type_id"]) continue;
        if (lacking != 0) letter += '"' + std::to_string(lacking) + '|' + std::to_string(week["id"].integer()) + "\" ";
        lacking = item["id"].integer();
    }
    Map present{{"attachment", letter}, {"att_opened", 0}, {"send_time", Clock::current().utc()}};
    game->store().objects.save({"user", "2"}, {"messages", "1", Json::write(present)});
    ASSERT_EQ(code({{"c", "ClubBallBulkCallWithBet"}, {"betAmount", -1}}), 1);
    ASSERT_EQ(code({{"c", "ClubCardConfirm"}}), 1);
    EXPECT_EQ(post({{"c", "ClubCallBingo"}})["pick"], Value(lacking));
}

TEST_F(ClubsTest, TheFirstBallsComeOnceThoughOneDeviceTellsOfClubsWhileAnotherIsStillAtIt) {
    give("users", "", R"({"level": 7})");
    constexpr const char* introduction = "tutorialClubUnlockProgression";
    const double before = row("currencies", "13")["amount"].number();
    ASSERT_EQ(code({{"c", "TutorialStart"}, {"tutorial", introduction}}), 1);
    ASSERT_EQ(code({{"c", "ClubUnlocked"}}), 1);
    ASSERT_EQ(code({{"c", "TutorialSeen2"}, {"tutorial", introduction}}), 1);
    EXPECT_EQ(row("currencies", "13")["amount"].number(), before + 5);
}

TEST_F(ClubsTest, RegularsCallWhileThePlayerIsAway) {
    beginAs("henrik", 0);
    ASSERT_EQ(joinClub(9002), 1);
    Clock::current().advance(2 * aDayLong);
    int daubed = count("Daubed");
    EXPECT_GT(daubed, 4) << "of about 72 balls, on a card that chance has dealt";
    EXPECT_EQ(count("Daubed"), daubed);
    for (auto& [id, member] : rows("members"))
        if (id != "2") EXPECT_GT(member["called"].integer(), 0) << id;
}

TEST_F(ClubsTest, ARegularGivesUpTheChairForAPerson) {
    for (int person = 0; person < 12; ++person) {
        beginAs(("person " + std::to_string(person)).c_str(), 0);
        ASSERT_EQ(joinClub(9005), 1);
        EXPECT_EQ(rows("members").size(), std::min<size_t>(12, 10 + static_cast<size_t>(person)));
    }
    EXPECT_EQ(code({{"c", "AlliancesFillMinRanks"}}), 1);
    EXPECT_EQ(rows("members")["13"]["rank"], Value(1)) << "the shelf stays the regulars'";
    beginAs("thirteenth", 0);
    EXPECT_EQ(joinClub(9005), -9);
    EXPECT_EQ(joinClub(9006), 1);
    EXPECT_EQ(joinClub(9007), 0) << "one at a time";
    game->beginNewPlayersAs("new", {});
    signIn("lower");
    EXPECT_EQ(joinClub(9006), -7);
    Clock::current().advance(61 * aDayLong);
    beginAs("two months later", 0);
    EXPECT_EQ(joinClub(9005), 1) << "nobody of them has come again";
    EXPECT_EQ(rows("members").size(), 12u);
}

TEST_F(ClubsTest, ToadsComeBackWhenThereIsRoomAndLeaveAClubWhosePeopleHaveGone) {
    auto found = [this](const char* host) {
        game->beginNewPlayersAs("new", {{"rows", Map{{"users", Map{{"", Map{{"level", 12}}}}},
                                                     {"currencies", Map{{"27", Map{{"amount", 2000}}}}}}}});
        signIn(host);
        EXPECT_EQ(code({{"c", "AlliancesCreate"}, {"name", host}, {"joinRules", 0}, {"minLevel", 1}}), 1);
        Clock::current().advance(aDayLong);
        return rows("members").size();
    };
    EXPECT_EQ(found("henrik"), 10u);
    std::string henrik = credential;
    std::vector<std::string> guests;
    for (const char* guest : {"one", "two", "three", "four"}) {
        beginAs(guest, 0);
        EXPECT_EQ(joinClub(10001), 1);
        guests.push_back(credential);
    }
    for (const std::string& guest : guests) {
        credential = guest;
        EXPECT_EQ(code({{"c", "AlliancesLeave"}}), 1);
    }
    credential = henrik;
    EXPECT_EQ(rows("members").size(), 10u);

    Clock::current().advance(61 * aDayLong);
    beginAs("new here", 0);
    const Value offered = post({{"c", "AlliancesSearch"}})["results"];
    for (const Value& club : *offered.ifList()) EXPECT_NE(club["id"], Value(10001)) << "nobody would wait there";
    EXPECT_EQ(found("tilde"), 10u) << "henrik has not come again";
    std::string tilde = std::exchange(credential, henrik);
    EXPECT_EQ(rows("members").size(), 4u) << "now he has";

    Clock::current().advance(aDayLong);
    credential = tilde;
    EXPECT_EQ(code({{"c", "AlliancesLeave"}}), 1);
    credential = henrik;
    EXPECT_EQ(rows("members").size(), 10u);
    auto now = static_cast<int64_t>(Clock::current().utc());
    EXPECT_EQ(std::ranges::count_if(rows("members"), [&](auto& each) { return each.second["joined"] == Value(now); }),
              6)
        << "what they did elsewhere is not counted again";
}

TEST_F(ClubsTest, ToadsComeToANewClubUntilItCloses) {
    beginAs("henrik", 0);
    auto within = [&](auto work) {
        PlayerWorld server(game->definitions(), game->store().objects, 2);
        CommandCall call{{}, server, game->store(), game->definitions(), static_cast<int64_t>(Clock::current().utc())};
        work(call);
        server.save();
    };
    within([](CommandCall& call) { Club::found(call, {{"name", "Moose"}, {"min_level", 1}, {"join_rules", 0}}); });
    EXPECT_EQ(rows("members")["2"]["rank"], Value(4));
    Clock::current().advance(60);
    EXPECT_EQ(rows("members").size(), 2u);
    Clock::current().advance(2 * 3600);
    EXPECT_EQ(rows("members").size(), 4u);
    Clock::current().advance(aDayLong);
    EXPECT_EQ(rows("members").size(), 10u);
    Clock::current().advance(8 * aDayLong);
    within([](CommandCall& call) {
        Club club = Club::need(call);
        int64_t won = club.score();
        EXPECT_GT(won, 0);
        for (TabulonRow& member : &club.members())
            if (member.getBool("regular")) club.leave(member.getString("userid"), ClubEvent::Kicked);
        EXPECT_EQ(club.score(), won) << "what they have won stays";
    });
    within([](CommandCall& call) {
        EXPECT_EQ(Club::all(call).front(), 10001);
        Club::need(call).leave("2");
        EXPECT_FALSE(Club::find(call, 10001));
    });
    EXPECT_EQ(rows("users")[""]["alliance"], Value(0));
    within([](CommandCall& call) { EXPECT_EQ(Club::found(call, {{"name", "Moose"}}).id(), 10002); });
    Clock::current().advance(60);
    EXPECT_EQ(rows("members").size(), 2u) << "the Toads are free again";
}
