#include "engine/net/websocket.hpp"

#include <fstream>

#include "network_world.hpp"
#include "secure_server.hpp"

namespace {
// What a connection tells until it is closed.
std::vector<std::string> story(const std::string& address) {
    std::vector<std::string> told;
    auto socket = WebSocket::connect(address);
    socket->onOpen.add([&] { told.push_back("open"); });
    socket->onText.add([&](const std::string& text) { told.push_back(text); });
    socket->onError.add([&](const std::string& reason) { told.push_back("error: " + reason); });
    socket->onClose.add([&] { told.push_back("close"); });
    EXPECT_TRUE(told.empty());
    EXPECT_TRUE(NetworkWorld::until([&] { return !told.empty() && told.back() == "close"; }));
    return told;
}

TEST(WebSocket, EveryBadServerEndsInAnErrorAndAClose) {
    const std::string answers[] = {"", "garbage\r\n\r\n", "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n",
                                   "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                                   "Sec-WebSocket-Accept: wrong\r\n\r\n"};
    const std::string* now = answers;
    SocketServer server([&](auto& client) {
        client.hear();
        client.say(*now);
    });
    NetworkWorld game;
    for (auto& answer : answers) {
        now = &answer;
        auto told = story(server.address("ws"));
        ASSERT_EQ(told.size(), 2u) << answer;
        EXPECT_TRUE(told[0].starts_with("error: ")) << answer;
    }
    EXPECT_EQ(story("ws://example.com/")[0], "error: an unencrypted connection to another machine");
    EXPECT_EQ(story("http://127.0.0.1/")[0], "error: Unsupported protocol: http");
}

TEST(WebSocket, HearsNothingOnceDetachedOrLetGo) {
    SocketServer server([](auto&) {});
    NetworkWorld game;
    bool told = false;
    auto detached = WebSocket::connect(server.address("ws"));
    detached->onClose.add([&] { told = true; });
    detached->detach();
    WebSocket::connect(server.address("ws"))->onClose.add([&] { told = true; });
    game.until([&] { return told; }, 0.1);
    EXPECT_FALSE(told);
}

TEST(Certificates, AreAlwaysChecked) {
    SecureServer server;
    {
        NetworkWorld game;
        auto reply = game.send(HttpRequest::get(server.address("https")));
        EXPECT_NE(reply.reason.find("certificate"), std::string::npos) << reply.reason;
        EXPECT_NE(story(server.address("wss"))[0].find("certificate verify failed"), std::string::npos);
        EXPECT_EQ(server.heard(), "");
    }
    // The same server is heard when the device knows its certificate.
    std::string authorities = testing::TempDir() + "authorities.pem";
    std::ofstream(authorities) << server.certificate();
    setenv("SSL_CERT_FILE", authorities.c_str(), 1);
    NetworkWorld game;
    story(server.address("wss"));
    unsetenv("SSL_CERT_FILE");
    EXPECT_TRUE(server.heard().starts_with("GET / HTTP/1.1\r\n")) << server.heard();
}
}  // namespace
