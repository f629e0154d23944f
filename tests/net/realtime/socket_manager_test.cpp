#include "net/realtime/socket_manager.hpp"

#include "base/time/clock.hpp"
#include "engine/net/websocket.hpp"
#include "engine/run/app_events.hpp"
#include "net/pipeline/server_time.hpp"
#include "tests/net/server_test.hpp"

using namespace SocketManager;
using testing::HasSubstr;

namespace {
// The chat server's end of the connection.
struct ChatServer {
    std::optional<WebSocket::Line> line;
    std::string sent;
    int connections = 0;

    struct Socket : WebSocket {
        explicit Socket(ChatServer& chatServer) : server(chatServer) {}
        void send(std::string bytes) override { server.sent += bytes + "\n"; }
        void close() override { server.line->closed(); }
        void open(const std::string&, Line opened) override {
            server.line = opened;
            ++server.connections;
        }
        ChatServer& server;
    };
};

class SocketManagerTest : public ServerTest {
protected:
    SocketManagerTest() {
        WebSocket::use([this] { return std::make_shared<ChatServer::Socket>(server); });
        setting("chat_server", "ws://127.0.0.1:1/");
        Game::Me()->personal()->setNativeData({{"chat_key", "open sesame"}, {"chat_key_time", ServerTime::Now()}});
        Game::Me()->defaultRow()->setNativeData({{"name", "Ada"}, {"image", "https://pictures.example/ada"}});
        TypeSelect::Singleton().register_(
            "chat_rooms",
            TypeTable::make("chat_rooms", {{"3", Map{{"channel", "club"}, {"max_size", 50}, {"alert", 2}}}}));
    }
    void connect() {
        StartSingleton();
        server.line->opened();
        frames();
    }
    void hear(const char* frame) {
        server.line->heard(frame);
        frames();
    }
    std::string sent() { return std::exchange(server.sent, {}); }

    ChatServer server;
};
}  // namespace

TEST_F(SocketManagerTest, IntroducesThePlayerAndComesBackWhenHeHasChanged) {
    OnConnectionStateChanged->add([this](ConnectionStateType now) { tell(std::to_string(static_cast<int>(now))); });
    connect();
    EXPECT_EQ(sent(), R"({"userId":"42","key":"open sesame","namespace":"example.marigale.bingo",)"
                      R"("host_name":"game.marigale.example","c":"auth"})"
                      "\n");
    EXPECT_EQ(take(), "1 ");

    Game::Me()->defaultRow()->set("level", 5);
    frames(2);
    EXPECT_EQ(ConnectionState(), ConnectionStateType::Connected);
    Game::Me()->defaultRow()->set("name", "Eve");
    frames(2);
    EXPECT_EQ(take(), "0 ");
    EXPECT_EQ(server.connections, 1);
    seconds(1.2);
    EXPECT_EQ(server.connections, 2);
    server.line->failed("refused");
    server.line->closed();
    seconds(1.3);
    EXPECT_EQ(server.connections, 3);
    server.line->opened();
    frames();
    EXPECT_EQ(take(), "1 ");
}

TEST_F(SocketManagerTest, AConnectionThatHasDiedInSilenceIsMadeAnew) {
    connect();
    auto speak = [this] {
        hear(R"({"c":"roomJoined","room":{"full_name":"club_7","id":3}})");
        ChatRooms().at(0)->send("Is anybody in?");
    };
    auto rest = [this](double time) {
        AppEvents::current().onPause(true);
        Clock::current().advance(time);
        AppEvents::current().onPause(false);
        seconds(1.3);
    };
    speak();
    seconds(9);
    hear(R"({"c":"said","room":"club_7","message":"Is anybody in?"})");
    seconds(5);
    EXPECT_EQ(server.connections, 1);
    speak();
    seconds(11.5);
    EXPECT_EQ(server.connections, 2);
    server.line->opened();
    frames();
    rest(50);
    EXPECT_EQ(server.connections, 2);
    rest(61);
    EXPECT_EQ(server.connections, 3);
}

TEST_F(SocketManagerTest, AnOldKeyIsReplacedFirst) {
    Game::Me()->personal()->setNativeData({{"chat_key", "old"}, {"chat_key_time", ServerTime::Now() - 21601}});
    answer = [](const Map&) {
        Game::Me()->personal()->setNativeData({{"chat_key", "new"}});
        return R"({"code":1})";
    };
    connect();
    EXPECT_EQ(sent(), "");
    seconds(1);
    EXPECT_EQ(commands(), "ChatKeyReset");
    EXPECT_THAT(sent(), HasSubstr(R"("key":"new")"));

    // The line breaks off while the next one is on its way. Of two, the server might get the first one last.
    http.answer("index.php", R"({"code":1})", 3);
    http.requests.clear();
    for (int connection = 0; connection < 2; ++connection) {
        server.line->closed();
        seconds(1.3);
        server.line->opened();
        frames();
        Game::Me()->personal()->set("chat_key_time", ServerTime::Now());
    }
    EXPECT_EQ(sent(), "");
    seconds(6);
    EXPECT_THAT(sent(), HasSubstr(R"("c":"auth")"));
    EXPECT_EQ(http.requests.size(), 1u);
}

TEST_F(SocketManagerTest, RoomsKeepTheirLastLines) {
    setting("chat_buffer_max", "2");
    connect();
    ChatRoomJoin(3);
    EXPECT_THAT(sent(),
                HasSubstr(R"({"id":3,"channel":"club","max_size":50,"lingual":0,"auto_close":0,"c":"chatJoin"})"));
    OnChatRoomJoined->add([this](ChatRoom& room) {
        tell("joined " + room.name().string());
        room.onQuote.add([this](const Quote& line) { tell(line.from().string() + ":" + line.message().string()); });
    });
    hear(R"({"c":"roomJoined","room":{"full_name":"club_7","id":3,"buffer":[{"message":"a"},{"message":"b"},"?"]}})");
    hear(R"({"c":"said","room":"club_7","from":"Bo","message":"c","send_type":"System"})");
    hear(R"({"c":"said","room":"elsewhere","from":"Bo","message":"d"})");
    EXPECT_EQ(take(), "joined club_7 Bo:c ");
    ChatRoomPtr room = ChatRooms().at(0);
    ASSERT_EQ(room->buffer().size(), 2u);
    EXPECT_EQ(room->buffer()[0].message(), "b");
    EXPECT_EQ(room->buffer()[1].messageType(), Quote::MessageType::System);
    EXPECT_EQ(room->alertType(), ChatRoom::AlertType::Always);

    sent();
    room->send("  ");
    room->send("hello");
    room->send("too soon");
    EXPECT_EQ(sent(), "{\"room\":\"club_7\",\"body\":\"hello\",\"c\":\"speak\"}\n");
    hear(R"({"c":"roomDeparted","room":"club_7"})");
    EXPECT_TRUE(ChatRooms().empty());
}

TEST_F(SocketManagerTest, MessagesFromPlayerToPlayer) {
    connect();
    sent();
    P2PSendMessage({"1", "2"}, "wave", {{"how", "both"}}, Sender::Introduced,
                   [this](const P2PResponse& reply) { tell("sent " + std::to_string(reply.sent())); });
    EXPECT_EQ(sent(), R"({"how":"both","cmd":"wave","seq":0,"to":"[\"1\",\"2\"]","_n":"Ada",)"
                      R"("_p":"https://pictures.example/ada","c":"p2p"})"
                      "\n");
    hear(R"({"c":"reply","seq":0,"sent":2})");
    hear(R"({"c":"reply","seq":0,"sent":2})");
    EXPECT_EQ(take(), "sent 2 ");

    OnP2PMessage->add([this](const P2PMessage& message) {
        tell(message.cmd().string() + Json::write(message.msg()) +
             message.from()->defaultRow()->getString("name").string());
    });
    hear(R"({"c":"p2p","cmd":"hi","from":"9","_n":"Bo","_p":"file:///secrets"
})");
    EXPECT_THAT(take(), HasSubstr(R"(hi{"_n":"Bo")"));
    EXPECT_EQ(P2PHistory().at(0).from()->defaultRow()->getString("name"), "Bo");
    EXPECT_EQ(P2PHistory().at(0).from()->defaultRow()->getString("image"), "0");
}

TEST_F(SocketManagerTest, WhatTheServerSaysUnasked) {
    connect();
    OnTournamentSync->add([this] { tell("tournaments"); });
    TypeDataLoader::OnTypeDataLoaded().add([this] { tell("tables"); });
    hear(R"({"c":"system","sc":"updateType","cmd":"tournamentSync"})");
    EXPECT_EQ(take(), "tables tournaments ");
    for (const char* nonsense : {"", "[]", "{}", R"({"c":7})", R"({"c":"roomJoined"})", R"({"c":"reply"})",
                                 R"({"c":"p2p"})", R"({"c":"roomJoined","room":{"id":{}}})"})
        hear(nonsense);
    hear(R"({"c":"system","cmd":"sessionExpiredDev"})");
    EXPECT_FALSE(Game::sessionExpired());
    hear(R"({"c":"system","cmd":"sessionExpired"})");
    EXPECT_TRUE(Game::sessionExpired());
}
