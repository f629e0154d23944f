#include "server/commands/letters/letters.hpp"

#include <set>

#include "server/commands/clubs/club_week.hpp"
#include "server/commands/command.hpp"
#include "server/definitions/short_rule.hpp"
#include "server/regulars/regulars.hpp"
#include "tests/server/post_test.hpp"

namespace {
constexpr int64_t wholeDay = 86400;

// Ann is player 2, Bob 3. Bob is signed in.
struct LettersTest : PostTest {
    std::string ann;

    LettersTest() {
        Map supplies{{"12", Map{{"type", 12}, {"amount", 9}}}, {"13", Map{{"type", 13}, {"amount", 9}}}};
        game->beginNewPlayersAs(
            "new", {{"rows", Map{{"users", Map{{"", Map{{"level", 12}}}}}, {"crafting_items", supplies}}}});
        signIn("ann");
        ann = credential;
        signIn("bob");
    }
    void befriend() {
        EXPECT_EQ(code({{"c", "FriendsListAsk"}, {"userId", 2}}), 1);
        std::swap(credential, ann);
        EXPECT_EQ(code({{"c", "FriendsListAsk"}, {"userId", 3}}), 1);
        std::swap(credential, ann);
    }
    int64_t write(std::string_view text, int64_t to = 2) {
        return code({{"c", "MessagesCompose"}, {"userId", to}, {"message", text}, {"replyTo", -1}});
    }
    int64_t give(int64_t item, int64_t amount = 1, int64_t to = 2) {
        return code({{"c", "GiftingSendAmount"}, {"giftingType", 19200 + item}, {"recipient", to}, {"amount", amount}});
    }
    int64_t open(int64_t letter) { return code({{"c", "MessagesOpenAttachment"}, {"messageId", letter}}); }
    // The signed-in player's.
    std::vector<Value> letters() {
        std::vector<Value> found;
        Value reply = post({{"c", "GetMe"}});
        for (const Value& each : *reply["ins"].ifList())
            if (each["meta"]["row_set"] == Value("messages")) found.push_back(each["data"]);
        return found;
    }
    double supply(const char* item) { return told(post({{"c", "GetMe"}}), "crafting_items", item)["amount"].number(); }
    void within(int64_t player, const std::function<void(CommandCall&)>& work) {
        PlayerWorld server(game->definitions(), game->store().objects, player);
        CommandCall call{{}, server, game->store(), game->definitions(), static_cast<int64_t>(Clock::current().utc())};
        work(call);
        server.save();
    }
};
}  // namespace

TEST_F(LettersTest, TheServerJudgesWhatIsWrittenAndByWhom) {
    struct Case {
        std::string text;
        int64_t to, code;
    };
    const Case cases[] = {
        {"Dear Ann, 100% <b>yes</b>", 2, 1},
        {"   ", 2, 0},
        {"\u2800\u200b", 2, 0},
        {std::string(301, 'a'), 2, 0},
        {std::string(300, 'a'), 2, 1},
        {"to nobody", 77, -20},
        {"to me", 3, 0},
        {"fils de pute", 2, -6},
        {"to a regular", 900001, 1},
    };
    for (const Case& one : cases) EXPECT_EQ(write(one.text, one.to), one.code) << one.text;
    std::swap(credential, ann);
    EXPECT_EQ(letters().size(), 2u);
    auto rule = [&](int64_t rules) {
        return code({{"c", "MessagesSetSenderRules"}, {"messageFolderId", 1}, {"newSenderRules", rules}});
    };
    EXPECT_EQ(rule(0), 0);
    EXPECT_EQ(rule(2), 1);
    std::swap(credential, ann);
    EXPECT_EQ(write("a stranger"), -5);
    befriend();
    EXPECT_EQ(write("a friend"), 1);
    std::swap(credential, ann);
    EXPECT_EQ(rule(1), 1);
    EXPECT_EQ(code({{"c", "FriendsListBlock2"}, {"userId", 3}}), 1);
    EXPECT_EQ(write("she, too", 3), -5);
    std::swap(credential, ann);
    EXPECT_EQ(write("blocked"), -5);
}

TEST_F(LettersTest, NobodyIsFloodedWhateverHeThrowsAway) {
    for (int i = 0; i < 20; ++i) ASSERT_EQ(write("again"), 1);
    std::swap(credential, ann);
    for (const Value& letter : letters()) EXPECT_EQ(code({{"c", "MessagesDelete"}, {"messageId", letter["id"]}}), 1);
    std::swap(credential, ann);
    EXPECT_EQ(write("again"), -7);
    Clock::current().advance(wholeDay);
    EXPECT_EQ(write("again"), 1);
}

TEST_F(LettersTest, WhatLiesInALetterIsPaidOnce) {
    within(2, [](CommandCall& call) {
        for (int i = 0; i < 3; ++i)
            sendLetter(call, call.me(), {.text = 19000, .gift = *ShortRule::read("currencies/27 += 50")});
    });
    EXPECT_EQ(open(1), 0) << "it is not Bob’s";
    std::swap(credential, ann);
    double before = tokens();
    EXPECT_EQ(code({{"c", "MessagesDelete"}, {"messageId", 1}}), 0) << "with the gift in it";
    EXPECT_EQ(open(1), 1);
    EXPECT_EQ(open(1), 0);
    EXPECT_EQ(tokens(), before + 50);
    EXPECT_EQ(code({{"c", "MessagesOpenAttachment"}}), 1);
    EXPECT_EQ(code({{"c", "MessagesOpenAttachment"}}), 0);
    EXPECT_EQ(tokens(), before + 150);
    EXPECT_EQ(code({{"c", "MessagesDelete"}, {"messageId", 1}}), 1);
    EXPECT_EQ(code({{"c", "MessagesRead"}, {"folderId", -1}, {"senderId", -1}}), 1);
    for (const Value& letter : letters()) EXPECT_GT(letter["read_time"].integer(), 0);
    Clock::current().advance(15 * wholeDay);
    EXPECT_EQ(letters().size(), 0u);
}

TEST_F(LettersTest, GiftsHaveLimits) {
    constexpr int notForThem = -6, tooFew = -8, groupLimit = -11, recipientLimit = -12;
    std::swap(credential, ann);
    EXPECT_EQ(code({{"c", "FriendsListAsk"}, {"userId", 900001}}), 1);
    std::swap(credential, ann);
    EXPECT_EQ(give(12), notForThem) << "strangers, though neither is in a club";
    befriend();
    EXPECT_EQ(give(12, 1, 3), notForThem) << "himself";
    EXPECT_EQ(give(12, 0), 0);
    EXPECT_EQ(give(12, -3), 0);
    EXPECT_EQ(give(12, 10), tooFew);
    EXPECT_EQ(give(14), tooFew);
    EXPECT_EQ(give(12, 4), recipientLimit);
    EXPECT_EQ(give(12, 2), 1);
    EXPECT_EQ(give(13), 1);
    EXPECT_EQ(give(13), recipientLimit);
    EXPECT_EQ(supply("12"), 7);
    EXPECT_EQ(code({{"c", "FriendsListAsk"}, {"userId", 900001}}), 1);
    Clock::current().advance(120);
    EXPECT_EQ(give(12, 2, 900001), 1);
    EXPECT_EQ(give(12, 1, 900001), groupLimit);
    EXPECT_EQ(letters().size(), 0u);
    Clock::current().advance(601 + wholeDay);
    auto isThanks = [](const Value& letter) { return letter["attachment"] == Value("[]"); };
    EXPECT_EQ(std::ranges::count_if(letters(), isThanks), 1) << "when the regular has come in";
    EXPECT_EQ(give(13), 1);

    std::swap(credential, ann);
    EXPECT_EQ(code({{"c", "MessagesOpenAttachment"}}), 1);
    EXPECT_EQ(supply("12"), 11);
    EXPECT_EQ(supply("13"), 11);
}

TEST_F(LettersTest, FromWhomHeWantsNoLettersHeHasNoneNotEvenThanks) {
    const std::pair<const char*, Map> unwanted[] = {
        {"carl", {{"c", "FriendsListBlock2"}, {"userId", 900001}}},
        {"dora", {{"c", "MessagesSetSenderRules"}, {"messageFolderId", 1}, {"newSenderRules", 3}}}};
    for (auto& [reader, rule] : unwanted) {
        signIn(reader);
        EXPECT_EQ(code({{"c", "FriendsListAsk"}, {"userId", 900001}}), 1);
        Clock::current().advance(120);
        EXPECT_EQ(give(12, 1, 900001), 1);
        EXPECT_EQ(code(rule), 1);
        Clock::current().advance(601);
        EXPECT_EQ(letters().size(), 0u) << reader;
        Clock::current().advance(2 * wholeDay);
        EXPECT_EQ(letters().size(), 0u) << reader;
    }
}

TEST_F(LettersTest, SeveralKeepsakesGoTogetherOrNotAtAll) {
    befriend();
    std::string week;
    within(3, [&](CommandCall& call) {
        week = std::to_string(ClubWeek::now(call).id);
        for (int item : {1, 2})
            call.me()["club_collection_items"]->getOrCreateKey(std::to_string(item) + "|" + week)->set("amount", 2);
    });
    auto giveAll = [&](const char* what) {
        return code({{"c", "GiftingMultiSendAmount"}, {"recipient", 2}, {"group", 1}, {"giftingData", what}});
    };
    auto held = [&](const char* item) {
        return told(post({{"c", "GetMe"}}), "club_collection_items", item + ("|" + week))["amount"].number();
    };
    for (const char* wrong : {"", "{}", "[1]", R"({"1": 1, "2": 3})", R"({"1": 1, "2": -1})", R"({"1": 1, "x": 1})"})
        EXPECT_NE(giveAll(wrong), 1) << wrong;
    EXPECT_NE(giveAll(R"({"1": 1})"), 1) << "she has no club to use it in";
    std::swap(credential, ann);
    EXPECT_EQ(code({{"c", "AlliancesJoin"}, {"allianceId", 9004}}), 1);
    std::swap(credential, ann);
    EXPECT_EQ(held("1"), 2);
    EXPECT_EQ(giveAll(R"({"1": 1, "2": 2})"), 1);
    EXPECT_EQ(held("1"), 1);
    EXPECT_EQ(held("2"), 0);
    std::swap(credential, ann);
    EXPECT_EQ(code({{"c", "MessagesOpenAttachment"}}), 1);
    EXPECT_EQ(held("2"), 2);
}

TEST_F(LettersTest, APresentComesBackFromWhoHasGoneWithoutUnpackingIt) {
    befriend();
    EXPECT_EQ(give(12, 2), 1);
    std::swap(credential, ann);
    EXPECT_EQ(give(13, 1, 3), 1);
    EXPECT_EQ(code({{"c", "DeleteAccount"}}), 1);
    std::swap(credential, ann);
    EXPECT_EQ(code({{"c", "MessagesOpenAttachment"}}), 1);
    EXPECT_EQ(supply("12"), 9);
    EXPECT_EQ(supply("13"), 10) << "what she has given stays";
}

TEST_F(LettersTest, APresentOutlastsItsLetter) {
    befriend();
    EXPECT_EQ(give(12, 2), 1);
    within(2, [&](CommandCall& call) {
        ClubWeek week = ClubWeek::now(call);
        sendLetter(call, call.me(), {.text = 19000, .gift = week.payoutOf(1), .until = week.end});
    });
    std::swap(credential, ann);
    EXPECT_EQ(letters().size(), 2u);
    Clock::current().advance(15 * wholeDay);
    double purse = tokens();
    EXPECT_EQ(code({{"c", "SeasonRewardsClaim"}}), 1);
    EXPECT_EQ(supply("12"), 11);
    EXPECT_EQ(tokens(), purse + 10) << "for a keepsake of a week that is over";
}

TEST_F(LettersTest, WhatIsWrittenToSomebodyWhoIsAwayWaitsForHim) {
    befriend();
    Clock::current().advance(wholeDay);
    EXPECT_EQ(write("Where are you?"), 1);
    EXPECT_EQ(give(12), 1);
    std::swap(credential, ann);
    letters();  // she is in, but does not open the box
    Clock::current().advance(100 * wholeDay);
    EXPECT_EQ(letters().size(), 2u);
    EXPECT_EQ(code({{"c", "SeasonRewardsClaim"}}), 1);
    EXPECT_EQ(code({{"c", "MessagesOpenAttachment"}}), 0) << "she has that already";
    Clock::current().advance(13 * wholeDay);
    EXPECT_EQ(letters().size(), 2u);
    Clock::current().advance(2 * wholeDay);
    EXPECT_EQ(letters().size(), 0u);
    EXPECT_EQ(supply("12"), 10);
}

TEST_F(LettersTest, FriendlyRegularsWriteOnceADay) {
    EXPECT_EQ(code({{"c", "FriendsListAsk"}, {"userId", 900001}}), 1);
    Clock::current().advance(120);
    letters();
    for (int i = 0; i < 20; ++i) {
        Clock::current().advance(wholeDay / 2);
        letters();
    }
    EXPECT_NEAR(static_cast<double>(letters().size()), 10, 1);
    EXPECT_EQ(letters()[0]["sender"], Value("900001"));
    std::set<std::string> words;
    for (const Value& letter : letters()) words.insert(Json::write(letter["body"]));
    EXPECT_EQ(words.size(), letters().size()) << "each tells something new";
    Clock::current().advance(30 * wholeDay);
    EXPECT_NEAR(static_cast<double>(letters().size()), 3, 1) << "of a long absence only the last days";
}

TEST_F(LettersTest, WhoeverChangesHisFriendsAllDayHasNoMoreLetters) {
    for (int turn = 0; turn < 72; ++turn) {
        std::vector<Regular> here = Regulars::present(static_cast<int64_t>(Clock::current().utc()));
        int64_t regular = here[static_cast<size_t>(turn) % here.size()].id();
        EXPECT_EQ(code({{"c", "FriendsListAsk"}, {"userId", regular}}), 1);
        Clock::current().advance(wholeDay / 72.0);
        EXPECT_EQ(code({{"c", "FriendsListUnfriend"}, {"userId", regular}}), 1);
    }
    EXPECT_LE(letters().size(), 2u);
}
