#include "common/rules/reply_codes.hpp"
#include "tests/server/post_test.hpp"

namespace {
// Ann (player 2) has founded a club, and Bob (player 3) has joined it.
struct ClubPeopleTest : PostTest {
    std::string ann, bob;
    int64_t club = 0;

    ClubPeopleTest() {
        game->beginNewPlayersAs("new",
                                {{"rows", Map{{"users", Map{{"", Map{{"level", 12}}}}},
                                              {"currencies", Map{{"27", Map{{"type", 27}, {"amount", 5000}}}}}}}});
        ann = enter("ann");
        EXPECT_EQ(found("Moose Lodge"), 1);
        club = told(post({{"c", "GetMe"}}), "users")["alliance"].integer();
        bob = enter("bob");
        EXPECT_EQ(code({{"c", "AlliancesJoin"}, {"allianceId", club}}), 1);
    }
    std::string enter(const char* device) {
        signIn(device);
        return credential;
    }
    int64_t found(const char* name, const char* description = "Tea at six.") {
        return code({{"c", "AlliancesCreate"},
                     {"name", name},
                     {"description", description},
                     {"joinRules", 0},
                     {"minLevel", 1}});
    }
    Value as(const std::string& who, Map fields) {
        credential = who;
        return post(std::move(fields));
    }
    int64_t codeAs(const std::string& who, Map fields) { return as(who, std::move(fields))["code"].integer(); }
    Map info(const char* name, const char* description, const char* message, int rules) {
        return {{"c", "AlliancesUpdateInfo"},
                {"name", name},
                {"description", description},
                {"descriptionPrivate", message},
                {"joinRules", rules}};
    }
    int64_t rankOf(const char* player) { return told(as(ann, {{"c", "GetMe"}}), "members", player)["rank"].integer(); }
    int64_t setRank(const std::string& who, int player, int rank) {
        return codeAs(who, {{"c", "AlliancesSetRank"}, {"userid", player}, {"allianceRank", rank}});
    }
    // What Ann's game is told when it asks how the club stands; nobody else's may hear it.
    std::string passcode() {
        return std::string(told(as(ann, {{"c", "AlliancesSync"}}), "alliances")["passcode"].text());
    }
    size_t foundBy(std::string_view query) {
        return post({{"c", "AlliancesSearch"}, {"query", query}})["results"].ifList()->size();
    }
};
}  // namespace

TEST_F(ClubPeopleTest, AClubIsFoundedOnceAndHasANameOfItsOwn) {
    EXPECT_EQ(told(as(ann, {{"c", "GetMe"}}), "currencies", "27")["amount"].number(), 3000);
    EXPECT_EQ(found("Second Lodge"), 0) << "she has one";
    enter("carl");
    EXPECT_EQ(found("Mo"), 0);
    EXPECT_EQ(found("A name that is far too long"), 0);
    EXPECT_EQ(found(" moose LODGE"), -2);
    EXPECT_EQ(found("Moose\u200b Lodge"), -2) << "nobody could tell them apart";
    EXPECT_EQ(found("\u3164\u3164\u3164"), 0);
    EXPECT_EQ(found("tea & typos"), -2);
    EXPECT_EQ(found("Fuck"), -8);
    EXPECT_EQ(found("Lodge <b>{0}%s", "\xff\xfe"), 0);
    EXPECT_EQ(found("Lodge <b>{0}%s", "%n {1}"), 1);
    EXPECT_EQ(code({{"c", "AlliancesLeave"}}), 1);
    EXPECT_EQ(found("Third Lodge"), 0) << "the day is not over";
    Clock::current().advance(86400);
    EXPECT_EQ(found("Third Lodge", std::string(130, 'm').c_str()), 1);
    Value lodge = post({{"c", "AlliancesSearch"}, {"query", "third"}})["results"][0];
    EXPECT_EQ(lodge["description"].text().size(), 80u) << "a list has one line for it";
}

TEST_F(ClubPeopleTest, TheClubCallsAMemberByHisNewName) {
    EXPECT_EQ(codeAs(bob, {{"c", "SetName"}, {"name", "Robin"}}), 1);
    EXPECT_EQ(told(as(ann, {{"c", "GetMe"}}), "members", "3")["name"], Value("Robin"));
}

TEST_F(ClubPeopleTest, WhoIsBlockedIsNotToldWhenOneWasLastThere) {
    auto seen = [&](const std::string& who, const char* member) {
        return !told(as(who, {{"c", "GetMe"}}), "members", member)["last_active"].none();
    };
    EXPECT_TRUE(seen(ann, "3") && seen(bob, "2"));
    EXPECT_EQ(codeAs(bob, {{"c", "FriendsListBlock2"}, {"userId", 2}}), 1);
    EXPECT_FALSE(seen(ann, "3") || seen(bob, "2"));
    EXPECT_TRUE(seen(ann, "2"));
    const Map look{{"c", "ClubQuickView"}, {"clubId", club}};
    EXPECT_EQ(codeAs(bob, {{"c", "AlliancesLeave"}}), 1);
    EXPECT_TRUE(told(as(bob, look), "members", "2")["last_active"].none());
}

TEST_F(ClubPeopleTest, AClubShowsAtTheFirstLookWhatItHasDone) {
    Value look = as(bob, {{"c", "ClubQuickView"}, {"clubId", 9005}});
    EXPECT_GT(told(look, "stats", "event_score")["c"].number(), 0);
}

TEST_F(ClubPeopleTest, AMemberMayNotDoWhatHisRankDoesNotAllow) {
    const std::vector<Map> attempts{
        info("Bob’s Lodge", "Tea at six.", "", 0),
        info("Moose Lodge", "Bob was here.", "", 0),
        info("Moose Lodge", "Tea at six.", "News from Bob", 0),
        info("Moose Lodge", "Tea at six.", "", 2),
        {{"c", "AlliancesUpdateMinLevel"}, {"minLevel", 30}},
        {{"c", "AlliancesSetRank"}, {"userid", 2}, {"allianceRank", 3}},
        {{"c", "AlliancesSetRank"}, {"userid", 3}, {"allianceRank", 2}},
        {{"c", "AlliancesKick"}, {"userid", 2}},
        {{"c", "AlliancesPasscodeReset"}},
        {{"c", "AlliancesInvite"}, {"whoId", 1}},
        {{"c", "AlliancesGlobalInvite"}},
        {{"c", "AlliancesRecruitUserSearch"}, {"query", "lamp"}, {"results", 5}},
    };
    for (const Map& attempt : attempts) EXPECT_EQ(codeAs(bob, attempt), 0) << Json::write(attempt);
    EXPECT_EQ(codeAs(bob, info("Moose Lodge", "Tea at six.", "", 0)), 1) << "he changes nothing";
    credential = ann;
    EXPECT_EQ(code({{"c", "AlliancesKick"}, {"userid", 2}}), 0) << "herself";
    EXPECT_EQ(setRank(ann, 2, 3), 0);
    EXPECT_EQ(setRank(ann, 3, 3), 0) << "one step at a time";
}

TEST_F(ClubPeopleTest, OnlyThosePassWhoKnowTheWord) {
    EXPECT_EQ(codeAs(ann, info("Moose Lodge", "Tea at six.", "", 1)), 1);
    std::string word = passcode();
    ASSERT_EQ(word.size(), 6u);
    for (const char* question : {"GetMe", "AlliancesSync", "ClubCollection"})
        EXPECT_EQ(Json::write(as(bob, {{"c", question}})).find(word), std::string::npos) << question;

    enter("carl");
    Map join{{"c", "AlliancesJoin"}, {"allianceId", club}};
    EXPECT_EQ(code(join), -10);
    EXPECT_EQ(foundBy("Moose Lodge"), 0u);
    EXPECT_EQ(Json::write(post({{"c", "ClubQuickView"}, {"clubId", club}})).find(word), std::string::npos);
    EXPECT_EQ(foundBy(word), 1u);
    std::string carl = credential;
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesPasscodeReset"}}), 1);
    join.set("passcode", word);
    EXPECT_EQ(codeAs(carl, join), -10) << "the old one";
    join.set("passcode", passcode());
    EXPECT_EQ(codeAs(carl, join), 1);
}

TEST_F(ClubPeopleTest, RanksGoUpStepByStepAndTheHostHandsHisOver) {
    EXPECT_EQ(setRank(ann, 3, 2), 1);
    EXPECT_EQ(setRank(ann, 3, 3), 1);
    EXPECT_EQ(codeAs(bob, info("Moose Lodge", "Cake, too.", "Bring a spoon", 0)), 1);
    EXPECT_EQ(told(as(ann, {{"c", "GetMe"}}), "personal")["alliance_news_seen"].integer(), 0);
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesSeenNews"}}), 1);
    EXPECT_EQ(codeAs(bob, {{"c", "AlliancesKick"}, {"userid", 2}}), 0) << "she is above him";
    EXPECT_EQ(setRank(ann, 3, 4), 1);
    EXPECT_EQ(rankOf("3"), 4);
    EXPECT_EQ(rankOf("2"), 3);
    EXPECT_EQ(setRank(bob, 2, 3), ReplyCode::settled) << "somebody was quicker";
    EXPECT_EQ(setRank(bob, 2, 2), 1);
    for (int answer : {1, ReplyCode::settled}) EXPECT_EQ(codeAs(bob, {{"c", "AlliancesKick"}, {"userid", 2}}), answer);
    EXPECT_EQ(told(as(ann, {{"c", "GetMe"}}), "users")["alliance"], Value(0));
    const Map back{{"c", "AlliancesJoin"}, {"allianceId", 10001}};
    EXPECT_EQ(codeAs(ann, back), -10) << "she does not come back at once";
    size_t offered = foundBy("");
    Clock::current().advance(86400);
    EXPECT_EQ(foundBy(""), offered + 1) << "nor is she asked to";
    EXPECT_EQ(codeAs(ann, back), 1);
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesLeave"}}), 1);
    EXPECT_EQ(codeAs(bob, {{"c", "AlliancesLeave"}}), 1);
    EXPECT_EQ(foundBy("Moose Lodge"), 0u) << "nobody is left";
    EXPECT_EQ(codeAs(bob, {{"c", "AlliancesJoin"}, {"allianceId", 9003}}), 1);
    EXPECT_EQ(told(as(bob, {{"c", "GetMe"}}), "personal")["alliance_news_seen"], Value(0)) << "another club’s";
}

TEST_F(ClubPeopleTest, WordsThatWereLongOnTheirWayDoNotUndoNewerOnes) {
    for (int rank : {2, 3}) EXPECT_EQ(setRank(ann, 3, rank), 1);
    const std::string asked = std::to_string(static_cast<int64_t>(Clock::current().utc()));
    Clock::current().advance(60);
    Map note{{"c", "AlliancesUpdateInfo"}, {"descriptionPrivate", "Bring a ladle."}};
    EXPECT_EQ(codeAs(bob, note), 1);
    note.set("descriptionPrivate", "Bring a spoon.");
    credential = ann;
    EXPECT_EQ(post(note, asked + "-1")["code"], Value(ReplyCode::settled));
    EXPECT_EQ(codeAs(ann, note), 1);
}

TEST_F(ClubPeopleTest, WordsThatWereWrittenWhileTheClockRanAheadCanBeChangedWhenItIsRightAgain) {
    constexpr double day = 86400, ahead = 20 * day;
    Clock::current().advance(ahead);
    Map note{{"c", "AlliancesUpdateInfo"}, {"descriptionPrivate", "Bring a ladle."}};
    EXPECT_EQ(codeAs(ann, note), 1);
    Clock::current().advance(-ahead);
    post({{"c", "Heartbeat"}});
    Clock::current().advance(day);
    note.set("descriptionPrivate", "Bring a spoon.");
    EXPECT_EQ(codeAs(ann, note), 1);
}

TEST_F(ClubPeopleTest, AHostWhoIsAwayForAMonthLosesOneRankAndReadsWhy) {
    constexpr double month = 30 * 86400;
    for (double away : {month - 60, 120.0, 86400.0}) {
        Clock::current().advance(away);
        for (const char* upkeep : {"AlliancesIdleDemote", "AlliancesFillMinRanks"})
            EXPECT_EQ(codeAs(bob, {{"c", upkeep}}), 1);
        EXPECT_EQ(told(as(bob, {{"c", "GetMe"}}), "members", "2")["rank"], Value(away < month - 60 ? 3 : 4));
    }
    Value hers = as(ann, {{"c", "GetMe"}});
    EXPECT_EQ(told(hers, "messages", "1")["body"], Value("19014"));
    EXPECT_EQ(told(hers, "members", "3")["rank"], Value(4));
}

TEST_F(ClubPeopleTest, AnInvitationComesAsALetterAndHoldsOnce) {
    Map invite{{"c", "AlliancesInvite"}, {"whoId", 1}};
    EXPECT_EQ(codeAs(ann, invite), 1);
    EXPECT_EQ(codeAs(ann, invite), -7);
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesInvite"}, {"whoId", 3}}), 0) << "he is in it";
    EXPECT_EQ(codeAs(ann, info("Moose Lodge", "Tea at six.", "", 2)), 1);
    EXPECT_EQ(codeAs(ann, invite), -9) << "the door is closed";
    EXPECT_EQ(codeAs(ann, info("Moose Lodge", "Tea at six.", "", 0)), 1);
    std::string lamp = enter("lamp");
    ASSERT_EQ(told(post({{"c", "GetMe"}}), "messages", "1")["body"], Value("12"));
    Map accept{{"c", "AlliancesInviteAccept"}, {"messageId", 1}};
    EXPECT_EQ(code(accept), -7) << "a beginner";
    game->store().objects.save({"user", "1"}, {"users", "", R"({"name":"Lamp","level":12,"alliance":0})"});
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesInviteCancel"}, {"userid", 1}}), 1);
    EXPECT_EQ(codeAs(lamp, accept), -4);
    EXPECT_EQ(codeAs(ann, invite), -7) << "no heap of letters";
    Clock::current().advance(86400);
    EXPECT_EQ(codeAs(ann, invite), 1);
    Clock::current().advance(86400);
    EXPECT_EQ(codeAs(ann, invite), 1);
    EXPECT_TRUE(told(as(lamp, {{"c", "GetMe"}}), "messages", "2").none()) << "the last one holds";
    accept.set("messageId", 3);
    EXPECT_EQ(codeAs(lamp, accept), 1);
    EXPECT_EQ(codeAs(lamp, accept), -5);
    EXPECT_EQ(told(as(lamp, {{"c", "GetMe"}}), "users")["alliance"], Value(club));
    EXPECT_EQ(codeAs(lamp, {{"c", "AlliancesLeave"}}), 1);
    EXPECT_TRUE(told(as(lamp, {{"c", "GetMe"}}), "messages", "3").none()) << "it has brought him there once";
}

TEST_F(ClubPeopleTest, WhoThrowsAnInvitationAwayIsInvitedNoMore) {
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesInvite"}, {"whoId", 1}}), 1);
    EXPECT_FALSE(told(as(ann, {{"c", "AlliancesSync"}}), "invites", "1").none());
    EXPECT_EQ(codeAs(enter("lamp"), {{"c", "MessagesDelete"}, {"messageId", 1}}), 1);
    EXPECT_TRUE(told(as(ann, {{"c", "AlliancesSync"}}), "invites", "1").none());
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesInvite"}, {"whoId", 1}}), -7) << "he is not asked again at once";
}

TEST_F(ClubPeopleTest, WhenTheHostGoesAnotherLeadsAndTheLastTakesAllInvitationsAlong) {
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesInvite"}, {"whoId", 1}}), 1);
    EXPECT_EQ(codeAs(ann, {{"c", "DeleteAccount"}}), 1);
    EXPECT_EQ(told(as(bob, {{"c", "GetMe"}}), "members", "3")["rank"], Value(4));
    std::string lamp = enter("lamp");
    EXPECT_FALSE(told(post({{"c", "GetMe"}}), "messages", "1").none());
    EXPECT_EQ(codeAs(bob, {{"c", "AlliancesLeave"}}), 1);
    EXPECT_TRUE(told(as(lamp, {{"c", "GetMe"}}), "messages", "1").none());
}

TEST_F(ClubPeopleTest, AnInvitedToadComesAndWhoHasAShelfTakesNoInvitation) {
    Map toad{{"c", "AlliancesInvite"}, {"whoId", 900010}}, other{{"c", "AlliancesInvite"}, {"whoId", 900009}};
    EXPECT_EQ(as(ann, {{"c", "GetPlayerCard"}, {"userId", "900009"}})["enabled_club_invites"], Value(1))
        << "none, that is";
    EXPECT_EQ(codeAs(ann, other), 0);
    for (const char* guest : {"one", "two", "three", "four"}) {
        enter(guest);
        EXPECT_EQ(code({{"c", "AlliancesJoin"}, {"allianceId", 9001}}), 1);
    }
    EXPECT_EQ(codeAs(ann, other), 0) << "he gets his chair back when one of them leaves";
    EXPECT_EQ(codeAs(ann, toad), 1);
    Clock::current().advance(60);
    EXPECT_FALSE(told(as(ann, {{"c", "AlliancesSync"}}), "members", "900010").none());
    EXPECT_EQ(setRank(ann, 900010, 2), 1);
    EXPECT_EQ(setRank(ann, 900010, 3), 1);
    EXPECT_EQ(setRank(ann, 900010, 4), 0) << "a regular would never give it back";
}

TEST_F(ClubPeopleTest, AToadWhomTheHostHasPutOutIsNotTheNextToCome) {
    auto isThere = [this](const char* toad) {
        return !told(as(ann, {{"c", "AlliancesSync"}}), "members", toad).none();
    };
    Clock::current().advance(60);
    EXPECT_TRUE(isThere("900010"));
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesKick"}, {"userid", 900010}}), 1);
    Clock::current().advance(3600);
    EXPECT_FALSE(isThere("900010"));
    EXPECT_TRUE(isThere("900020"));
}

TEST_F(ClubPeopleTest, ToadsComeIntoAClubByInvitationWhenEverybodyIsAsked) {
    auto members = [this] {
        Value told = as(ann, {{"c", "AlliancesSync"}});
        return std::ranges::count_if(*told["ins"].ifList(),
                                     [](const Value& each) { return each["meta"]["row_set"].text() == "members"; });
    };
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesUpdateInfo"}, {"joinRules", 1}}), 1);
    Clock::current().advance(86400);
    EXPECT_EQ(members(), 2);
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesGlobalInvite"}}), 1);
    Clock::current().advance(60);
    EXPECT_EQ(members(), 3);
    Clock::current().advance(86400);
    EXPECT_EQ(members(), 6) << "one in each of its four hours";
    EXPECT_EQ(codeAs(ann, {{"c", "AlliancesGlobalInvite"}}), 1);
    Clock::current().advance(60);
    EXPECT_EQ(members(), 7) << "and when they are asked again";
}
