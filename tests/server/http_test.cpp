/*
 * Runs a real Listener on a local port and talks to it with the engine's own client and with raw
 * sockets that send whatever a test wants. The listener only works while poll() is called, so a
 * test waits through reach(), which polls it and then looks at its condition. Peers that the
 * listener accepts are gathered in a list by which the tests count connections. Besides plain
 * exchanges, the tests cover broken requests, peers that do not read, full houses and a lack of
 * descriptors. The last test gives bodies to Form directly, without a connection.
 */
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include "server/http/listener.hpp"
#include "tests/engine/net/network_world.hpp"
#include "tests/server/wire.hpp"

namespace {
// Client and server in one thread: the frames of one let the other work too.
struct ListenerTest : testing::Test, NetworkWorld {
    // Grows with each accepted peer and never shrinks, also when one has gone, so its size counts
    // all that were ever let in.
    std::vector<std::shared_ptr<Peer>> peers;
    std::vector<int> callers;
    // Port 0 lets the system choose a free one, which port() then tells.
    Listener listener{
        0,
        {[](const Question& question) { return Answer{std::string(question.form.fields["text"].text())}; },
         [this](const std::shared_ptr<Peer>& peer) {
             peers.push_back(peer);
             // Holds the bare pointer: a shared one inside the peer's own handler would keep the
             // peer alive forever.
             peer->onMessage = [peer = peer.get()](std::string_view text) { peer->send("heard " + std::string(text)); };
         }}};
    // Must be declared after the listener, since members are set up in this order and the port is
    // needed here.
    std::string place = "127.0.0.1:" + std::to_string(listener.port());

    ~ListenerTest() override {
        for (int caller : callers) close(caller);
    }
    // Asks for a WebSocket, and then never reads.
    void callAndGoDeaf() {
        call("GET / HTTP/1.1\r\nHost: " + place +
             "\r\nUpgrade: websocket\r\nConnection: upgrade\r\nSec-WebSocket-Version: 13\r\n"
             "Sec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n");
    }
    // Sends raw bytes and leaves the connection open until the test ends. MSG_NOSIGNAL keeps a
    // connection that the listener has already closed from ending the whole process with SIGPIPE.
    void call(const std::string& request) {
        callers.push_back(Wire::connectTo(listener.port()));
        ::send(callers.back(), request.data(), request.size(), MSG_NOSIGNAL);
    }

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
        // A missing reply becomes a text of its own, so that the failed comparison tells what
        // happened.
        return reach([&] { return reply.has_value(); }) ? reply->bytes : "no answer";
    }
};

TEST_F(ListenerTest, ReadsFormsWithAndWithoutFiles) {
    EXPECT_EQ(post({{"text", "ä + b & c"}}), "ä + b & c");
    // The value looks like the beginning of a multipart boundary and must still come back whole.
    EXPECT_EQ(post({{"text", "x\r\n--"}, {"avatar", "\x89PNG", "a.png"}}), "x\r\n--");
}

TEST_F(ListenerTest, OutlivesWhatIsNoRequest) {
    const std::string post = "POST / HTTP/1.1\r\nHost: " + place + "\r\n",
                      get = "GET / HTTP/1.1\r\nHost: " + place + "\r\n";
    // The string with zero bytes needs its length given, or it would end at the first of them.
    // Some requests stay unfinished on purpose, such as the one that promises 30 bytes and sends
    // 9.
    for (const std::string& nonsense :
         {std::string("\r\n\r\n"), std::string("\x16\x03\x01\0\x01\0", 6), std::string(50'000, 'x'),
          std::string("GET / HTTP/9.9\r\n\r\n"), std::string("GET / HTTP/1.1\r\n\r\n"),
          std::string("GET  HTTP/1.1\r\nHost: \r\n\r\n"), get + "X: " + std::string(20'000, 'x') + "\r\n\r\n",
          get + "Upgrade: websocket\r\nConnection: upgrade\r\n\r\n", post + "Content-Length: -1\r\n\r\n",
          post + "Content-Length: 99999999999999999999\r\n\r\n",
          post + "Content-Length: 3\r\nContent-Length: 4\r\n\r\na=b", post + "Content-Length: 17000000\r\n\r\n",
          post + "Transfer-Encoding: chunked\r\n\r\nffffffffffffffff1\r\n",
          post + "Content-Length: 30\r\n\r\nonly half",
          post + "Content-Type: multipart/form-data; boundary=\"\r\nContent-Length: 4\r\n\r\n----"}) {
        call(nonsense);
        // The local string post hides the method, hence this->.
        EXPECT_EQ(this->post({{"text", "still here"}}), "still here") << nonsense.substr(0, 200);
    }
}

TEST_F(ListenerTest, HangsUpOnAPeerThatDoesNotRead) {
    callAndGoDeaf();
    ASSERT_TRUE(reach([&] { return peers.size() == 1; }));
    bool closed = false;
    peers[0]->onClose = [&] { closed = true; };
    // At most 4000 * 10,000 bytes, or 40 MB, pile up for a peer that takes none of them. The
    // listener has to give up on it before that.
    for (int sent = 0; sent < 4000 && !closed; ++sent) {
        peers[0]->send(std::string(10000, 'x'));
        listener.poll();
    }
    EXPECT_TRUE(closed);
}

TEST_F(ListenerTest, HasRoomForSoManyPeers) {
    for (size_t i = 1; i <= Listener::mostPeers; ++i) {
        callAndGoDeaf();
        // Waiting for each one makes sure that it holds its place before the next one calls.
        ASSERT_TRUE(reach([&] { return peers.size() == i; }));
    }
    callAndGoDeaf();
    EXPECT_EQ(post({{"text", "posts still pass"}}), "posts still pass");
    // The post above kept the listener polling, so the extra caller had its chance and was not let
    // in.
    EXPECT_EQ(peers.size(), Listener::mostPeers);

    // Ends the connection but keeps the descriptor valid, which the destructor closes later.
    shutdown(callers[0], SHUT_RDWR);
    bool gone = false;
    peers[0]->onClose = [&] { gone = true; };
    ASSERT_TRUE(reach([&] { return gone; }));
    callAndGoDeaf();
    EXPECT_TRUE(reach([&] { return peers.size() > Listener::mostPeers; }));
}

// One that tried again at once would never return from poll().
TEST_F(ListenerTest, WaitsWhenItCannotAccept) {
    // Connects before the limit falls, since the caller needs a descriptor too. The system
    // completes the connection and queues it without the listener's help.
    callAndGoDeaf();
    Http::use(nullptr);  // the limit holds for the whole process, and for its other threads
    rlimit usual{};
    getrlimit(RLIMIT_NOFILE, &usual);
    // Only the soft limit drops to 0. The hard one stays, so that the usual limit can be set
    // again.
    rlimit none{0, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    listener.poll();
    setrlimit(RLIMIT_NOFILE, &usual);
    EXPECT_TRUE(peers.empty());
    // The caller was still waiting in the queue and is accepted as soon as descriptors are to be
    // had.
    EXPECT_TRUE(reach([&] { return peers.size() == 1; }));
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
    // Looks at the reason only after the close, so the error has to be reported by then.
    EXPECT_TRUE(reach([&] { return closed; }));
    EXPECT_FALSE(reason.empty());
}

TEST(Form, HostileBodiesAreNoForm) {
    const std::string parts = "multipart/form-data; boundary=b";
    // Shows that this content type and boundary are accepted, so that the refusals below are due
    // to the bodies.
    auto whole = Form::read(parts, "--b\r\nContent-Disposition: form-data; name=\"a\"\r\n\r\n1\r\n--b--\r\n");
    ASSERT_TRUE(whole);
    EXPECT_EQ(whole->fields["a"], Value("1"));
    for (const char* body :
         {"", "--b", "--b\r\n", "--b\r\n\r\n\r\n--b--", "--b\r\nContent-Disposition: form-data; name=\"a\"\r\n\r\n1",
          "--b\r\nContent-Disposition: form-data; name=\"a\r\n--b--"})
        EXPECT_FALSE(Form::read(parts, body)) << body;
    EXPECT_FALSE(Form::read("application/json", "{}"));
    // Broken escapes stay as they were written, and neither an empty name nor a field without "="
    // spoils the rest of the form.
    EXPECT_EQ(Form::read("application/x-www-form-urlencoded", "a=%4&b=%&=x&c")->fields["a"], Value("%4"));

    std::string many;
    // Only 28,890 bytes, but 5000 fields.
    for (int i = 0; i < 5000; ++i) many += std::to_string(i) + "=&";
    EXPECT_FALSE(Form::read("application/x-www-form-urlencoded", many));
}

}  // namespace
