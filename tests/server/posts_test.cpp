#include <filesystem>
#include <fstream>

#include "base/life/guard.hpp"
#include "base/time/random.hpp"
#include "common/base/conversions.hpp"
#include "engine/assets/picture.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/settling.hpp"
#include "tests/server/post_test.hpp"

using testing::ElementsAre;

namespace {
void earn(CommandCall& call, int64_t amount) {
    TabulonRowPtr tokens = call.me()["currencies"]->getOrCreate(27);
    tokens->set("amount", tokens->getLong("amount") + amount);
}

struct BellRung {
    int64_t times;
};
const Hearing<BellRung> payForBell([](CommandCall& call, const BellRung& bell) { earn(call, bell.times); });
const Hearing<BellRung> scoreBell([](CommandCall& call, const BellRung& bell) {
    call.store.scores.add({"bells"}, call.player(), bell.times);
});

// Does something in every way that a command can, and then ends as it is told.
const Command ringBell("TestRingBell", [](CommandCall& call) {
    announce(call, BellRung{call.number("times")});
    call.tell(call.number("neighbour"), "bell", {{"times", call.number("times")}});
    if (call.text("end") == "throw") throw GameError("the rope has torn");
    if (call.text("end") == "refuse") call.refuse(-2);
    call.need(call.text("end") != "need", -3);
});

// They sleep in all other tests.
bool interestIsPaid = false, clockIsBroken = false;
std::vector<int64_t> secondsOfBrokenClock;
const Settling interest("test interest", [](CommandCall& call, Elapsed time) {
    if (interestIsPaid) earn(call, time.times(60));
});
const Settling brokenClock("test jammed clock", [](CommandCall& call, Elapsed time) {
    if (!interestIsPaid) return;
    secondsOfBrokenClock.push_back(time.until - time.from);
    if (!clockIsBroken) return;
    earn(call, 1000);
    throw GameError("it has jammed");
});

struct Listening : Peer {
    std::vector<Value> heard;
    bool relieved = false;  // the player goes on elsewhere
    void send(std::string text) override {
        Value frame = Json::read(text);
        if (frame["c"].text() == "p2p") heard.push_back(frame);
        relieved |= frame["cmd"].text() == "sessionExpired";
    }
    void close() override {}
};

struct SocketPostTest : PostTest {
    // Of the player who has signed in last.
    std::shared_ptr<Listening> connect(int player) {
        auto peer = std::make_shared<Listening>();
        game->welcome(peer);
        Value key = told(post({{"c", "ChatKeyReset"}}), "personal")["chat_key"];
        peer->onMessage(Json::write(Map{{"c", "auth"}, {"userId", player}, {"key", key}}));
        return peer;
    }
};
}  // namespace

TEST_F(PostTest, AKeyThatComesAgainGetsItsReplyAndNothingElseDoes) {
    give("currencies", "14", R"({"amount": 1000})");
    double before = tokens(), bought = tokensIn("shop_items", "1");
    Map purchase{{"c", "ShopBuy"}, {"id", "1"}};
    EXPECT_EQ(post(purchase, "first")["code"], Value(1));
    restart();
    EXPECT_EQ(post(purchase, "second")["code"], Value(1));  // alike in all else
    EXPECT_EQ(tokens(), before + 2 * bought);

    // However late, and though there are no tickets to pay for it again.
    Clock::current().advance(3600);
    signIn("lamp");
    give("currencies", "14", R"({"amount": 0})");
    EXPECT_EQ(post(purchase, "first")["code"], Value(1));
    EXPECT_EQ(post(purchase, "third")["code"], Value(-3));
    EXPECT_EQ(tokens(), before + 2 * bought);

    signIn("candle");
    EXPECT_EQ(post({{"c", "ShopBuy"}, {"id", "0"}}, "first")["code"], Value(0));
}

TEST_F(PostTest, NeitherVisitsElsewhereNorMereSignInsSilenceADeviceThatSlept) {
    post({{"c", "LogSession"}});
    std::string visit = credential;
    for (int i = 0; i < 60; ++i) {
        signIn("lamp");
        post({{"c", i % 2 ? "LogSession" : "GetMe"}});
    }
    credential = visit;
    EXPECT_EQ(code({{"c", "Heartbeat"}}), 1);
}

TEST_F(PostTest, ChangedRowsAreToldUntilTheDeviceKnowsThem) {
    int64_t known = post({{"c", "GetMe"}})["change"].integer();
    post({{"c", "SetName"}, {"name", "Ada"}}, "lost", known);
    Value reply = post({{"c", "Heartbeat"}}, "", known);
    EXPECT_EQ(told(reply, "users")["name"], Value("Ada"));
    EXPECT_TRUE(told(post({{"c", "Heartbeat"}}, "", reply["change"].integer()), "users").none());
    EXPECT_FALSE(told(post({{"c", "Heartbeat"}}, "", 1'000'000), "users").none()) << "it was another server's";
}

TEST_F(SocketPostTest, AnAccountThatWasFirstUsedByANewcomerGoesToWhoHasPlayed) {
    give("stats", "games_completed", R"({"name": "games_completed", "c": 3})");
    EXPECT_EQ(signIn("candle", "ann"), 2);
    auto newcomer = connect(2);
    EXPECT_EQ(signIn("lamp", "ann", 2), 2) << "a device that stays signed in stays who it is";
    EXPECT_EQ(signIn("lamp", "ann"), 1);
    EXPECT_TRUE(newcomer->relieved);
    EXPECT_EQ(signIn("candle", "ann"), 1) << "the progress has come along";
    EXPECT_EQ(signIn("", "ann"), 1);
    EXPECT_EQ(signIn("candle"), 2);

    EXPECT_EQ(signIn("pen", "bea"), 3);
    EXPECT_EQ(signIn("candle", "bea"), 3) << "neither of them has played";
    game->store().objects.save({"user", "3"}, {"iaps", "1", R"({"type": 1})"});
    EXPECT_EQ(signIn("lamp", "bea"), 3) << "nobody loses what he has begun";
    EXPECT_EQ(signIn("", "bea"), 3);
}

TEST_F(SocketPostTest, WhatAGameHasCountedIsKeptWhateverItAsksFor) {
    Map refused{{"c", "ShopBuy"},
                {"_stats", Bytes::toBase64(R"(["spins", "spins", 7, ""])")},
                {"_bd", Bytes::toBase64(R"([{"_type": "puzzle_open", "data": "{\"id\":3}"}])")}};
    EXPECT_EQ(code(refused), 0);
    post(refused, "lost");
    post(refused, "lost");
    auto kept = [this](const char* name) {
        return Json::read(game->store().objects.row({"user", "1"}, "_statistics", name));
    };
    EXPECT_EQ(kept("spins")["c"], Value(4));
    EXPECT_EQ(kept("puzzle_open")["c"], Value(2));
    EXPECT_EQ(kept("puzzle_open")["data"], Value(R"({"id":3})"));
    EXPECT_EQ(code({{"c", "AnalyticsPermission"}, {"optedOut", "1"}}), 1);
    post(refused);
    EXPECT_EQ(kept("spins")["c"], Value(4)) << "he has switched that off";
}

TEST_F(SocketPostTest, ACommandHappensWholeOrNotAtAll) {
    auto neighbour = connect(1);
    signIn("candle");
    auto ringer = connect(2);
    double before = tokens();

    List parts;
    for (auto [times, end] : {std::pair(1, ""), {10, "throw"}, {100, "refuse"}, {1000, "need"}, {10000, ""}})
        parts.add(Map{{"c", "TestRingBell"}, {"times", times}, {"neighbour", 1}, {"end", end}});
    Map batch{{"c", "Batch"}, {"batches", Json::write(parts)}};
    post(batch, "bells");
    EXPECT_EQ(Json::write(post(batch, "bells")["batches"]),
              R"([{"code":1},{"code":0},{"code":-2},{"code":-3},{"code":1}])");

    EXPECT_EQ(tokens(), before + 10001);
    EXPECT_EQ(Store(database).scores.of({"bells"}, 2), 10001);
    EXPECT_EQ(Json::write(List{neighbour->heard.at(0), neighbour->heard.back()["times"], neighbour->heard.size()}),
              R"([{"c":"p2p","times":1,"cmd":"bell","from":"2"},10000,2])");
    EXPECT_TRUE(ringer->heard.empty());
}

TEST_F(SocketPostTest, AMessageReachesEachRecipientOnce) {
    auto ada = connect(1);
    signIn("candle");
    auto ben = connect(2);
    post({{"c", "FriendsListAsk"}, {"userId", 1}});
    List to;
    for (int i = 0; i < 500; ++i) to.add("1");
    ben->onMessage(Json::write(Map{{"c", "p2p"}, {"cmd", "FREQ"}, {"to", Json::write(to)}}));
    EXPECT_EQ(ada->heard.size(), 1u);
}

TEST_F(SocketPostTest, TheDeviceThatWasStartedLastPlays) {
    EXPECT_EQ(code({{"c", "LogSession"}}), 1);
    auto older = connect(1);
    std::string olderCredential = credential;
    signIn("lamp");
    EXPECT_EQ(code({{"c", "LogSession"}}), 1);
    EXPECT_TRUE(older->relieved);

    EXPECT_EQ(code({{"c", "BingoGameBegin"}, {"bingoRoom", 1}, {"cardAmount", 1}}), 1);
    std::swap(credential, olderCredential);
    EXPECT_EQ(code({{"c", "BingoGameReimburse"}}), 0);
    post({{"c", "BingoGameQuit"}});
    EXPECT_EQ(code({{"c", "BingoGameBegin"}, {"bingoRoom", 1}, {"cardAmount", 1}}), 0) << "nobody is there to play it";
    EXPECT_EQ(code({{"c", "DeleteAccount"}}), 0);
    Value chat = post({{"c", "ChatKeyReset"}});
    EXPECT_EQ(chat["code"], Value(0));
    EXPECT_EQ(told(chat, "personal")["chat_key"], Value("")) << "or it would not hear that it is over";
    std::swap(credential, olderCredential);
    EXPECT_EQ(code({{"c", "BingoGameReimburse"}}), 1) << "the other device has ended this one's round";
}

TEST_F(PostTest, WhatHeHasGivenUpOnAnotherDeviceIsNotDoneLater) {
    give("users", "", R"({"name": "Lamp", "level": 12})");
    post({{"c", "LogSession"}});
    std::string left = credential;
    signIn("lamp");
    post({{"c", "LogSession"}});
    ASSERT_EQ(code({{"c", "AlliancesJoin"}, {"allianceId", 9001}}), 1);
    constexpr int goldenWheel = 2;
    give("currencies", "23", R"({"type": 23, "amount": 1})");
    Value prize = post({{"c", "DailySpinBegin"}, {"wheelId", goldenWheel}})["payout_id"];
    for (const Map& wish : {Map{{"c", "AlliancesGlobalInviteAccept"}, {"allianceId", 9002}},
                            Map{{"c", "MiniGameStart"}}, Map{{"c", "DailySpinPay"}, {"payoutId", prize}}}) {
        std::swap(credential, left);
        EXPECT_EQ(code(wish), 0) << Json::write(wish);
        std::swap(credential, left);
        EXPECT_EQ(code(wish), 1) << Json::write(wish);
    }
}

TEST_F(PostTest, AnAccountsPictureDoesNotReplaceHisOwnPhoto) {
    Map ofAnAccount{{"c", "SetImage"}, {"url", "https://network.example/lamp.png"}, {"method", 1}};
    EXPECT_EQ(code(ofAnAccount), 1);
    EXPECT_EQ(code({{"c", "AvatarUpload"}, {"avatar", Picture(64, 64).png()}}), 1);
    EXPECT_EQ(code(ofAnAccount), 0);
}

TEST_F(PostTest, TimeIsSettledOnceWhateverElseFails) {
    double before = tokens();
    auto after = [&](double seconds) {
        Clock::current().advance(seconds);
        post({{"c", "TestRingBell"}, {"times", 5}, {"end", "throw"}});
        return tokens() - before;
    };
    interestIsPaid = true;
    EXPECT_EQ(after(90), 1);
    restart();
    EXPECT_EQ(after(30), 2);
    EXPECT_THAT(secondsOfBrokenClock, ElementsAre(90, 30));

    clockIsBroken = true;
    EXPECT_EQ(after(60), 3);
    clockIsBroken = false;
    EXPECT_EQ(after(60), 4);
    EXPECT_EQ(secondsOfBrokenClock.back(), 120);

    EXPECT_EQ(after(-600), 4);
    EXPECT_EQ(after(600), 4);
    interestIsPaid = false;
    secondsOfBrokenClock.clear();
}

TEST(Elapsed, CountsWhatFallsDue) {
    EXPECT_EQ((Elapsed{60, 119}.times(60)), 0);
    EXPECT_EQ((Elapsed{59, 120}.times(60)), 2);
    EXPECT_EQ((Elapsed{0, 10}.times(60, 5)), 1);
    EXPECT_EQ((Elapsed{0, 10 * 86400}.lately().times(86400)), 3);
}

TEST_F(PostTest, PlayersSetOnlyWhatIsTheirsToChoose) {
    struct Case {
        const char *command, *flag, *value;
        int code;
    };
    for (auto [command, flag, value, expected] : {
             Case{"SettingUser", "name", "Ada", 1},
             {"SettingUser", "name", "Ada of the Upper Reading Room", -3},
             {"SettingUser", "image", "https://pictures.example/ada.png", 1},
             {"SettingUser", "image", "http://127.0.0.1:8080/restart", 0},
             {"SettingUser", "image", "file:///etc/passwd", 0},
             {"SettingUser", "level", "99", 0},
             {"SettingUser", "regular", "1", 0},
             {"SettingPersonal", "fourCardOn", "-1", 1},
             {"SettingPersonal", "tos_accepted", "9", 0},
         })
        EXPECT_EQ(code({{"c", command}, {"flag", flag}, {"value", value}}), expected) << flag << " " << value;
}

TEST_F(PostTest, TheNameThatHeWasGivenFollowsHisLanguageUntilHeChoosesOne) {
    auto nameIn = [this](const char* language) {
        post({{"c", "LangSet"}, {"lang", language}});
        return row("users", "")["name"];
    };
    auto asked = [this] {
        signIn("candle");
        std::string reply = Json::write(post({{"c", "FriendsListAsk"}, {"userId", "1"}}, "ask"));
        signIn("lamp");
        return reply;
    };
    const Value english = row("users", "")["name"];
    EXPECT_TRUE(english.text().ends_with(" 1"));
    EXPECT_THAT(asked(), testing::HasSubstr(english.text()));
    const Value german = nameIn("de");
    EXPECT_NE(german, english);
    EXPECT_THAT(asked(), testing::HasSubstr(german.text())) << "the reply that was kept for her";
    EXPECT_NE(nameIn("es"), german);
    EXPECT_EQ(nameIn("en"), english);
    change("users", "", {{"lang", "de"}});
    post({{"c", "LogSession"}});
    EXPECT_EQ(row("users", "")["name"], german) << "he had an English one before there were others";
    post({{"c", "SetName"}, {"name", english}});
    EXPECT_EQ(nameIn("de"), english) << "he likes it";
}

TEST_F(PostTest, TheNewestCopyOfADeviceIsKept) {
    auto save = [&](int sequence, const char* data) {
        return code({{"c", "CloudSave"}, {"sequence", sequence}, {"blob", Helpers::CompressString(data)}});
    };
    EXPECT_NE(code({{"c", "CloudLoad"}}), 1);
    EXPECT_EQ(save(2, R"({"local": {"a": 2}})"), 1);
    EXPECT_NE(save(1, R"({"local": {"a": 1}})"), 1);
    EXPECT_NE(save(3, "no map"), 1);
    EXPECT_NE(code({{"c", "CloudSave"}, {"sequence", 4}, {"blob", "SGVsbG8="}}), 1);
    EXPECT_EQ(post({{"c", "CloudLoad"}})["blob"].text(), R"({"local": {"a": 2}})");
}

TEST_F(PostTest, OnlySignedPostsCount) {
    Map fields{{"c", "SetName"}, {"name", "Ada"}, {"auth", credential}, {"sig", "00000000"}};
    EXPECT_EQ(Json::read(game->answer({"/index.php", {fields, {}}}).body)["code"], Value(0));
    credential = "somebody else";
    EXPECT_EQ(code({{"c", "SetName"}, {"name", "Ada"}}), 0);
}

TEST_F(PostTest, DamagedPostsChangeNothing) {
    Random& random = Random::current();
    random.seed(1);
    Map fields{{"c", "SetName"}, {"name", "Ada"}, {"auth", credential}};
    std::string whole = "sig=" + Signature::make(fields);
    for (auto& [name, value] : fields) whole += "&" + name.string() + "=" + std::string(value.text());
    int64_t before = game->store().objects.lastChange();
    for (int times = 0; times < 2000; ++times) {
        std::string body = whole;
        auto place = [&] { return static_cast<size_t>(random.integer(0, std::ssize(body))); };
        for (int64_t damage = random.integer(1, 4); damage > 0; --damage) {
            body[place()] = static_cast<char>(random.integer(0, 256));
            if (random.percent(30)) body.insert(place(), body.substr(place(), 9));
            if (random.percent(30)) body.erase(place(), 5);
        }
        auto form = Form::read("application/x-www-form-urlencoded", body);
        if (!form || form->fields["sig"].text() == Signature::make(form->fields)) continue;  // it only looked damaged
        game->answer({"/index.php", *form, body.substr(0, 9), body.substr(5, 9)});
    }
    EXPECT_EQ(game->store().objects.lastChange(), before);
}

TEST_F(PostTest, HostilePostsDoNoHarm) {
    for (const char* batches : {"", "{", "[1,[],{}]", "[{\"c\":\"Batch\",\"batches\":\"[]\"}]", "[{\"c\":[]}]"})
        EXPECT_TRUE(post({{"c", "Batch"}, {"batches", batches}}).ifMap()) << batches;
    for (const char* payload : {"", "e30=", "W10=", "!", "eyJEZXZpY2VJRCI6MX0="}) {
        Value reply = Json::read(game->answer({"/authPE.php", {{{"payload", payload}}, {}}}).body);
        EXPECT_TRUE(reply["userId"].none()) << payload;
    }
    EXPECT_EQ(code({{"c", "SchedulerSync"}, {"hindsight", "-9223372036854775808"}, {"foresight", "1e99"}}), 1);
    for (const char* id : {"' OR 1=1", "4294967297", ""}) EXPECT_EQ(code({{"c", "ShopBuy"}, {"id", id}}), 0) << id;
}

TEST_F(PostTest, NothingTellsWhoHasLeft) {
    post({{"c", "SetName"}, {"name", "Ottilie"}});
    restart();
    signIn("candle");
    EXPECT_EQ(post({{"c", "FriendsListAsk"}, {"userId", "1"}}, "ask")["code"], Value(1));
    signIn("lamp");
    EXPECT_EQ(code({{"c", "SetName"}, {"name", "Tilly"}}), 1) << "so she is called there by another name";
    std::filesystem::copy(database, database + ".damaged");
    EXPECT_EQ(post({{"c", "DeleteAccount"}}, "farewell")["code"], Value(1));
    for (const auto& file : std::filesystem::directory_iterator(std::filesystem::path(database).parent_path())) {
        std::ifstream stored(file.path(), std::ios::binary);
        std::string bytes(std::istreambuf_iterator<char>(stored), {});
        for (const char* name : {"Ottilie", "Tilly"}) EXPECT_EQ(bytes.find(name), bytes.npos) << file.path();
    }
    restart();
    EXPECT_EQ(post({{"c", "DeleteAccount"}}, "farewell")["code"], Value(1)) << "its reply had got lost";
    EXPECT_NE(post({{"c", "DeleteAccount"}}, "again")["code"], Value(1));
}

TEST_F(PostTest, WhatStandsBehindADeletionInItsPostBringsNothingBack) {
    post({{"c", "Batch"}, {"batches", R"([{"c": "DeleteAccount"}, {"c": "SetName", "name": "Tilly"}])"}});
    EXPECT_TRUE(game->store().objects.load({"user", "1"}).empty());
}

TEST_F(PostTest, WhoeverHasLostRowsPlaysOnWithTheOthers) {
    post({{"c", "BonusCode"}, {"code", "MARIGOLD"}});
    double before = tokens();
    for (const char* rowSet : {"users", "personal"}) game->store().objects.save({"user", "1"}, {rowSet, "", ""});
    signIn("lamp");
    Value all = post({{"c", "GetMe"}});
    EXPECT_EQ(told(all, "users")["level"], Value(1));
    EXPECT_NE(told(all, "users")["name"].text(), "");
    EXPECT_EQ(told(all, "currencies", "27")["amount"].number(), before);
}
