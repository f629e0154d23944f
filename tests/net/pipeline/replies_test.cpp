#include "data/live/tabulon.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/wire/signature.hpp"
#include "tests/net/server_test.hpp"

using testing::HasSubstr;

namespace {
class RepliesTest : public ServerTest {
protected:
    void reply(std::string_view json) { ServerRequest::ProcessResponse(Json::read(json)); }
    TabulonRowSet& currencies() { return *Game::Me()->getRowSet("currencies"); }
    std::string amounts() {
        std::string all;
        for (auto& [key, row] : currencies().rows())
            all += key.string() + "=" + row->getString("amount").string() + " ";
        return all;
    }
};
}  // namespace

TEST_F(RepliesTest, WhatASetThatComesWholeDoesNotMentionGoes) {
    currencies().setNativeData(*read(R"({"1":{"type":"1","amount":1},"2":{"type":"2","amount":2}})").ifMap());
    TabulonRowPtr kept = currencies().get(2), asked = currencies().getOrCreate(4);
    reply(R"({"rowSets":[["user","42","currencies"],["user","42","nothing"],["user","7","currencies"]],"ins":[
        {"0":"update","meta":{"object":"user","object_id":"42","row_set":"currencies","key":"2"},"data":{"type":"2","amount":5}},
        {"0":"Update"},
        {"0":"update","meta":{"object":"user","object_id":"42","row_set":"currencies","key":"3"},"data":{"type":"3","amount":9}}]})");
    EXPECT_EQ(amounts(), "2=5 3=9 ");
    EXPECT_EQ(currencies().get(2), kept);
    reply(R"({"ins":[{"0":"delete","meta":{"object":"user","object_id":"42","row_set":"currencies","key":"2"}}]})");
    EXPECT_EQ(amounts(), "3=9 ");

    // Whoever had asked for a row before there was one follows it still.
    reply(
        R"({"ins":[{"0":"update","meta":{"object":"user","object_id":"42","row_set":"currencies","key":"4"},"data":{"type":"4","amount":7}}]})");
    EXPECT_EQ(asked->getInt("amount"), 7);
}

TEST_F(RepliesTest, OneThatANewerHasOvertakenUndoesNothing) {
    auto ask = [&](int change, double seconds) {
        std::string row = R"({"0":"update","meta":{"object":"user","object_id":")", end = std::to_string(change) + "}}";
        std::string own = row + R"(42","row_set":"currencies","key":"2"},"data":{"type":"2","amount":)" + end;
        std::string other = row + R"(7","row_set":"users","key":""},"data":{"level":)" + end;
        std::string bytes = R"({"code":1,"change":)" + std::to_string(change) + R"(,"time":)" +
                            std::to_string(100 * change) + ",\"ins\":[" + own + "," + other + "]}";
        http.answer("index.php", bytes, seconds);
        ServerBase::send(ServerBase::Way::AtOnceAlone, "Ask", {});
    };
    auto seen = [&] {
        return amounts() +
               Convert::text(TabulonAuthorityServer::Singleton().get("7", "user")->getInt("level")).string();
    };
    ask(3, 2);
    ask(5, 0);
    seconds(1);
    EXPECT_EQ(seen(), "2=5 5");
    seconds(2);
    EXPECT_EQ(seen(), "2=5 3") << "it is news of everybody else";
    EXPECT_GT(ServerTime::Now(), 500) << "nor does it set the clock back";

    ask(7, 2);
    TabulonAuthorityServer::Singleton().becomePlayer({"42", "when he comes back"});
    ask(9, 0);
    seconds(3);
    EXPECT_EQ(seen(), "2=9 7") << "it was sent when he was here before";
}

// By then the server must have another second, or it shows him the same once more at his next start.
TEST_F(RepliesTest, WhoSeesWhatHeWasPaidSaysSoALittleLater) {
    auto serverNow = [] { return static_cast<int64_t>(Clock::current().utc()); };
    answer = [&](const Map& post) {
        std::string_view paid = post["c"].text() == "Pay" ? R"(,"payout":[{"operator":"+="}])" : "";
        return R"({"code":1,"time":)" + std::to_string(serverNow()) + std::string(paid) + "}";
    };
    seconds(0.4);
    int64_t paidAt = serverNow();
    for (const char* command : {"Pay", "Ask"}) {
        ServerBase::send(ServerBase::Way::AtOnceAlone, command, {});
        seconds(0.4);
    }
    seconds(3);
    ASSERT_EQ(posts.back()["c"], Value("EmptyRequest"));
    EXPECT_GT(Convert::integer(posts.back()["_t"]).value_or(0), paidAt);

    Game::expireSession();
    ServerBase::send(ServerBase::Way::AtOnceAlone, "Pay", {});
    seconds(3);
    EXPECT_EQ(posts.back()["c"], Value("Pay")) << "he only sees that he plays on another device";
}

TEST_F(RepliesTest, TablesAndDefinitions) {
    reply(R"({"ins":[{"0":"TypeSet","table":"rooms","data":{"1":{"name":"Pond"}}},
        {"0":"TypeAppend","table":"rooms","data":{"2":{"name":"Barn"}}},
        {"0":"TypeSet","table":"empty","data":[]},
        {"0":"TypeSet","table":"bare"},
        {"0":"ObjDef","object":"alliance","rowSets":{"members":["userid"]}},
        {"0":"DeviceObjDef","object":"user","rowSets":{"seen":["id"]}}]})");
    EXPECT_EQ(TypeSelect::Select("rooms")->count(), 2u);
    EXPECT_EQ(TypeSelect::Select("empty")->count() + TypeSelect::Select("bare")->count(), 0u);
    EXPECT_TRUE(TabulonAuthorityServer::Singleton().get("1", "alliance")->hasRowset("members"));
    EXPECT_EQ(Tabulon::GetAuthority(Tabulon::AuthorityType::Device).getDef("user").size(), 1u);
}

TEST_F(RepliesTest, TheFirstThingWrongEndsItAndNoRowGoes) {
    currencies().setNativeData(*read(R"({"1":{"type":"1","amount":1}})").ifMap());
    const char* good =
        R"({"0":"update","meta":{"object":"user","object_id":"42","row_set":"currencies","key":"2"},"data":{"amount":5}})";
    for (const char* bad : {"7", "{}", R"({"0":"update"})", R"({"0":"TypeSet","table":"rooms","data":"x"})",
                            R"({"0":"update","meta":{"object":"ghost","object_id":"1","row_set":"a"},"data":{}})"}) {
        answer = [=](const Map&) {
            return std::string(R"({"code":1,"rowSets":[["user","42","currencies"]],"ins":[)") + good + "," + bad + "]}";
        };
        Server::send(Server::Way::Alone, "Look", {}, tells());
        seconds(1);
        EXPECT_EQ(amounts(), "1=1 2=5 ") << bad;
        EXPECT_EQ(take(), "Look:1 ");
        EXPECT_THAT(std::exchange(logged, {}), HasSubstr("instruction 1")) << bad;
    }
}

TEST_F(RepliesTest, CallbacksStandBeforeAndAfterTheChange) {
    answer = [](const Map&) {
        return R"({"code":1,"time":5000,"ins":[{"0":"update","meta":{"object":"user","object_id":"42","row_set":"currencies",
            "key":"1"},"data":{"type":"1","amount":5}}]})";
    };
    currencies().onAdd.add([this](TabulonRow*) { tell("event"); });
    auto look = [this](const ServerRequest&) { tell(std::to_string(ServerTime::Now()) + ":" + amounts()); };
    for (bool events : {false, true}) {
        currencies().reset();
        take();
        Server::softSyncRequest("Look", {}, look, look, ServerRequest::SendBehaviour::InQueue,
                                ServerRequest::Batchability::DoNotBatch, events);
        seconds(1);
        EXPECT_EQ(take(), events ? "5000: event 5000:1=5  " : "5000: 5000:1=5  ");
        EXPECT_TRUE(TabulonAuthority::sendEvents());
    }
}

TEST(SignatureTest, SignsInTheOrderBothSidesKnow) {
    const char* order[] = {"_bd", "_stats", "_t", "1st", "auth", "b", "B", "user_id", "userid", "userId", "v"};
    for (size_t i = 0; i + 1 < std::size(order); ++i) {
        EXPECT_TRUE(Signature::goesBefore(order[i], order[i + 1])) << order[i];
        EXPECT_FALSE(Signature::goesBefore(order[i + 1], order[i])) << order[i];
    }
    Map fields{{"b", "1"}, {"auth", "x"}};
    std::string signature = Signature::make(fields);
    EXPECT_EQ(signature.size(), 8u);
    fields.set("sig", signature);
    fields.set("raw", "anything");
    EXPECT_EQ(Signature::make(fields), signature);
    fields.set("b", "2");
    EXPECT_NE(Signature::make(fields), signature);
}

TEST_F(RepliesTest, TheServersClock) {
    Clock& clock = Clock::current();
    EXPECT_EQ(ServerTime::Now(), static_cast<int32_t>(clock.utc()));
    ServerTime::set(86399);
    EXPECT_EQ(ServerTime::getDay(), 0);
    EXPECT_EQ(ServerTime::TimeToEndOfDay(), 1);
    clock.advance(0.9);
    EXPECT_EQ(ServerTime::Now(), 86399);
    EXPECT_NEAR(ServerTime::NowAccurate(), 86399.9, 1e-5);
    clock.advance(0.2);
    EXPECT_EQ(ServerTime::getDay(), 1);
    EXPECT_EQ(ServerTime::TimeToEndOfDay(), 86400);

    // Each post leaves at the same second of the server's, and its answer is three seconds on its way.
    for (auto [said, shown] : {std::pair{86400, 86403}, {86405, 86405}, {80000, 80000}}) {
        ServerTime::set(86400);
        http.answer("index.php", R"({"code":1,"time":)" + std::to_string(said) + "}", 3);
        ServerBase::send(ServerBase::Way::AtOnceAlone, "Ask", {});
        seconds(3.5);
        EXPECT_NEAR(ServerTime::Now(), shown, 1) << said;
    }
}
