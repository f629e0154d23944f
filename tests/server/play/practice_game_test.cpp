#include "server/practice_game.hpp"

#include <filesystem>
#include <set>

#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/json.hpp"
#include "boot/sequence/boot_strap.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/scene/scene.hpp"
#include "framework/root/game.hpp"
#include "framework/scheduler/scheduler.hpp"
#include "net/commands/server_command.hpp"
#include "net/pipeline/data_link.hpp"
#include "net/realtime/socket_manager.hpp"
#include "server/definitions/short_rule.hpp"
#include "tests/engine/net/network_world.hpp"
#include "tests/server/fresh_database.hpp"
#include "tests/server/wire.hpp"
#include "tests/support/folders.hpp"

using testing::ElementsAre;

namespace {
// The game itself, without a screen.
struct Client {
    World world;

    explicit Client(const std::string& address) {
        World::Enter here(world);
        Log::setQuiet(true);
        Http::use(makeNativeHttp());
        WebSocket::use(makeNativeWebSockets());
        Files::useResources(std::make_unique<DesktopFolder>(builtContentFolder));
        Config::useServer(address);
        linkDataToServer();
    }
    void frame() {
        World::Enter here(world);
        FrameLoop::current().step();
        for (auto* question : Scene::current().findComponents<ModalConnectionError>())
            if (!question->closing()) question->tapRetry();
    }
};

std::string freshFolder(const char* name) {
    std::string path = testing::TempDir() + name;
    std::filesystem::remove_all(path);
    return path;
}

struct PracticeGameTest : testing::Test, NetworkWorld {
    DesktopFolder home{"."};
    std::string database = freshDatabase();
    std::optional<PracticeGame> game;
    std::optional<Listener> listener;
    std::string place;
    std::optional<Wire> wire;
    std::vector<Client*> clients;
    int repliesToLose = 0, tablesSent = 0;
    std::optional<std::set<std::string>> firstReplies;  // when there is one, the first to each command gets lost

    PracticeGameTest() { open(0); }
    void open(uint16_t port) {
        game.emplace(home, database);
        auto answer = [this](const Question& question) {
            Answer done = game->answer(question);
            for (size_t at = 0; (at = done.body.find("TypeSet", at)) != done.body.npos; ++at) ++tablesSent;
            bool lost = firstReplies && firstReplies->emplace(question.form.fields["c"].text()).second;
            return lost || repliesToLose-- > 0 ? Answer{"lost", 503} : done;
        };
        listener.emplace(port, Listener::Handlers{answer, [this](auto& peer) { game->welcome(peer); }});
        place = "127.0.0.1:" + std::to_string(listener->port());
        game->setAddress(place);
    }

    template <class Test>
    bool reach(Test test) {
        return until([&] {
            if (listener) listener->poll();
            if (wire) wire->poll();
            for (Client* client : clients) client->frame();
            return test();
        });
    }
    void start(Client& client) {
        clients.push_back(&client);
        World::Enter inside(client.world);
        bool ready = false;
        BootStrap::start([&] { ready = true; });
        ASSERT_TRUE(reach([&] { return ready && SocketManager::ChatRooms().size() == 1; }));
    }
    int32_t send(Client& client, const char* command, const Map& parameters = {}) {
        World::Enter inside(client.world);
        std::optional<int32_t> code;
        ServerBase::syncRequest(command, parameters, [&](const ServerRequest& reply) { code = reply.code(); });
        return reach([&] { return code.has_value(); }) ? *code : -1;
    }
};

int32_t tokens() {
    return static_cast<int32_t>(Game::Me()->getRowSet("currencies")->getOrCreate(27)->getDouble("amount"));
}
}  // namespace

TEST_F(PracticeGameTest, ServesAGameFromItsFirstStart) {
    Client client("http://" + place);
    start(client);
    World::Enter inside(client.world);
    EXPECT_EQ(Helpers::settingInt("username_max", 0), 16);
    EXPECT_EQ(Game::Me()->getInt("level"), 1);
    int32_t before = tokens();

    // Requests of one frame travel together, and one that fails leaves the others alone.
    std::vector<int32_t> codes;
    auto note = [&](const ServerRequest& reply) { codes.push_back(reply.code()); };
    ServerBase::syncRequest("BonusCode", {{"code", "MARIGOLD"}}, note);
    ServerBase::syncRequest("ShopBuy", {{"id", "999"}}, note);
    ServerBase::syncRequest("BonusCode", {{"code", "marigold "}}, note);
    ServerBase::syncRequest("SetName", {{"name", "Zoë"}}, note);
    ASSERT_TRUE(reach([&] { return codes.size() == 4; }));
    EXPECT_THAT(codes, ElementsAre(1, 0, -5, 1));
    EXPECT_EQ(tokens(), before + 1000);
    EXPECT_EQ(Game::Me()->defaultRow()->getString("name"), "Zoë");
}

TEST_F(PracticeGameTest, ItsCalendarReachesTheGame) {
    Client client("http://" + place);
    start(client);
    World::Enter inside(client.world);
    auto items = Scheduler::GetAllScheduledItemForThread(2, 0, true);
    ASSERT_FALSE(items.empty()) << "one event is always on";
    EXPECT_TRUE(items[0]->active());
    EXPECT_EQ(items[0]->thread()->getString("class_name"), "RewardMilestonesLiveOperation");
    EXPECT_TRUE(items[0]->data());
}

// The client charges and pays in advance, by the tables; then the server tells it what is so.
TEST_F(PracticeGameTest, WhatIsBoughtIsPaidOnceWhateverHappensToTheServer) {
    Client client("http://" + place);
    start(client);
    World::Enter inside(client.world);
    TypeRowPtr item = TypeSelect::Select("shop_items", 1);
    TabulonRowSet& currencies = *Game::Me()->getRowSet("currencies");
    item->getZML("cost")->charge();
    item->getZML("payout")->pay();
    std::string expected = Json::write(currencies.nativeData());

    std::optional<int32_t> code;
    repliesToLose = 1;
    ServerBase::syncRequest("ShopBuy", {{"id", "1"}}, [&](const ServerRequest& reply) { code = reply.code(); });
    ASSERT_TRUE(reach([&] { return repliesToLose <= 0; }));
    uint16_t port = listener->port();
    listener.reset();
    reach([step = 0]() mutable { return ++step > 20; });
    open(port);
    ASSERT_TRUE(reach([&] { return code.has_value(); }));
    EXPECT_EQ(code, 1);
    EXPECT_EQ(Json::write(currencies.nativeData()), expected);
    EXPECT_EQ(send(client, "GetMe"), 1);
    EXPECT_EQ(Json::write(currencies.nativeData()), expected);
}

TEST_F(PracticeGameTest, PlayersMeetInTheChat) {
    Client ada("http://" + place), ben("http://" + place);
    start(ada);
    start(ben);
    std::vector<std::string> heard;
    for (Client* client : {&ada, &ben}) {
        World::Enter inside(client->world);
        SocketManager::ChatRooms()[0]->onQuote.add(
            [&](const SocketManager::Quote& quote) { heard.push_back(quote.message().string()); });
        SocketManager::OnP2PMessage->add(
            [&](const SocketManager::P2PMessage& message) { heard.push_back(Json::write(message.msg())); });
    }

    World::Enter inside(ada.world);
    SocketManager::ChatRooms()[0]->send("Is this seat taken?");
    ASSERT_TRUE(reach([&] { return heard.size() == 2; }));
    Text bensId = TabulonAuthorityServer::Singleton().userId() == "1" ? "2" : "1";
    auto greet = [&] {
        int sent = -1;
        SocketManager::P2PSendMessage(bensId, "HI", {{"waving", "a hat"}}, SocketManager::Sender::Anonymous,
                                      [&](const SocketManager::P2PResponse& response) { sent = response.sent(); });
        EXPECT_TRUE(reach([&] { return sent >= 0; }));
        return sent;
    };
    EXPECT_EQ(greet(), 0) << "strangers";
    game->store().objects.save({"user", TabulonAuthorityServer::Singleton().userId().string()},
                               {"friends", bensId.string(), R"({"state": "Friend"})"});
    EXPECT_EQ(greet(), 1);
    ASSERT_TRUE(reach([&] { return heard.size() == 3; }));
    EXPECT_THAT(heard, ElementsAre("Is this seat taken?", "Is this seat taken?", R"({"waving":"a hat"})"));
}

// Tables are fetched once. When one is edited, everybody who plays gets it, and nothing else.
TEST_F(PracticeGameTest, OnlyTablesThatHaveChangedAreSent) {
    std::string edited = freshFolder("edited"), device = freshFolder("device");
    DesktopFolder editor(edited), copy(edited);
    for (const char* folder : {"server/tables", "server/players", "content/texts", "content/world"})
        for (const std::string& file : home.list(folder)) editor.write(file, *home.read(file));
    game.emplace(copy, database);
    game->setAddress(place);
    auto begin = [&](Client& client) {
        World::Enter inside(client.world);
        Files::usePersistent(std::make_unique<DesktopFolder>(device));
        tablesSent = 0;
        start(client);
    };

    Client first("http://" + place), second("http://" + place);
    begin(first);
    EXPECT_GT(tablesSent, 30);
    begin(second);
    EXPECT_EQ(tablesSent, 0);

    std::string file = "server/tables/social/chat_rooms.tsv", path = edited + "/" + file;
    editor.write(file, *home.read(file) + "77\n");
    std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) + std::chrono::seconds(2));
    game->refresh();
    EXPECT_TRUE(reach([&] {
        return std::all_of(clients.begin(), clients.end(), [](Client* client) {
            World::Enter inside(client->world);
            return TypeSelect::Select("chat_rooms", 77) != nullptr;
        });
    }));
    EXPECT_EQ(tablesSent, 2);
}

// Changing tickets into tokens and back five times costs all tokens of a new player. One purchase more or less would
// show.
TEST_F(PracticeGameTest, NothingIsLostOrPaidTwiceWhereverTheWireBreaks) {
    auto sells = [&](const char* item, const char* cost, const char* payout) {
        auto rule = [](const char* words) { return Json::write(*ShortRule::read(words)); };
        game->definitions().change("shop_items", item, {{"cost", rule(cost)}, {"payout", rule(payout)}});
    };
    sells("1", "currencies/14 >= 10", "currencies/27 += 1000");
    sells("4", "currencies/27 >= 1500", "currencies/14 += 10");
    wire.emplace(listener->port());
    game->setAddress("127.0.0.1:" + std::to_string(wire->port()));
    Client client("http://127.0.0.1:" + std::to_string(wire->port()));
    World::Enter inside(client.world);
    Clock::current().useFake(Clock::current().utc(), 0.1);  // the pauses between attempts pass quickly
    Random::current().seed(3);
    firstReplies.emplace();
    start(client);
    firstReplies.reset();
    EXPECT_EQ(Game::Me()->id(), "1");
    EXPECT_EQ(send(client, "MissionsSync"), 1);  // as the lobby does; else the first purchase would tell of the visit

    auto somewhere = [] { return Random::current().integer(0, 1500); };
    wire->next = [&] { return Wire::Length{somewhere(), somewhere()}; };
    wire->cut();
    for (int i = 0; i < 10; ++i) {
        if (i % 3 == 0) ServerBase::syncRequest("Heartbeat", {});  // travels in the same post
        EXPECT_EQ(send(client, "ShopBuy", {{"id", i % 2 ? "4" : "1"}}), 1) << i;
    }
    EXPECT_EQ(tokens(), 0);

    wire->next = [] { return Wire::Length(); };
    wire->cut();
    EXPECT_TRUE(
        reach([] { return SocketManager::ConnectionState() == SocketManager::ConnectionStateType::NotConnected; }));
    EXPECT_TRUE(reach([] { return SocketManager::ChatRooms().size() == 1; }));
    EXPECT_EQ(send(client, "GetMe"), 1);
    EXPECT_EQ(tokens(), 0);
}

// A server that no longer knows the player says so, and the game has to begin anew.
TEST_F(PracticeGameTest, APlayerWhomTheServerHasForgottenIsTold) {
    Client client("http://" + place);
    start(client);
    World::Enter inside(client.world);
    uint16_t port = listener->port();
    listener.reset();
    game.reset();
    database = freshDatabase();
    open(port);
    EXPECT_TRUE(reach([] { return Game::sessionExpired(); }));
}
