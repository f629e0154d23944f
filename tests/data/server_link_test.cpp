#include <gmock/gmock.h>

#include "base/codec/bytes.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "data/live/authority_server.hpp"
#include "data/live/server_link.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/files/files.hpp"
#include "engine/files/sealed.hpp"
#include "framework/root/game.hpp"
#include "tests/support/print.hpp"

namespace {
// A server that says what the test has prepared.
class Server : public ServerLink {
public:
    bool reachable() override { return online; }
    void typesGetCachable(const Map& hashes, Reply reply) override {
        asked = hashes;
        if (beforeReply) beforeReply();
        reply(answer);
    }
    void signIn(const std::string& payload, Reply reply) override {
        asked = Json::read(*Bytes::fromBase64(payload));
        reply(answer);
    }

    bool online = true;
    Value asked, answer;
    Action beforeReply;  // the reply's instructions
};

class WithServer : public testing::Test {
protected:
    WithServer() {
        Log::setQuiet(true);
        ServerLink::use(std::unique_ptr<ServerLink>(server));
    }
    int load(TypeDataLoader::When when = TypeDataLoader::When::Reload) {
        int called = 0;
        TypeDataLoader::load([&] { ++called; }, when);
        return called;
    }
    static std::string cache() {
        std::string file = Files::persistent().read("typeData.json").value_or("");
        return std::string(Sealed::open(file).value_or("none"));
    }

    World world;
    World::Enter inside{world};
    Server* server = new Server;
};
}  // namespace

TEST_F(WithServer, tablesComeOnceAndAreKept) {
    TypeSelect& all = TypeSelect::Singleton();
    int announced = 0;
    TypeDataLoader::OnTypeDataLoaded().add([&] { ++announced; });
    server->answer = Json::read(R"({"hashes": {"rooms": "h1", "empty": 2}})");
    server->beforeReply = [&] {
        all.register_("rooms", TypeTable::make("rooms", {{"1", Map{{"name", "Garden"}}}}));
        all.register_("empty", TypeTable::make("empty"));
        all.register_("dropped", TypeTable::make("dropped"));
        TabulonAuthorityServer::Singleton().addDef("user", {{"items", List{"type"}}});
    };
    EXPECT_FALSE(TypeDataLoader::LoadComplete());
    EXPECT_EQ(load(TypeDataLoader::When::FirstTime), 1);
    EXPECT_TRUE(TypeDataLoader::LoadComplete());
    EXPECT_EQ(server->asked, Value(Map{}));
    const std::string written =
        R"({"type":{"rooms":{"hash":"h1","data":{"1":{"name":"Garden","id":"1"}}},"empty":{"hash":2,"data":{}}},)"
        R"("defs":{"user":{"items":["type"]}},"deviceDefs":{}})";
    EXPECT_EQ(cache(), written);

    EXPECT_EQ(load(TypeDataLoader::When::FirstTime), 1);
    EXPECT_EQ(announced, 1);  // that one did nothing

    // From now on the cache serves. What was written to a row is not kept, and a failed reply changes nothing.
    server->beforeReply = [&] { TypeSelect::Select("rooms", 1)->set("name", "changed"); };
    TypeRowPtr old = TypeSelect::Select("rooms", 1);
    EXPECT_EQ(load(), 1);
    EXPECT_EQ(server->asked, Value(Map{{"rooms", "h1"}, {"empty", "2"}, {"dropped", ""}}));
    EXPECT_NE(TypeSelect::Select("rooms", 1), old);
    EXPECT_EQ(cache(), written);
    server->answer = {};
    EXPECT_EQ(load(), 1);
    EXPECT_EQ(cache(), written);
    EXPECT_EQ(announced, 3);
}

TEST_F(WithServer, oddCachesDoNoHarm) {
    for (const char* odd : {"{\"type\":{\"roo", "[]", R"({"type":{"rooms":[],"a":{"data":[]}},"defs":[1]})"}) {
        Files::persistent().write("typeData.json", Sealed::seal(odd));
        server->online = false;
        EXPECT_EQ(load(), 1) << odd;
    }
    EXPECT_EQ(TypeSelect::Select("a")->count(), 0);
    EXPECT_FALSE(TypeSelect::Exists("rooms"));
}

TEST_F(WithServer, damagedTablesAreAskedForAgain) {
    std::string file = Sealed::seal(R"({"type": {"prices": {"hash": "a", "data": {"1": {"price": 10}}}}})");
    std::string dearer = file;
    dearer[dearer.find("10")] = '9';
    for (const std::string& damaged : {dearer, file.substr(0, file.size() - 1), std::string()}) {
        Files::persistent().write("typeData.json", damaged);
        load();
        EXPECT_EQ(server->asked, Value(Map())) << damaged;
    }
    Files::persistent().write("typeData.json", file);
    load();
    EXPECT_EQ(server->asked, Value(Map{{"prices", "a"}}));
}

TEST_F(WithServer, signIn) {
    TabulonAuthorityServer& authority = TabulonAuthorityServer::Singleton();
    authority.addDef("user", Map{});
    EXPECT_EQ(authority.me(), nullptr);
    int signedIn = 0;
    auto signIn = [&](const char* answer) {
        server->answer = Json::read(answer);
        authority.authenticate({{"DeviceID", Map{{"isLoggedIn", 1}}}}, [&](const Map&) { ++signedIn; });
        return signedIn;
    };
    EXPECT_EQ(signIn(R"({"code": 0})"), 0);
    EXPECT_EQ(signIn(R"({"userId": 7, "auth": "secret", "maintenance": 0})"), 1);
    EXPECT_EQ(server->asked, Value(Map{{"DeviceID", Map{{"isLoggedIn", 1}}}}));
    EXPECT_EQ(signIn(R"({"userId": 7, "auth": "secret", "maintenance": "1"})"), 1);
    EXPECT_TRUE(Game::maintenanceMode());
    server->answer = Json::read(R"({"userId": 7, "auth": "secret"})");
    Game::leaveMaintenance();
    EXPECT_EQ(signedIn, 2);
    EXPECT_EQ(authority.me(), nullptr) << "who signs in is not yet who plays";
}
