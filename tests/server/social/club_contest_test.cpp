#include "common/rules/reply_codes.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/clubs/club_week.hpp"
#include "server/commands/command.hpp"
#include "server/regulars/regulars.hpp"
#include "tests/server/post_test.hpp"

namespace {
constexpr int64_t aWeekLong = 7 * 86400;

struct ClubContestTest : PostTest {
    ClubContestTest() {
        game->beginNewPlayersAs("new", {{"rows", Map{{"users", Map{{"", Map{{"level", 12}}}}},
                                                     {"currencies", Map{{"13", Map{{"type", 13}, {"amount", 50}}}}}}}});
    }
    void join(const char* device, int64_t club) {
        signIn(device);
        ASSERT_EQ(code({{"c", "AlliancesJoin"}, {"allianceId", club}}), 1);
    }
    // Of the club's week. What is posted later with a key that begins with it was asked then.
    std::string comeInTheLastSecond() {
        signIn("otto");
        double lastSecond = week(0)["startTime"].number() + aWeekLong - 1;
        Clock::current().advance(lastSecond - Clock::current().utc());
        return std::to_string(static_cast<int64_t>(lastSecond));
    }
    // So many of each keepsake of this week.
    void give(int64_t player, int amount) {
        PlayerWorld server(game->definitions(), game->store().objects, player);
        CommandCall call{{}, server, game->store(), game->definitions(), static_cast<int64_t>(Clock::current().utc())};
        ClubWeek week = ClubWeek::now(call);
        for (TypeRow& item : TypeSelect::Select("club_collection_items"))
            if (item.getInt("collection") == week.collection)
                for (auto& [column, value] : Map{{"type", item.id()}, {"schedule_id", week.id}, {"amount", amount}})
                    call.me()["club_collection_items"]->getOrCreate(item.id(), week.id)->set(column, value);
        server.save();
    }
    Value turnIn(std::string key = {}) { return post({{"c", "ClubTradeIn"}}, std::move(key)); }
    int64_t letters(std::string_view with = "") {
        int64_t found = 0;
        Value rows = post({{"c", "GetMe"}});
        for (const Value& each : *rows["ins"].ifList())
            found += each["meta"]["row_set"].text() == "messages" &&
                     Json::write(each["data"]).find(with) != std::string::npos;
        return found;
    }
    static Value prizeIn(const Value& rows) {
        for (const Value& each : *rows["ins"].ifList())
            if (each["meta"]["row_set"].text() == "club_prizes") return each["data"];
        return {};
    }
    Value week(int ago, int amount = 10) {
        return post({{"c", "EventLeaders"}, {"eventId", 1}, {"byType", 1}, {"offset", ago}, {"amount", amount}});
    }
};
}  // namespace

TEST_F(ClubContestTest, CollectionsPayOnceAndScoreLessEachTime) {
    join("henrik", 9003);
    EXPECT_EQ(turnIn()["code"], Value(ReplyCode::settled)) << "with nothing";
    int64_t before = week(0)["me"]["score"].integer();
    double purse = tokens();
    give(2, 4);
    for (int64_t score : {100, 180, 240, 300}) {
        if (score == 180) {  // whoever comes back does not begin anew
            EXPECT_EQ(code({{"c", "AlliancesLeave"}}), 1);
            EXPECT_EQ(code({{"c", "AlliancesJoin"}, {"allianceId", 9003}}), 1);
        }
        std::string key = "turn in " + std::to_string(score);
        EXPECT_EQ(turnIn(key)["rankInfo"]["score"].integer(), before + score);
        EXPECT_EQ(turnIn(key)["rankInfo"]["score"].integer(), before + score) << "a reply that was lost";
    }
    EXPECT_EQ(turnIn()["code"], Value(ReplyCode::settled)) << "none is left";
    auto mine = [&] { return told(post({{"c", "GetMe"}}), "members", "2")["event_score"].integer(); };
    EXPECT_EQ(mine(), 300);
    Clock::current().advance(86400);
    give(2, 1);
    EXPECT_EQ(turnIn()["code"], Value(1));
    EXPECT_EQ(mine(), 380) << "Saturday scores more";
    Value paid = post({{"c", "ClubCollection"}})["collection"]["type_id"];
    EXPECT_EQ(tokens(), purse + 5 * static_cast<double>(1250 + 250 * paid.integer()));
}

TEST_F(ClubContestTest, AWeekIsClosedOnceAndPaysWhoHasPlayed) {
    join("henrik", 9003);
    join("tilde", 9003);
    join("otto", 9004);
    signIn("henrik");
    give(2, 20);
    for (int i = 0; i < 20; ++i) turnIn();
    signIn("otto");
    EXPECT_EQ(code({{"c", "ClubBallCall"}}), 1);
    int64_t running = week(0)["startTime"].integer();

    Clock::current().advance(aWeekLong);
    for (auto [device, wins] : {std::pair("tilde", false), {"otto", true}, {"henrik", true}}) {
        signIn(device);
        Value rows = post({{"c", "GetMe"}}), prize = prizeIn(rows);
        EXPECT_EQ(!prize.none(), wins) << device;
        bool crowned = told(rows, "users")["club_badge_until"].number() > Clock::current().utc();
        EXPECT_EQ(crowned, device == std::string("henrik")) << device;
        if (!wins) continue;
        double purse = tokens();
        Map claim{{"c", "ClubPrizeClaim"}, {"scheduleId", prize["schedule_id"]}};
        EXPECT_EQ(code(claim), 1);
        EXPECT_EQ(code(claim), 0) << "once";
        EXPECT_GE(tokens(), purse + 300);
        if (device == std::string("henrik")) EXPECT_EQ(tokens(), purse + 1500);
    }
    EXPECT_EQ(week(1)["startTime"].integer(), running);
    EXPECT_EQ(week(1)["scores"][0]["objectid"], Value(9003));
    EXPECT_EQ(week(1)["scores"][0]["best"], Value("r1"));
    EXPECT_EQ(week(0)["next_event_id"], Value(-1));

    Value leaders = post({{"c", "ClubLeaders"}});
    EXPECT_EQ(leaders["leaders"].ifList()->size(), 12u) << "the shelves have played before";
}

TEST_F(ClubContestTest, WhoseDeedWasInTimeWinsAlsoWhenAnotherHasClosedTheWeekBeforeItArrives) {
    const std::string lastSecond = comeInTheLastSecond();
    join("tilde", 9003);
    std::string tildes = credential;
    join("henrik", 9003);
    std::string henriks = std::exchange(credential, tildes);
    Clock::current().advance(60);
    post({{"c", "GetMe"}});
    credential = henriks;
    for (const char* call : {"first", "second"})
        EXPECT_EQ(post({{"c", "ClubBallCall"}}, lastSecond + "-" + call)["code"], Value(1));
    Value prize = prizeIn(post({{"c", "GetMe"}}));
    EXPECT_EQ(prize["deeds"], Value(1));
    EXPECT_GT(prize["prize"].integer(), 0);
}

TEST_F(ClubContestTest, AWeekPaysOnePrizeAlsoToWhoGoesFromClubToClubWithLateDeeds) {
    const std::string lastSecond = comeInTheLastSecond();
    join("tilde", 9003);
    std::string tildes = credential;
    join("henrik", 9003);
    std::string henriks = std::exchange(credential, tildes);
    Clock::current().advance(60);
    post({{"c", "GetMe"}});
    credential = henriks;
    int posts = 0, prizes = 0;
    auto late = [&](Map command) { return post(std::move(command), lastSecond + "-" + std::to_string(++posts)); };
    for (int64_t next : {9004, 9005, 9006}) {
        EXPECT_EQ(late({{"c", "ClubBallCall"}})["code"], Value(1));
        Value prize = prizeIn(late({{"c", "GetMe"}}));
        prizes += late({{"c", "ClubPrizeClaim"}, {"scheduleId", prize["schedule_id"]}})["code"] == Value(1);
        EXPECT_EQ(late({{"c", "AlliancesLeave"}})["code"], Value(1));
        EXPECT_EQ(late({{"c", "AlliancesJoin"}, {"allianceId", next}})["code"], Value(1));
    }
    EXPECT_EQ(prizes, 1);
}

TEST_F(ClubContestTest, WhoHasLeftKeepsHisPrizeWhenAnotherOnesLeavingComesLateFromTheWeekBefore) {
    const std::string lastSecond = comeInTheLastSecond();
    join("tilde", 9003);
    std::string tildes = credential;
    join("henrik", 9003);
    Clock::current().advance(60);
    for (const char* deed : {"ClubBallCall", "AlliancesLeave"}) ASSERT_EQ(code({{"c", deed}}), 1);
    std::swap(credential, tildes);
    ASSERT_EQ(post({{"c", "AlliancesLeave"}}, lastSecond + "-key")["code"], Value(1));
    std::swap(credential, tildes);
    Clock::current().advance(aWeekLong);
    EXPECT_FALSE(prizeIn(post({{"c", "GetMe"}})).none());
}

TEST_F(ClubContestTest, WhoHasPlayedForSeveralClubsIsPaidByTheOneForWhichHeHasDoneMost) {
    auto playForAll = [&](const char* device, int64_t favourite) {
        signIn(device);
        for (int64_t club = 9001; club <= 9012; ++club) {
            ASSERT_EQ(code({{"c", "AlliancesJoin"}, {"allianceId", club}}), 1);
            for (int balls = club == favourite ? 2 : 1; balls > 0; --balls) ASSERT_EQ(code({{"c", "ClubBallCall"}}), 1);
            ASSERT_EQ(code({{"c", "AlliancesLeave"}}), 1);
        }
    };
    playForAll("tilde", 0);
    playForAll("henrik", 9005);
    Text his = told(post({{"c", "ClubQuickView"}, {"clubId", 9005}}), "alliances")["name"].text();
    Clock::current().advance(aWeekLong);
    EXPECT_EQ(prizeIn(post({{"c", "GetMe"}}))["club"].text(), his);
    signIn("tilde");
    EXPECT_EQ(prizeIn(post({{"c", "GetMe"}}))["rank"], Value(1)) << "of equals the best";
}

TEST_F(ClubContestTest, TwoClubsReadTheSameStandings) {
    for (auto [device, club] : {std::pair("henrik", "High Table"), {"tilde", "Low Table"}}) {
        signIn(device);
        EXPECT_EQ(code({{"c", "AlliancesCreate"}, {"name", club}, {"joinRules", 0}, {"minLevel", 1}}), 1);
    }
    // Meanwhile regulars play for both.
    for (int day = 0; day < 6; ++day) {
        Clock::current().advance(86400);
        signIn("tilde");
        Value hers = week(0, 50)["scores"];
        signIn("henrik");
        EXPECT_EQ(Json::write(week(0, 50)["scores"]), Json::write(hers)) << day;
    }
}

TEST_F(ClubContestTest, ARegularWhoGivesUpHisChairAfterTheWeekHasStillScoredInIt) {
    signIn("henrik");
    ASSERT_EQ(code({{"c", "AlliancesCreate"}, {"name", "High Table"}, {"joinRules", 0}, {"minLevel", 1}}), 1);
    int64_t end = week(0)["endTime"].integer() + 1 + aWeekLong;
    Clock::current().advance(static_cast<double>(end) - 60 - Clock::current().utc());
    Value score = week(0)["me"]["score"];
    ASSERT_GT(score.integer(), 0);
    Clock::current().advance(60);
    for (const char* newcomer : {"a", "b", "c", "d", "e", "f", "g", "h", "i", "j", "k"}) join(newcomer, 10001);
    signIn("henrik");
    EXPECT_EQ(week(1)["me"]["score"], score);
}

TEST_F(ClubContestTest, WhatSomebodyHasWonWaitsHoweverLongNobodyPlays) {
    join("henrik", 9003);
    Clock::current().advance(60);
    ASSERT_EQ(code({{"c", "ClubBallCall"}}), 1);
    Value played = post({{"c", "ClubCollection"}})["collection"]["id"];
    Clock::current().advance(60 * aWeekLong);
    EXPECT_EQ(prizeIn(post({{"c", "GetMe"}}))["schedule_id"], played);
}

TEST_F(ClubContestTest, WhoHasPlayedForAClubWinsItsPrizeAlsoWhenItHasClosed) {
    signIn("henrik");
    give(2, 1);
    Map founding{{"c", "AlliancesCreate"}, {"name", "High Table"}, {"joinRules", 0}, {"minLevel", 1}};
    ASSERT_EQ(code(founding.copy()), 1);
    join("tilde", 10001);
    ASSERT_EQ(code({{"c", "ClubBallCall"}}), 1);
    ASSERT_EQ(code({{"c", "AlliancesLeave"}}), 1);
    signIn("henrik");
    ASSERT_EQ(turnIn()["code"], Value(1));
    ASSERT_EQ(code({{"c", "AlliancesLeave"}}), 1);
    EXPECT_EQ(code({{"c", "ClubQuickView"}, {"clubId", 10001}}), 0) << "closed";

    Clock::current().advance(aWeekLong);
    for (const char* device : {"tilde", "henrik"}) {
        signIn(device);
        EXPECT_EQ(prizeIn(post({{"c", "GetMe"}}))["club"], Value("High Table")) << device;
    }
    EXPECT_TRUE(game->store().objects.load({"alliance", "10001"}).empty());

    signIn("otto");
    ASSERT_EQ(code(founding.copy()), 1) << "the name is free again";
    ASSERT_EQ(code({{"c", "ClubBallCall"}}), 1);
    ASSERT_EQ(code({{"c", "DeleteAccount"}}), 1);
    EXPECT_TRUE(game->store().objects.load({"alliance", "10002"}).empty()) << "nothing tells of who has gone";
}

TEST_F(ClubContestTest, WhoHasPlayedForAClubWithoutPointsWinsThePrizeOfItsPlaceUnlessAnotherHasSome) {
    for (const char* device : {"tilde", "henrik"}) {
        signIn(device);
        ASSERT_EQ(code({{"c", "AlliancesCreate"}, {"name", device}, {"joinRules", 1}, {"minLevel", 1}}), 1);
        for (int balls = 0; balls < 2; ++balls) ASSERT_EQ(code({{"c", "ClubBallCall"}}), 1);
        ASSERT_EQ(week(0)["me"]["score"], Value(0));
        if (device == std::string("henrik")) continue;
        ASSERT_EQ(code({{"c", "AlliancesLeave"}}), 1);
        ASSERT_EQ(code({{"c", "AlliancesJoin"}, {"allianceId", 9003}}), 1);
        ASSERT_EQ(code({{"c", "ClubBallCall"}}), 1);
    }
    Clock::current().advance(aWeekLong);
    Value rows = post({{"c", "GetMe"}});
    EXPECT_EQ(prizeIn(rows)["club"], Value("henrik"));
    EXPECT_TRUE(told(rows, "club_rewards", "5").none()) << "a medal";
    signIn("tilde");
    EXPECT_GT(prizeIn(post({{"c", "GetMe"}}))["score"].integer(), 0);
}

TEST_F(ClubContestTest, WhoHasNoClubAnyMoreIsPaidForHisKeepsakesInTheLobby) {
    join("henrik", 9003);
    give(2, 1);
    ASSERT_EQ(code({{"c", "AlliancesLeave"}}), 1);
    Clock::current().advance(aWeekLong);
    double purse = tokens();
    EXPECT_EQ(code({{"c", "SeasonRewardsClaim"}}), 1);
    EXPECT_GE(tokens(), purse + 1500) << "a whole collection";
}

TEST_F(ClubContestTest, BoardsAreLeafedBackToAnEnd) {
    join("henrik", 9003);
    Value top = week(0, 1);
    EXPECT_EQ(top["scores"].ifList()->size(), 1u);
    EXPECT_EQ(top["in_top"].integer() == 1, top["scores"][0]["objectid"] == Value(9003));
    EXPECT_EQ(top["me"]["objectid"], Value(9003));
    Value shown = top;
    int back = 0;
    for (; shown["prev_event_id"] != Value(-1) && back < 100; ++back) {
        Value earlier = post({{"c", "EventsLeaders"}, {"eventId", shown["prev_event_id"]}, {"amount", 10}});
        EXPECT_EQ(earlier["endTime"].integer() + 1, shown["startTime"].integer());
        EXPECT_EQ(week(back + 1)["startTime"], earlier["startTime"]);
        shown = earlier;
    }
    EXPECT_EQ(back, 12);
    EXPECT_EQ(week(13)["code"], Value(0));
    EXPECT_EQ(week(-1)["code"], Value(0));
}

TEST_F(ClubContestTest, RegularsSendWhatOneAsksForTwiceAWeekAndThenSayThatNoneIsLeft) {
    join("henrik", 9003);
    Value collection = post({{"c", "ClubCollection"}})["collection"]["type_id"];
    int64_t item = 10 * (collection.integer() - 1) + 2;
    auto ask = [&] {
        EXPECT_EQ(code({{"c", "ClubItemAsk"}, {"itemId", item++}}), 1);
        Clock::current().advance(3 * 3600);  // by then somebody has come in
    };
    EXPECT_EQ(code({{"c", "ClubItemAsk"}, {"itemId", item + 10}}), ReplyCode::settled) << "not this week";
    int64_t before = letters(), answers = 0;
    for (int gifts : {1, 2, 2}) {
        ask();
        EXPECT_EQ(letters() - before, ++answers);
        EXPECT_EQ(letters("club_collection_items"), gifts);
    }
    for (const Regular& regular : Regulars::membersOf(9003))
        EXPECT_EQ(code({{"c", "FriendsListBlock2"}, {"userId", regular.id()}}), 1);
    ask();
    EXPECT_EQ(letters() - before, answers) << "from nobody whom he has blocked";
}

TEST_F(ClubContestTest, EachKeepsakeThatIsAskedForComesUnlessThePlayerHasGotItMeanwhile) {
    join("henrik", 9003);
    int64_t first = 10 * (post({{"c", "ClubCollection"}})["collection"]["type_id"].integer() - 1) + 1;
    auto ask = [&](std::initializer_list<int64_t> items) {
        for (int64_t item : items) EXPECT_EQ(code({{"c", "ClubItemAsk"}, {"itemId", item}}), 1);
    };
    auto sent = [&] {
        Clock::current().advance(3 * 3600);
        return letters("club_collection_items");
    };
    give(2, 1);
    ask({first});
    EXPECT_EQ(sent(), 0);
    give(2, 0);
    ask({first, first + 1});
    EXPECT_EQ(sent(), 2);
    int64_t before = letters();
    ask({first});
    EXPECT_EQ(sent(), 2) << "it lies in a letter";
    EXPECT_EQ(letters(), before);
    for (int i = 0; i < 20; ++i) {
        ask({first + 2});
        Clock::current().advance(540);
    }
    EXPECT_GT(letters(), before) << "who asks again and again does not wait for ever";
}

TEST_F(ClubContestTest, AnEventThatCountsWhatMembersHaveAddsThemUp) {
    game->definitions().change("events", "1", {{"scoring_method", "ZML"}, {"scoring", R"([{"type": "cell",
        "rowSet": "currencies", "rowKey": "13", "column": "amount", "operator": ">=", "target": 1000}])"}});
    join("henrik", 9003);
    join("tilde", 9003);
    int64_t event = post({{"c", "EventsSync"}})["events"][0]["id"].integer();
    int64_t before = post({{"c", "EventsJoin"}, {"eventId", event}})["join"]["score"].integer();
    Value last;
    for (const char* device : {"henrik", "tilde", "henrik"}) {
        signIn(device);
        last = post({{"c", "EventsScoreUpdate"}, {"eventId", event}})["join"]["score"];
    }
    EXPECT_EQ(last.integer(), before + 2 * 50);
}
