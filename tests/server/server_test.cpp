#include <fstream>

#include "base/value/json.hpp"
#include "server/commands/command.hpp"
#include "server/practice_game.hpp"
#include "tests/engine/net/network_world.hpp"

namespace {
const Command echo("TestEcho", [](CommandCall& call) { call.reply.set("heard", call.parameters["text"]); });
const Command fails("TestFails", [](CommandCall& call) {
    call.reply.set("half", "done");
    throw GameError("on purpose");
});

// Client and server in one thread: the frames of one let the other work too.
struct ServerTest : testing::Test, NetworkWorld {
    PracticeGame game{""};
    std::vector<std::shared_ptr<Peer>> peers;
    Listener listener{0,
                      {[this](const Question& question) { return game.answer(question); },
                       [this](const std::shared_ptr<Peer>& peer) {
                           peers.push_back(peer);
                           peer->onMessage = [peer = peer.get()](std::string_view text) {
                               peer->send("heard " + std::string(text));
                           };
                       }}};
    std::string place = "127.0.0.1:" + std::to_string(listener.port());

    template <class Test>
    bool reach(Test test) {
        return until([&] {
            listener.poll();
            return test();
        });
    }
    HttpReply post(std::vector<HttpField> fields) {
        std::optional<HttpReply> reply;
        Http::current().send(HttpRequest::post("http://" + place + "/index.php", std::move(fields)),
                             [&](auto& r) { reply = r; });
        return reach([&] { return reply.has_value(); }) ? *reply : HttpReply::failed("no answer");
    }
};

TEST_F(ServerTest, AnswersCommandsByName) {
    Value known = Json::read(post({{"c", "TestEcho"}, {"text", "ä + b & c"}}).bytes);
    EXPECT_EQ(known["code"], Value(1));
    EXPECT_EQ(known["heard"], Value("ä + b & c"));
    EXPECT_GT(known["time"].integer(), 1'700'000'000);

    Value withFile = Json::read(post({{"c", "TestEcho"}, {"text", "x\r\n--"}, {"avatar", "\x89PNG", "a.png"}}).bytes);
    EXPECT_EQ(withFile["heard"], Value("x\r\n--"));

    EXPECT_EQ(Json::read(post({{"c", "Unheard"}}).bytes)["code"], Value(1));
    Value failed = Json::read(post({{"c", "TestFails"}}).bytes);
    EXPECT_EQ(failed["code"], Value(0));
    EXPECT_FALSE(failed.ifMap()->has("half"));
}

TEST_F(ServerTest, TalksOverWebSockets) {
    std::vector<std::string> told;
    auto socket = WebSocket::connect("ws://" + place + "/");
    socket->onOpen.add([&] {
        told.push_back("open");
        socket->send("hi");
    });
    socket->onText.add([&](const std::string& text) { told.push_back(text); });
    socket->onClose.add([&] { told.push_back("close"); });
    EXPECT_TRUE(reach([&] { return told.size() == 2; }));
    peers[0]->close();
    EXPECT_TRUE(reach([&] { return told.size() == 3; }));
    EXPECT_EQ(told, (std::vector<std::string>{"open", "heard hi", "close"}));

    auto nobody = WebSocket::connect("ws://127.0.0.1:1/");
    std::string reason;
    bool closed = false;
    nobody->onError.add([&](const std::string& text) { reason = text; });
    nobody->onClose.add([&] { closed = true; });
    EXPECT_TRUE(reach([&] { return closed; }));
    EXPECT_FALSE(reason.empty());
}

TEST(Form, HostileBodiesAreNoForm) {
    const std::string parts = "multipart/form-data; boundary=b";
    auto whole = Form::read(parts, "--b\r\nContent-Disposition: form-data; name=\"a\"\r\n\r\n1\r\n--b--\r\n");
    ASSERT_TRUE(whole);
    EXPECT_EQ(whole->fields["a"], Value("1"));
    for (const char* body :
         {"", "--b", "--b\r\n", "--b\r\n\r\n\r\n--b--", "--b\r\nContent-Disposition: form-data; name=\"a\"\r\n\r\n1",
          "--b\r\nContent-Disposition: form-data; name=\"a\r\n--b--"})
        EXPECT_FALSE(Form::read(parts, body)) << body;
    EXPECT_FALSE(Form::read("application/json", "{}"));
    EXPECT_EQ(Form::read("application/x-www-form-urlencoded", "a=%4&b=%&=x&c")->fields["a"], Value("%4"));

    std::string many;
    for (int i = 0; i < 5000; ++i) many += std::to_string(i) + "=&";
    EXPECT_FALSE(Form::read("application/x-www-form-urlencoded", many));
}

TEST(Players, SurviveARestartAndADamagedFile) {
    World world;
    World::Enter here(world);
    Log::setQuiet(true);
    std::string path = testing::TempDir() + "players.db";
    std::remove(path.c_str());
    int64_t id = 0;
    {
        Players players(path);
        id = players.create({{"name", "Ana"}});
        players.keepReply(id, "post", "reply");
        EXPECT_THROW(players.together([&] {
            players.save(id, {});
            throw GameError("half way");
        }),
                     GameError);
    }
    {
        Players players(path);
        EXPECT_EQ((*players.load(id))["name"], Value("Ana"));
        EXPECT_EQ(players.keptReply(id, "post"), "reply");
        EXPECT_EQ(players.keptReply(id, "other"), std::nullopt);
    }
    std::ofstream(path) << std::string(5000, 'x');
    Players players(path);
    EXPECT_FALSE(players.load(id));
    EXPECT_GT(players.create({}), 0);
}
}  // namespace
