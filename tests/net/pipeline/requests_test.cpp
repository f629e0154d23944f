#include "base/codec/bytes.hpp"
#include "net/diagnostics/big_data.hpp"
#include "net/pipeline/server_time.hpp"
#include "tests/net/server_test.hpp"

using namespace ServerBase;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {
const Command<Text> buy("Buy", {"id"});
const Command<> look("Look"), alone("AloneCommand", Way::Alone), urgent("Urgent", Way::AtOnceAlone),
    report("Report", Way::Lasting), news("News", Way::InPassing);

class RequestsTest : public ServerTest {
protected:
    std::vector<std::string> keys(const Map& post) {
        std::vector<std::string> all;
        for (auto& [key, value] : post) all.push_back(key.string());
        return all;
    }
};
}  // namespace

TEST_F(RequestsTest, WhatWasAskedInOneFrameTravelsTogetherAndInOrder) {
    answer = [](const Map& post) {
        return post["c"] == Value("Batch") ? R"({"code":1,"batches":[{"code":1},{"code":7}]})" : R"({"code":1})";
    };
    buy("1", tells());
    look(tells());
    buy("3", tells());
    EXPECT_EQ(commands(), "");
    frames(2);
    EXPECT_EQ(commands(), "Batch[Buy Look Buy]");
    frames();
    EXPECT_EQ(take(), "Buy:1 Look:7 Buy:0 ");  // the last has no part in the reply

    look(tells());
    alone(tells());
    look(tells());
    look(tells());
    urgent(tells());
    seconds(2);
    EXPECT_EQ(commands(), "Urgent Look AloneCommand Batch[Look Look]");
    EXPECT_EQ(take(), "Urgent:1 Look:1 AloneCommand:1 Look:1 Look:7 ");
}

TEST_F(RequestsTest, WhatThePlayerAsksDoesNotWaitForWhatTheGameAsksByItself) {
    http.hang("index.php");
    news();
    news();
    for (auto* command : {&look, &news}) {
        frames(2);
        (*command)();
    }
    frames(2);
    EXPECT_EQ(http.requests.size(), 2u) << "it waits for him";
}

// The server does all of a post as of the moment that its key tells.
TEST_F(RequestsTest, WhatFallsDueAfterALastingReportDoesNotTravelWithIt) {
    report();
    look();
    ServerTime::set(ServerTime::Now() + 1);
    look();
    look();
    seconds(2);
    EXPECT_EQ(commands(), "Batch[Report Look] Batch[Look Look]");
}

TEST_F(RequestsTest, WhatHasWaitedForHoursTravelsInPostsThatTheServerTakesWhole) {
    for (int i = 0; i < 450; ++i) look();
    seconds(2);
    EXPECT_EQ(http.requests.size(), 3u);
}

TEST_F(RequestsTest, WhoeverKeepsHisReplyIsNotKeptByIt) {
    for (int together : {1, 2}) {
        auto keeper = std::make_shared<std::shared_ptr<const Posting>>();
        std::weak_ptr watched = keeper;
        for (int i = 0; i < together; ++i)
            look([keeper](const ServerRequest& reply) { *keeper = reply.shared_from_this(); });
        keeper = nullptr;
        seconds(1);
        EXPECT_TRUE(watched.expired()) << together;
    }
}

TEST_F(RequestsTest, OneByOneWithoutBatches) {
    Config::setBatchServerRequests(false);
    look(tells());
    buy("1", tells());
    buy("2", tells());
    EXPECT_EQ(http.requests.size(), 1u);  // at once
    seconds(1);
    EXPECT_EQ(commands(), "Look Buy Buy");
    EXPECT_EQ(take(), "Look:1 Buy:1 Buy:1 ");
}

TEST_F(RequestsTest, AFormHasItsEnvelopeAndSignature) {
    ServerTime::set(86400);
    buy("7");
    frames(2);
    ASSERT_EQ(posts.size(), 1u);
    EXPECT_THAT(keys(posts[0]), ElementsAre("id", "c", "auth", "v", "b", "_t", "sig"));
    EXPECT_EQ(Json::write(posts[0]),
              R"({"id":"7","c":"Buy","auth":"credential","v":"1.71","b":"1","_t":"86400","sig":"df789a65"})");
}

TEST_F(RequestsTest, RetriesSoonThenLaterThenThePlayerDecides) {
    Action retry;
    ServerRequest::OnSocketError->add([&](Action again) { retry = again; });
    bool broken = true;
    std::vector<double> attempts;
    http.answer("index.php", [&](const HttpRequest& request) {
        attempts.push_back(Clock::current().gameTime());
        posts.push_back(fields(request));
        return HttpReply{true, broken ? 500 : 200, R"({"code":1})"};
    });
    buy("7", tells());
    look(tells());
    seconds(20);
    ASSERT_EQ(attempts.size(), 4u);
    EXPECT_LT(attempts[1] - attempts[0], 0.35);
    EXPECT_NEAR(attempts[2] - attempts[1], 1, 0.35);
    EXPECT_NEAR(attempts[3] - attempts[2], 4, 0.35);
    EXPECT_EQ(take(), "");
    ASSERT_TRUE(retry);

    broken = false;
    retry();
    retry();  // a button may be pressed twice
    seconds(1);
    EXPECT_EQ(attempts.size(), 5u);
    EXPECT_EQ(take(), "Buy:0 Look:0 ");
    for (const Map& post : posts) EXPECT_EQ(Json::write(post), Json::write(posts[0]));  // the server can tell
}

TEST_F(RequestsTest, WaitsForNobodyLongerThanFifteenSeconds) {
    http.hang("index.php");
    look(tells());
    seconds(14);
    EXPECT_EQ(http.requests.size(), 1u);
    seconds(2);
    EXPECT_EQ(http.requests.size(), 2u);
    http.online = false;
    seconds(60);
    EXPECT_EQ(http.requests.size(), 2u);  // nothing is sent without a network
    http.online = true;
}

TEST_F(RequestsTest, ARepeatedRequestTakesEarlierEventsAlong) {
    int attempt = 0;
    http.answer("index.php", [&](const HttpRequest& request) {
        posts.push_back(fields(request));
        if (++attempt == 1) BigData::Log("second");
        return HttpReply{true, attempt == 1 ? 500 : 200, R"({"code":1})"};
    });
    BigData::Log("first", {{"a", 1}});
    ServerTime::set(1000);
    seconds(1);
    ASSERT_GE(posts.size(), 2u);
    EXPECT_EQ(Bytes::fromBase64(posts[0]["_bd"].text()), R"([{"_type":"first","data":"{\"a\":1}"}])");
    EXPECT_EQ(Bytes::fromBase64(posts[1]["_bd"].text()),
              R"([{"_type":"first","data":"{\"a\":1}"},{"_type":"second","data":"{}"}])");
}

TEST_F(RequestsTest, AFailingCallbackHoldsUpNobody) {
    auto fails = [](const ServerRequest&) { throw GameError("no such label"); };
    look(fails, fails);
    buy("1", fails, fails);
    look(tells());
    seconds(1);
    EXPECT_EQ(commands(), "Batch[Look Buy Look]");
    EXPECT_EQ(take(), "Look:0 ");
    alone(fails, fails);
    look(tells());
    seconds(1);
    EXPECT_EQ(take(), "Look:1 ");
    EXPECT_THAT(logged, HasSubstr("no such label"));
}

TEST_F(RequestsTest, AnUnreadableReplyEndsItsRequestOnly) {
    for (const char* reply : {"", "<html>", "[1]", "{\"code\":1", "\"\"", "null"}) {
        answer = [=](const Map&) { return reply; };
        look(tells());
        seconds(1);
        EXPECT_EQ(take(), "Look:0 ") << reply;
    }
    EXPECT_THAT(logged, HasSubstr("Error parsing server response to \"Look\""));
}

TEST_F(RequestsTest, ARefusedGameOrPlayerSendsNothingMore) {
    ServerRequest::OnOldVersion->add([this] { tell("old"); });
    ServerRequest::OnUserBanned->add(
        [this](const Text& why, int32_t time) { tell(why.string() + std::to_string(time)); });
    answer = [](const Map&) { return R"({"code":1,"user_banned":"3600"})"; };  // without a reason it does not count
    look(tells());
    seconds(1);
    answer = [](const Map&) { return R"({"code":1,"user_banned":"3600","ban_reason":"cheating"})"; };
    urgent(tells());
    seconds(1);
    answer = [](const Map&) { return R"({"old_version":1,"code":1})"; };
    look(tells());
    seconds(1);
    EXPECT_EQ(take(), "Look:1 cheating3600 old ");
    answer = {};
    look(tells());
    urgent(tells());
    seconds(30);
    EXPECT_EQ(take(), "Urgent:1 ");
}

TEST_F(RequestsTest, ABanHoldsAlsoWhenTheGameHearsOfItInPassing) {
    answer = [](const Map&) { return R"({"code":1,"user_banned":"3600","ban_reason":"cheating"})"; };
    for (int together : {1, 2}) {
        for (int i = 0; i < together; ++i) news();
        seconds(1);
        look(tells());
        seconds(1);
        EXPECT_EQ(commands(), together == 1 ? "News" : "Batch[News News]");
        auto banned = std::exchange(answer, {});
        Posting::repeatTurnedAway();
        seconds(1);
        EXPECT_EQ(commands(), together == 1 ? "News Look" : "Batch[News News] Look");
        EXPECT_EQ(take(), "Look:1 ");
        answer = banned;
    }
}

TEST_F(RequestsTest, AReplyMayAnswerAgainForAWhile) {
    setting("server_request_cache", R"({"Look":60})");
    look(tells(), tells());
    seconds(1);
    look(tells(), tells());
    EXPECT_EQ(take(), "Look:1 Look:1 Look:1 Look:1 ");  // the second at once
    buy("1");
    buy("2");
    seconds(1);
    Clock::current().advance(58.5);
    look();
    frames(3);
    EXPECT_EQ(commands(), "Look Batch[Buy Buy]");
    Clock::current().advance(1);
    look();
    frames(3);
    EXPECT_EQ(commands(), "Look");
    TabulonAuthorityServer::Singleton().becomePlayer({"43", "another"});
    look();
    TabulonAuthorityServer::Singleton().becomePlayer({"44", "third"});
    buy("ball");
    seconds(1);  // now the replies come
    look();
    frames(3);
    EXPECT_EQ(commands(), "Look Buy Look") << "what one player was told is no answer for another";
}

TEST_F(RequestsTest, WhatAPlayerHasSentStaysHisWhenAnotherPlaysOn) {
    ServerRequest::OnUserBanned->add([this](const Text& why, int32_t) { tell(why.string()); });
    answer = [](const Map& post) {
        return post["auth"] == Value("credential") ? R"({"code":0,"user_banned":"-1","ban_reason":"cheating"})"
                                                   : R"({"code":1})";
    };
    buy("1", tells());
    TabulonAuthorityServer::Singleton().becomePlayer({"43", "another"});
    EXPECT_EQ(Game::Me()->id(), "43");
    alone(tells());
    seconds(1);
    ASSERT_EQ(posts.size(), 2u);
    EXPECT_EQ(posts[0]["auth"], Value("credential"));
    EXPECT_EQ(posts[1]["auth"], Value("another"));
    EXPECT_EQ(take(), "Buy:0 AloneCommand:1 ") << "his ban is not the other one's";

    look();
    TabulonAuthorityServer::Singleton().becomePlayer({"43", "renewed"});
    seconds(1);
    EXPECT_EQ(posts.back()["auth"], Value("renewed"));
}

TEST_F(RequestsTest, SecretsStayOutOfTheLog) {
    std::string lines;
    Log::onLine().add([&](LogKind, std::string_view line) { lines += line; });
    Game::Me()->defaultRow()->setNativeData({{"verbose", 1}});
    answer = [](const Map&) {
        return R"({"code":1,"name":"Ada","x":"{\"chat_key\":\"open\\\"sesame\"}","passcode" : 4711, "auth":"open\"sesame","b":2})";
    };
    const Command<Text, Text> join("Join", {"passcode", "club"});
    join("4711", "Owls");
    look();
    seconds(1);
    alone();
    join("4711", "Owls");
    seconds(1);
    EXPECT_THAT(lines, HasSubstr("Owls"));
    EXPECT_THAT(lines, HasSubstr("Ada"));
    for (const char* secret : {"credential", "4711", "sesame"}) EXPECT_THAT(lines, testing::Not(HasSubstr(secret)));
}
