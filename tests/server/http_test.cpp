#include "server/http/listener.hpp"
#include "tests/engine/net/network_world.hpp"

namespace {
// Client and server in one thread: the frames of one let the other work too.
struct ListenerTest : testing::Test, NetworkWorld {
    std::vector<std::shared_ptr<Peer>> peers;
    std::vector<std::string> delivered;
    Listener listener{0,
                      {[this](const Question& question) {
                           std::string text(question.form.fields["text"].text());
                           auto told = [this, text](bool yes) { delivered.push_back(text + (yes ? " yes" : " no")); };
                           return Answer{.body = text, .onSent = told};
                       },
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
    std::string post(std::vector<HttpField> fields) {
        std::optional<HttpReply> reply;
        Http::current().send(HttpRequest::post("http://" + place + "/", std::move(fields)),
                             [&](auto& r) { reply = r; });
        return reach([&] { return reply.has_value(); }) ? reply->bytes : "no answer";
    }
};

TEST_F(ListenerTest, ReadsFormsWithAndWithoutFiles) {
    EXPECT_EQ(post({{"text", "ä + b & c"}}), "ä + b & c");
    EXPECT_EQ(post({{"text", "x\r\n--"}, {"avatar", "\x89PNG", "a.png"}}), "x\r\n--");
}

// A reader that goes on asking has the answer; one that is gone at once may have lost it on the way.
TEST_F(ListenerTest, KnowsWhetherAnAnswerHasArrived) {
    post({{"text", "first"}});
    EXPECT_TRUE(delivered.empty());
    post({{"text", "second"}});
    EXPECT_EQ(delivered, (std::vector<std::string>{"first yes"}));
    Http::use(makeNativeHttp());  // ends the old one's connections
    EXPECT_TRUE(reach([&] { return delivered.size() == 2; }));
    EXPECT_EQ(delivered.back(), "second no");
}

TEST_F(ListenerTest, TalksOverWebSockets) {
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

}  // namespace
