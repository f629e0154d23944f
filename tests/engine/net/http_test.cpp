#include "engine/net/http.hpp"

#include "engine/files/desktop_folder.hpp"
#include "network_world.hpp"
#include "socket_server.hpp"

namespace {
std::string response(const std::string& body, const std::string& head = "200 OK") {
    return "HTTP/1.1 " + head + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\nConnection: close\r\n\r\n" +
           body;
}

TEST(Http, PostsAForm) {
    std::string heard;
    SocketServer server([&](auto& client) {
        while (heard.find("name=") == std::string::npos) heard += client.hear();
        client.say(response("hello"));
    });
    NetworkWorld game;
    auto reply = game.send(HttpRequest::post(server.address() + "/index.php", {{"name", "Ana & Bo="}, {"c", ""}}));
    EXPECT_TRUE(reply.ok()) << reply.reason;
    EXPECT_EQ(reply.bytes, "hello");
    EXPECT_TRUE(heard.starts_with("POST /index.php HTTP/1.1\r\n"));
    EXPECT_TRUE(heard.ends_with("\r\n\r\nname=Ana+%26+Bo%3D&c=")) << heard;
}

TEST(Http, TellsEveryWayAServerCanFail) {
    struct Case {
        const char* name;
        std::string answer;  // "" says nothing at all
        bool thenHang;
        int status;  // 0: failed
    };
    const Case cases[] = {
        {"an error status", response("no", "500 Oops"), false, 500},
        {"a post sent elsewhere", response("", "302 Found\r\nLocation: https://example.com/"), false, 302},
        {"silence", "", true, 0},
        {"half an answer, then silence", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf", true, 0},
        {"half an answer, then the end", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf", false, 0},
        {"half a head, then the end", "HTTP/1.1 200 OK\r\nContent-", false, 0},
        {"the end", "", false, 0},
        {"garbage", std::string("\0\xff garbage\r\n\r\n", 14), false, 0},
        {"too much", response(std::string(5000, 'x')), false, 0},
    };
    const Case* now = cases;
    SocketServer server([&](auto& client) {
        client.hear();
        client.say(now->answer);
        if (now->thenHang) client.waitForEnd();
    });
    NetworkWorld game;
    for (auto& each : cases) {
        now = &each;
        auto request = HttpRequest::post(server.address(), {{"a", "b"}});
        request.silence = 0.3;
        request.limit = 4000;
        auto reply = game.send(request);
        EXPECT_EQ(reply.status, each.status) << each.name;
        EXPECT_EQ(reply.done, each.status != 0) << each.name;
        EXPECT_EQ(reply.reason.empty(), reply.done) << each.name;
    }
}

TEST(Http, DownloadsAWholeFileOrLeavesTheOldOne) {
    std::string answer;
    SocketServer server([&](auto& client) {
        client.hear();
        client.say(answer);
    });
    NetworkWorld game;
    DesktopFolder folder(testing::TempDir() + "download");
    folder.write("packs/a", "old");
    auto request = HttpRequest::get(server.address());
    request.saveTo = folder.path("packs/a");

    answer = "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf";
    EXPECT_FALSE(game.send(request).done);
    answer = response("not found", "404 Not Found");
    EXPECT_EQ(game.send(request).status, 404);
    EXPECT_EQ(folder.read("packs/a"), "old");

    answer = response("new");
    EXPECT_TRUE(game.send(request).ok());
    EXPECT_EQ(folder.read("packs/a"), "new");
    EXPECT_EQ(folder.list("packs").size(), 1u);

    request.saveTo = folder.path("packs/a") + "/inside a file";
    HttpReply homeless = game.send(request);
    EXPECT_FALSE(homeless.done);
    EXPECT_EQ(homeless.status, 200) << "it has come, but cannot be written";
    folder.remove("packs");
}

TEST(Http, AnAbandonedCallStaysSilent) {
    SocketServer server([](auto& client) { client.waitForEnd(); });
    NetworkWorld game;
    bool called = false;
    auto call = Http::current().send(HttpRequest::get(server.address()), [&](auto&) { called = true; });
    EXPECT_TRUE(call.running());
    call.abandon();
    EXPECT_FALSE(call.running());
    game.until([&] { return called; }, 0.1);
    EXPECT_FALSE(called);
}

TEST(Http, RefusesUnencryptedAndAmbiguousAddresses) {
    NetworkWorld game;
    for (const char* address :
         {"http://example.com/", "http://127.0.0.1.example.com/", "http://127.0.0.1@example.com/",
          "http://127.0.0.1\\@example.com/", "http://127.1/", "file:///etc/passwd", "https://", ""}) {
        auto reply = game.send(HttpRequest::get(address));
        EXPECT_TRUE(reply.reason == "not a network address" ||
                    reply.reason == "an unencrypted connection to another machine")
            << address << ": " << reply.reason;
    }
}
}  // namespace
